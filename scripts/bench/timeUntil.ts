import type { Browser, Page } from 'playwright-core'
import { slowPhone } from '../bench.ts'

export const median = (values: number[]): number => [...values].sort((a, b) => a - b)[Math.floor(values.length / 2)]!

/** Opens a page by its address on a phone of its own. The page goes on to `then`, and closes. */
export async function timeUntil(
  browser: Browser,
  { url, selector, token = 'measured', delay = 0 }: { url: string; selector: string; token?: string; delay?: number },
  then?: (page: Page) => Promise<void>,
): Promise<number> {
  const page = await slowPhone(browser, delay)
  // The page itself watches: a question from outside would come late, and the later the busier the machine is.
  await page.addInitScript(
    ([wanted, known]) => {
      localStorage.setItem('token', known!)
      // What is there before a frame is drawn shows when it is. A timer would tell later: it waits for those of the page.
      const told = { priority: 'user-blocking' } as const
      const look = () => {
        if (document.querySelector(wanted!)) void scheduler.postTask(() => performance.mark('shown'), told)
        else requestAnimationFrame(look)
      }
      requestAnimationFrame(look)
    },
    [selector, token],
  )
  await page.goto(url, { waitUntil: 'commit' })
  const shown = await page.waitForFunction(() => performance.getEntriesByName('shown')[0]?.startTime)
  const time = await shown.jsonValue()
  await then?.(page)
  await page.context().close()
  return time!
}

/** Runs in the page: the time from the end of this reply to the end of the frame that shows what came of it. */
export function untilShownAfter({ path, selector }: { path: string; selector: string }): Promise<number> {
  return new Promise((resolve) => {
    const look = () => {
      const reply = performance.getEntriesByType('resource').find(({ name }) => name.includes(path))
      if (!reply || !document.querySelector(selector)) return void requestAnimationFrame(look)
      setTimeout(() => resolve(performance.now() - (reply as PerformanceResourceTiming).responseEnd))
    }
    requestAnimationFrame(look)
  })
}
