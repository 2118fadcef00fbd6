import type { Remind, RemindClock } from '@/contract/remind.ts'
import { dayNumber, daysInMonth, formatDateParts } from './days.ts'
import { takeMedicineStatus, takenStatus } from './dayStatus.ts'
import type { DayStatus, TakenStatus } from './dayStatus.ts'
import { isAtRest, planRule } from './dueDays.ts'
import { calendarRules } from './screenRules.ts'
import { takeTimesOf } from './takeTimes.ts'
import type { TzAdapter } from './tzAdapter.ts'

/**
 * The days of a whole month, as the health calendar colours them:
 *
 *     const days = monthDays('2025-03')
 *     const months = reminds.map((remind) => remindStatuses(remind, days, tz))   // keep them: most never change
 *     dayStatusAt(months, 0)                                                     // of the first day
 */

/** A reminder on a day: undefined: not due, or paused; 0: due, but no take time is left there. */
export type RemindStatus = TakenStatus | 0 | undefined

/** All days of a month "YYYY-MM". */
export function monthDays(month: string): string[] {
  const [year = 0, number = 1] = month.split('-').map(Number)
  return Array.from({ length: daysInMonth(year, number - 1) }, (_, at) => formatDateParts(year, number, at + 1))
}

function clocksByDay({ clockList }: Remind): Map<number, RemindClock[]> {
  const days = new Map<number, RemindClock[]>()
  for (const clock of clockList ?? []) {
    const date = dayNumber(clock.clockDate)
    const known = days.get(date)
    if (known) known.push(clock)
    else days.set(date, [clock])
  }
  return days
}

export function remindStatuses(remind: Remind, days: readonly string[], tz?: TzAdapter | null): RemindStatus[] {
  const { end, pauseEnd } = calendarRules
  const planOn = planRule(remind, tz)
  const timesOn = takeTimesOf(remind, { end, tz })
  const clocks = clocksByDay(remind)
  return days.map((day) => {
    const date = dayNumber(day)
    const clockList = clocks.get(date)
    if (isAtRest(remind, day, pauseEnd, tz)) return undefined
    const plan = planOn(date)
    if (!plan || (plan === 'changed' && !clockList)) return clockList && 1
    const { times } = timesOn(day)
    if (!times.length) return clockList ? 1 : 0
    if (!clockList) return 3
    // Where each time has a clock-in of its name, none needs to be looked for.
    const isTaken = times.every((time) => clockList.some(({ clockTime }) => clockTime === time))
    return isTaken ? 1 : takenStatus({ ...remind, clockList }, day, times, tz)
  })
}

/** The status of a day from those of its reminders. */
export const dayStatusAt = (months: readonly (readonly RemindStatus[])[], place: number): DayStatus =>
  takeMedicineStatus(months.flatMap((statuses) => statuses[place] || []))
