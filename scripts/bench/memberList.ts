import type { Browser } from 'playwright-core'
import type { Result } from '../bench.ts'
import { slowPhone } from '../bench.ts'
import { accountWithReminders } from './homeDay.ts'
import { serve } from './serve.ts'
import { untilShownAfter } from './timeUntil.ts'

const rounds = 5
const common = { avatar: 'nainai.png', userCategory: 1, isOneself: 0 }
const members = [
  { id: 1, nickName: '本人', ...common, isOneself: 1 },
  { id: 2, nickName: '妈妈', ...common, userId: 999_999 },
  ...Array.from({ length: 8 }, (_, n) => ({ id: n + 3, nickName: `家人${n}`, ...common, userId: '' })),
]

/** The members of somebody with 200 reminders, of each of which is asked who shares it: that holds up neither them nor a tap. */
export async function memberList(browser: Browser): Promise<Result[]> {
  const app = await serve()
  const { token } = await accountWithReminders(app.url)
  const shown: number[] = []
  const opened: number[] = []
  for (let round = 0; round < rounds; round++) {
    const page = await slowPhone(browser)
    await page.addInitScript((known) => Object.assign(localStorage, { token: known, isGuide: 'true' }), token)
    await page.route('**/remind/takeUserList*', (route) => route.fulfill({ json: { code: 200, data: members } }))
    await page.goto(`${app.url}#/memberFamily`)
    shown.push(await page.evaluate(untilShownAfter, { path: 'takeUserList', selector: '.members button.list-row' }))
    // The code of the panel is there from the second time on.
    await page.getByRole('button', { name: /^妈妈/ }).click()
    await page.getByRole('button', { name: '关闭' }).click()
    opened.push(await page.evaluate(untilPanelShows))
    await page.context().close()
  }
  await app.close()
  return [
    { what: 'the members after their reply', value: Math.min(...shown), limit: 200, unit: 'ms' },
    {
      what: 'a tap on a member while 200 reminders are asked about',
      value: Math.min(...opened),
      limit: 200,
      unit: 'ms',
    },
  ]
}

/** Runs in the page: the time from a tap on a member to the end of the frame that shows what is shared with him. */
function untilPanelShows(): Promise<number> {
  return new Promise((resolve) => {
    const start = performance.now()
    document.querySelector<HTMLElement>('.members button.list-row')!.click()
    const look = () => {
      const panel = document.querySelector<HTMLElement>('[aria-label="成员详情"]')
      if (!panel || panel.style.display === 'none') return void requestAnimationFrame(look)
      setTimeout(() => resolve(performance.now() - start))
    }
    requestAnimationFrame(look)
  })
}
