import type { Browser } from 'playwright-core'
import type { Result } from '../bench.ts'
import { slowPhone } from '../bench.ts'
import { serve } from './serve.ts'

/** The best of these counts: whatever else runs on the machine only makes a start slower. */
const rounds = 12

/** How much longer the home tab takes to show its tab bar than an empty application takes to show anything. */
export async function startTime(browser: Browser): Promise<Result[]> {
  const [app, empty] = [await serve(), await serve('scripts/bench/emptyApp')]
  const times = { app: [] as number[], empty: [] as number[] }
  for (let round = 0; round < rounds; round++) {
    times.app.push(await timeUntil(browser, `${app.url}#/remindMeds`, '.tab-bar'))
    times.empty.push(await timeUntil(browser, empty.url, '.blank'))
  }
  await Promise.all([app.close(), empty.close()])

  const [full, bare] = [Math.min(...times.app), Math.min(...times.empty)]
  console.log(`  tab bar after ${full.toFixed(0)} ms, empty application after ${bare.toFixed(0)} ms`)
  return [{ what: 'start of the home tab against an empty application', value: full / bare, limit: 1.5, unit: 'times' }]
}

/** Milliseconds from the start of the navigation to the frame that shows the element. */
async function timeUntil(browser: Browser, url: string, selector: string): Promise<number> {
  const page = await slowPhone(browser)
  await page.addInitScript(() => localStorage.setItem('token', 'measured'))
  await page.goto(url, { waitUntil: 'commit' })
  const time = await page.evaluate(
    (wanted) =>
      new Promise<number>((resolve) => {
        const look = () => {
          if (document.querySelector(wanted)) requestAnimationFrame(() => resolve(performance.now()))
          else requestAnimationFrame(look)
        }
        look()
      }),
    selector,
  )
  await page.context().close()
  return time
}
