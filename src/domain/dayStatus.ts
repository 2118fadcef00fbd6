import type { Remind } from '@/contract/remind.ts'
import { addDays, dayNumber, dayOf, dayOfDate, daysInMonth, formatDateParts, weekDaily, weekdayOf } from './days.ts'
import { matchClocks } from './matchClocks.ts'
import { isLate } from './doseWindow.ts'
import { clocksOf, dueOnDateRule, isAtRest } from './dueDays.ts'
import { getTakeTime } from './takeTimes.ts'
import { display, type TzAdapter } from './tzAdapter.ts'

/** Of one reminder on one day: 1 every dose taken, 2 some, 3 none. */
export type TakenStatus = 1 | 2 | 3
/** Of a day: as of a reminder; -1 nothing due, 0 not worked out yet. */
export type DayStatus = -1 | 0 | TakenStatus
export type WeekMark = 'none' | 'done' | 'future' | 'overdue' | 'pending'

/**
 * How far the take times of a day are settled. A day on which none is left counts as settled, and a clock-in whose
 * take time was changed since as a beginning.
 */
export function takenStatus(remind: Remind, day: string, times: string[], tz?: TzAdapter | null): TakenStatus {
  if (matchClocks(remind, day, times, tz).every(({ clock }) => clock)) return 1
  return clocksOf(remind, day).length ? 2 : 3
}

/** The status of every reminder that is due on the day and not paused, by its id. */
export function handleMedicineStatus(reminds: Remind[], day: string, tz?: TzAdapter | null): Map<number, TakenStatus> {
  return new Map(
    reminds
      .filter((remind) => dueOnDateRule(remind, day) && !isAtRest(remind, day, 'active', tz))
      .map((remind) => [remind.id, takenStatus(remind, day, getTakeTime(remind, day, { tz }).times, tz)]),
  )
}

/** The status of a day from those of its reminders. */
export function takeMedicineStatus(statuses: Iterable<TakenStatus>): Exclude<DayStatus, 0> {
  const different = new Set(statuses)
  if (!different.size) return -1
  return different.size === 1 ? [...different][0]! : 2
}

/** Whether a dose of today is late. */
export function todayHasOverdue(reminds: Remind[], now: Date, tz?: TzAdapter | null): boolean {
  const today = dayOfDate(now)
  return reminds.some((remind) => {
    if (!dueOnDateRule(remind, today) || isAtRest(remind, today, 'active', tz)) return false
    const { times } = getTakeTime(remind, today, { tz })
    const doses = matchClocks(remind, today, times, tz)
    return times.some((time, i) =>
      isLate(display(tz, time, today, remind.takeUser), Boolean(doses[i]?.clock), today, now),
    )
  })
}

/** The small mark under a day of the strip. `overdue`: a dose of today is late. */
export function weekMarkFor(day: string, status: DayStatus, now: Date, overdue: boolean): WeekMark {
  if (status < 1) return 'none'
  if (status === 1) return 'done'
  const ahead = dayNumber(day) - dayNumber(dayOfDate(now))
  if (ahead > 0) return 'future'
  return ahead < 0 || overdue ? 'overdue' : 'pending'
}

/** Status and mark of a day. */
export function evaluateDay(
  reminds: Remind[],
  day: string,
  now: Date,
  tz?: TzAdapter | null,
): { dayStatus: DayStatus; weekMark: WeekMark } {
  const dayStatus = takeMedicineStatus(handleMedicineStatus(reminds, day, tz).values())
  const open = dayStatus > 1 && dayNumber(day) === dayNumber(dayOfDate(now))
  return { dayStatus, weekMark: weekMarkFor(day, dayStatus, now, open && todayHasOverdue(reminds, now, tz)) }
}

export interface DayParts {
  y: number
  /** 1 to 12 */
  m: number
  d: number
}

/** One day of the week strip. */
export interface StripDay {
  /** 0 Sunday to 6 Saturday */
  index: number
  /** "今" today, else the day of the month */
  value: '今' | number
  /** YYYY-MM-DD */
  formatTime: string
  timeObj: DayParts
  /** weekday character */
  week: string
  dayStatus: DayStatus
  weekMark: WeekMark
}

const partsOf = (day: string): DayParts => {
  const [y = 0, m = 0, d = 0] = day.split('-').map(Number)
  return { y, m, d }
}

const mondayOf = (day: string) => addDays(day, -((weekdayOf(day) + 6) % 7))

/** The week from Monday to Sunday that holds a day, without statuses. */
export function buildWeekDates(date: string, today: string): StripDay[] {
  const monday = mondayOf(date)
  return Array.from({ length: 7 }, (_, i) => {
    const day = addDays(monday, i)
    const index = weekdayOf(day)
    const timeObj = partsOf(day)
    return {
      index,
      value: day === today ? '今' : timeObj.d,
      formatTime: day,
      timeObj,
      week: weekDaily[index]!,
      dayStatus: 0,
      weekMark: 'none',
    }
  })
}

/** One cell of the calendar drawer. */
export interface CalendarCell {
  formatTime: string
  timeObj: DayParts
  /** belongs to the shown month */
  inMonth: boolean
  dayStatus: DayStatus
  isToday: boolean
}

/** The rows of a month, counted from 1, each from Monday to Sunday, without statuses. */
export function buildCalendarWeeks(year: number, month: number, today: string): CalendarCell[][] {
  const last = formatDateParts(year, month, daysInMonth(year, month - 1))
  const rows: CalendarCell[][] = []
  for (let monday = mondayOf(formatDateParts(year, month, 1)); monday <= last; monday = addDays(monday, 7)) {
    rows.push(
      Array.from({ length: 7 }, (_, i) => {
        const day = addDays(monday, i)
        const timeObj = partsOf(day)
        return { formatTime: day, timeObj, inMonth: timeObj.m === month, dayStatus: 0, isToday: day === today }
      }),
    )
  }
  return rows
}

/**
 * Days in a row on which everything was taken, counted back from today, or from the last day when today is not among
 * them. A today that is not done yet breaks nothing.
 */
export function calcStreakFromDays(days: { formatTime: string; dayStatus: DayStatus }[], today: string): number {
  const place = days.findIndex(({ formatTime }) => dayOf(formatTime) === today)
  let i = place < 0 ? days.length - 1 : place
  if (place >= 0 && days[place]!.dayStatus !== 1) i--
  let streak = 0
  while (i >= 0 && days[i]!.dayStatus === 1) {
    streak++
    i--
  }
  return streak
}
