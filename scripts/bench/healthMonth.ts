import type { Browser } from 'playwright-core'
import type { Remind } from '../../src/contract/remind.ts'
import { addDays, addMonths, dayOfDate } from '../../src/domain/days.ts'
import type { Result } from '../bench.ts'
import { slowPhone } from '../bench.ts'
import { accountWithReminders, untilTickShows } from './homeDay.ts'
import { serve } from './serve.ts'

/** The health calendar with 200 reminders of four doses each, all of which were taken last month: how soon another month has its colours, and a dose its tick. */
export async function healthMonth(browser: Browser): Promise<Result[]> {
  const app = await serve()
  const { token, api, due } = await accountWithReminders(app.url)
  const lastMonth = `${addMonths(dayOfDate(new Date()), -1).slice(0, 7)}-01`
  const reminds = await api<Remind[]>('/remind/getAllRemindList', {})
  for (let day = 0; day < 28; day++) {
    const clockDate = addDays(lastMonth, day)
    const taken = reminds.flatMap(({ id, takeTime }) =>
      takeTime.split(';').map((clockTime) => ({ remindId: id, clockDate, clockTime })),
    )
    await api('/remind/clockInBatch', taken)
  }
  const page = await slowPhone(browser)
  await page.addInitScript((items) => Object.assign(localStorage, items), { token, isGuide: 'true' })
  await page.goto(`${app.url}#/healthCalendar`)
  await page.locator('.dose-row').first().waitFor({ timeout: 60_000 })

  await page.getByRole('button', { name: '展开全部' }).click()

  const ticks: number[] = []
  const months: [number[], number[]] = [[], []]
  for (let round = 0; round < 6; round++) {
    await page.waitForTimeout(3000)
    ticks.push(await page.evaluate(untilTickShows, due))
  }
  for (let round = 0; round < 6; round++) {
    await page.waitForTimeout(2000)
    // The month that has them, and the one after it.
    months[round % 2]!.push(await page.evaluate(untilMonthShows, round % 2 ? '下个月' : '上个月'))
  }
  await page.context().close()
  await app.close()
  return [
    {
      what: 'health calendar: another month, from the reply to its colours',
      value: Math.max(...months.map((times) => Math.min(...times))),
      limit: 200,
      unit: 'ms',
    },
    {
      what: 'health calendar: a tap on a dose, from the reply to the tick',
      value: Math.min(...ticks),
      limit: 100,
      unit: 'ms',
    },
  ]
}

/** Runs in the page: turns to another month, and waits from the reply with its reminders to the frame that shows its days in colour. */
function untilMonthShows(way: string): Promise<number> {
  const grid = document.querySelector<HTMLElement>('.month-days')!
  return new Promise((resolve) => {
    const { parse } = JSON
    // However the reply is received, it is read by this.
    JSON.parse = (text: string, ...rest) => {
      if (text.length < 10_000) return parse(text, ...rest)
      JSON.parse = parse
      const start = performance.now()
      const look = () => {
        if (/服用/.test(grid.querySelector('button')!.ariaLabel ?? ''))
          setTimeout(() => resolve(performance.now() - start))
        else requestAnimationFrame(look)
      }
      requestAnimationFrame(look)
      return parse(text, ...rest)
    }
    const touch = (x: number) => new Touch({ identifier: 1, target: grid, clientX: x, clientY: 300 })
    const [from, to] = way === '下个月' ? [300, 100] : [100, 300]
    grid.dispatchEvent(new TouchEvent('touchstart', { touches: [touch(from)], changedTouches: [touch(from)] }))
    grid.dispatchEvent(new TouchEvent('touchend', { changedTouches: [touch(to)] }))
  })
}
