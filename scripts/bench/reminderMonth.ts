import type { Browser } from 'playwright-core'
import type { Result } from '../bench.ts'
import { slowPhone } from '../bench.ts'
import { accountWithReminders } from './homeDay.ts'
import { serve } from './serve.ts'

/** How soon another month shows in the calendar of one reminder, for an account with 200 of them. */
export async function reminderMonth(browser: Browser): Promise<Result[]> {
  const app = await serve()
  const { token } = await accountWithReminders(app.url)
  const page = await slowPhone(browser)
  await page.addInitScript((items) => Object.assign(localStorage, items), { token, isGuide: 'true' })
  await page.goto(`${app.url}#/remindMeds`)
  await page.locator('.remind_row .name').first().click()
  const months: number[] = []
  for (let round = 0; round < 6; round++) {
    await page.waitForTimeout(2000)
    months.push(await page.evaluate(untilMonthShows, round % 2 ? '下个月' : '上个月'))
  }
  await page.context().close()
  await app.close()
  return [{ what: 'another month of a reminder', value: Math.min(...months), limit: 100, unit: 'ms' }]
}

/** Runs in the page: taps an arrow beside the month, and waits for the frame that shows its days. */
function untilMonthShows(arrow: string): Promise<number> {
  const title = () => document.querySelector('.month > h3')!.textContent
  const before = title()
  const start = performance.now()
  document.querySelector<HTMLElement>(`[aria-label="${arrow}"]`)!.click()
  return new Promise((resolve) => {
    requestAnimationFrame(() => setTimeout(() => resolve(title() === before ? NaN : performance.now() - start)))
  })
}
