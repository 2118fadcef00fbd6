import type { Browser } from 'playwright-core'
import type { Result } from '../bench.ts'
import { slowPhone } from '../bench.ts'
import { newAccount } from './account.ts'
import { serve } from './serve.ts'

const reminders = 200
const rounds = 6

/** The views of the home screen that have doses, and how many things each draws before its user scrolls. */
const views = [
  { view: 1, name: 'medicine cards', thing: '.remind_row', count: 10 },
  { view: 2, name: 'time list', thing: '.time-row', count: 20 },
  { view: 3, name: 'time icons', thing: '.picture-button', count: 100 },
]

/** The home screen with 200 reminders of four doses each: how soon another day shows, and the effect of a tap on a dose. */
export async function homeDay(browser: Browser): Promise<Result[]> {
  const app = await serve()
  const results: Result[] = []
  for (const view of views) {
    results.push(...(await measureView(browser, app.url, view)))
  }
  await app.close()
  return results
}

async function measureView(
  browser: Browser,
  url: string,
  { view, name, thing, count }: (typeof views)[number],
): Promise<Result[]> {
  const { token, due } = await accountWithReminders(url)
  const page = await slowPhone(browser)
  const stored = { token, isGuide: 'true', isViewSelect: 'true', screenSortMigrated: '1', screenType: `4,1,${view}` }
  await page.addInitScript((items) => Object.assign(localStorage, items), stored)
  await page.goto(`${url}#/remindMeds`)
  await page
    .locator(thing)
    .nth(count - 1)
    .waitFor({ state: 'attached', timeout: 60_000 })

  const days: number[] = []
  const taps: number[] = []
  for (let round = 0; round < rounds; round++) {
    await page.waitForTimeout(2000)
    days.push(await page.evaluate(untilDayShows))
    await page.waitForTimeout(2000)
    await page.getByRole('button', { name: /今天/ }).first().click()
    await page.waitForTimeout(2000)
    taps.push(await page.evaluate(untilTickShows, due))
  }
  await page.context().close()
  return [
    { what: `${name}: another day with ${reminders} reminders`, value: Math.min(...days), limit: 200, unit: 'ms' },
    { what: `${name}: a tap on a dose, from the reply to the tick`, value: Math.min(...taps), limit: 100, unit: 'ms' },
  ]
}

/** Each of its reminders has a dose that is due now, at `due`. */
export async function accountWithReminders(url: string, wishes?: { registered: boolean }) {
  const account = await newAccount(url, wishes)
  const due = new Date().toTimeString().slice(0, 5)
  const takeTime = [due, ...['08:00', '12:00', '18:00', '22:00'].filter((time) => time !== due).slice(0, 3)]
  const plan = { takeTime: takeTime.sort().join(';'), dose: '1', unit: '片', remindTime: '2020-01-01', takeUser: '' }
  for (let n = 0; n < reminders; n++) await account.api('/remind/addRemind', { medicineName: `药品${n}`, ...plan })
  return { ...account, due }
}

/** Runs in the page: taps the first other day of the strip, and waits for the frame that shows its cards. */
function untilDayShows(): Promise<number> {
  const day = [...document.querySelectorAll<HTMLElement>('.week-days button')].find((button) => !button.ariaCurrent)!
  const start = performance.now()
  day.click()
  return new Promise((resolve) => {
    requestAnimationFrame(() => setTimeout(() => resolve(day.ariaCurrent ? performance.now() - start : NaN)))
  })
}

/**
 * Runs in the page: ticks an open dose off, and waits from the reply to the frame that shows the tick. About one that is
 * later than `due` it would be asked.
 */
export function untilTickShows(due: string): Promise<number> {
  const open = document.querySelectorAll<HTMLElement>('[role="checkbox"][aria-checked="false"]')
  const dose = [...open].find(({ ariaLabel }) => ariaLabel!.slice(0, 5) <= due)!
  return new Promise((resolve) => {
    const { text } = Response.prototype
    Response.prototype.text = async function () {
      Response.prototype.text = text
      const body = await text.call(this)
      const start = performance.now()
      const look = () => {
        if (dose.ariaChecked === 'true') setTimeout(() => resolve(performance.now() - start))
        else requestAnimationFrame(look)
      }
      requestAnimationFrame(look)
      return body
    }
    dose.click()
  })
}
