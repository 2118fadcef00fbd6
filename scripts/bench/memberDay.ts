/*
 * Opens one member's page on a freshly served application and taps a dose six times on that same
 * page, each time running `untilTickShows` inside it. The member is the first entry that
 * `takeUserList` returns for the account. The fastest of the six taps is reported.
 */
import type { Browser } from 'playwright-core'
import { dayOfDate } from '../../src/domain/days.ts'
import type { Result } from '../bench.ts'
import { slowPhone } from '../bench.ts'
import { accountWithReminders, untilTickShows } from './homeDay.ts'
import { serve } from './serve.ts'

/** The day of a member with 200 reminders of four doses each: how soon a tap on a dose shows. */
export async function memberDay(browser: Browser): Promise<Result[]> {
  const app = await serve()
  const { token, api, due } = await accountWithReminders(app.url)
  const [self] = await api<{ id: number }[]>('/remind/takeUserList')
  const page = await slowPhone(browser)
  // Init scripts run before the page's own, so the token and `isGuide` are already stored when the
  // application first reads `localStorage`.
  await page.addInitScript((items) => Object.assign(localStorage, items), { token, isGuide: 'true' })
  const time = JSON.stringify({ formatTime: dayOfDate(new Date()), value: '今' })
  await page.goto(`${app.url}#/patientDetails?${new URLSearchParams({ takeUser: String(self!.id), userId: '', time })}`)
  await page.locator('.remind_row').first().waitFor()

  const taps: number[] = []
  for (let round = 0; round < 6; round++) {
    await page.waitForTimeout(2000)
    taps.push(await page.evaluate(untilTickShows, due))
  }
  await page.context().close()
  await app.close()
  return [
    {
      what: "a member's day: a tap on a dose, from the reply to the tick",
      value: Math.min(...taps),
      limit: 100,
      unit: 'ms',
    },
  ]
}
