import type { Browser } from 'playwright-core'
import type { Result } from '../bench.ts'
import { slowPhone } from '../bench.ts'
import { newAccount } from './account.ts'
import { serve } from './serve.ts'
import { untilShownAfter } from './timeUntil.ts'

const count = 500
const rounds = 5

const herbs = Array.from({ length: count }, (_, id) => ({
  id,
  type: 1,
  name: `草药${id}`,
  category: `第${id % 20}类`,
  img1: '/objects/pictures/knowledge/herb-药材.svg',
  flavor: '甘、微苦，平。归肺、脾、肾经。',
}))

/** The catalogue of 500 herbs: how soon it shows once the reply is there. */
export async function catalogue(browser: Browser): Promise<Result[]> {
  const app = await serve()
  const { token } = await newAccount(app.url)
  const times: number[] = []
  for (let round = 0; round < rounds; round++) {
    const page = await slowPhone(browser)
    await page.addInitScript((known) => localStorage.setItem('token', known), token)
    await page.route('**/explore/indexRecommendList*', (route) =>
      route.fulfill({ json: { code: 200, data: { exploreList: herbs, formulaList: [] } } }),
    )
    await page.goto(`${app.url}#/chineseMedicine`)
    times.push(
      await page.evaluate(untilShownAfter, { path: 'indexRecommendList', selector: '[data-section] .list-row' }),
    )
    await page.context().close()
  }
  await app.close()
  return [{ what: `catalogue of ${count} herbs after its reply`, value: Math.min(...times), limit: 200, unit: 'ms' }]
}
