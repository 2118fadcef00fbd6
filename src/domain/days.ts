/**
 * Calendar days and times of day.
 *
 * A day is a text "YYYY-MM-DD" and names a date of the wall calendar, never an instant: arithmetic runs on whole
 * day numbers, so that neither a change to daylight saving time nor the device's zone can shift it.
 */

const DAY_MS = 86_400_000

/** Weekday characters by weekday number, 0 Sunday to 6 Saturday. */
export const weekDaily = ['日', '一', '二', '三', '四', '五', '六'] as const

const pad = (n: number) => (n < 10 ? `0${n}` : String(n))

// The rules ask for the same few hundred dates and times tens of thousands of times.
const known = new Map<string, number>()
const knownMinutes = new Map<string, number>()

/**
 * Days since 1970-01-01 of the date at the start of a text: "2024-03-05", "2024-3-5", "2024/3/5", each with or
 * without a time after it. NaN when the text does not start with a date.
 */
export function dayNumber(text: string | null | undefined): number {
  if (!text) return Number.NaN
  let day = known.get(text)
  if (day === undefined) {
    const [, y, m, d] = /^\s*(\d{4})[-/](\d{1,2})[-/](\d{1,2})(?!\d)/.exec(text) ?? []
    day = y ? Date.UTC(Number(y), Number(m) - 1, Number(d)) / DAY_MS : Number.NaN
    if (known.size > 20_000) known.clear()
    known.set(text, day)
  }
  return day
}

/** The day of a day number, as "YYYY-MM-DD"; the empty text for NaN. */
export function dayText(day: number): string {
  return Number.isNaN(day) ? '' : new Date(day * DAY_MS).toISOString().slice(0, 10)
}

/** The date at the start of a text, as "YYYY-MM-DD"; the empty text when there is none. */
export const dayOf = (text: string | null | undefined): string => dayText(dayNumber(text))

/** The device's calendar day of an instant, as "YYYY-MM-DD". */
export const dayOfDate = (date: Date): string =>
  `${String(date.getFullYear()).padStart(4, '0')}-${pad(date.getMonth() + 1)}-${pad(date.getDate())}`

export const addDays = (day: string, days: number): string => dayText(dayNumber(day) + days)

/** The same day of a later month, or that month's last one where it has no such day. */
export function addMonths(day: string, months: number): string {
  const [year = 0, month = 1, date = 1] = day.split('-').map(Number)
  const last = new Date(Date.UTC(year, month + months, 0))
  return dayText(Date.UTC(year, month - 1 + months, Math.min(date, last.getUTCDate())) / DAY_MS)
}

/** 0 Sunday to 6 Saturday. */
export const weekdayOf = (day: string): number => weekdayOfNumber(dayNumber(day))

// 1970-01-01 was a Thursday.
export const weekdayOfNumber = (day: number): number => (((day + 4) % 7) + 7) % 7

/** Whether a date needs its year: without it, one that is nearly a year ahead or more reads as if it were near, or over. */
export const needsYear = (day: string, today: string): boolean => dayNumber(day) > dayNumber(addMonths(today, 11))

/** "3月5日", or "--" without a date. For a date to come `today` adds its year where that is needed: "2028年3月5日". */
export function monthDayLabel(day: string, today = day): string {
  if (Number.isNaN(dayNumber(day))) return '--'
  const [year, month, date] = dayOf(day).split('-').map(Number)
  return `${needsYear(day, today) ? `${year}年` : ''}${month}月${date}日`
}

/** Whole days from the earlier to the later date. */
export const dayDiff = (later: string, earlier: string): number => dayNumber(later) - dayNumber(earlier)

/** Days of a month counted from 0. */
export const daysInMonth = (year: number, month: number): number => new Date(Date.UTC(year, month + 1, 0)).getUTCDate()

/** "YYYY-MM-DD", followed by " hh:mm:ss" when an hour is given: midnight is an hour too. */
export function formatDateParts(
  year: number,
  month: number,
  day: number,
  hour?: number,
  minute = 0,
  second = 0,
): string {
  const date = `${year}-${pad(month)}-${pad(day)}`
  return hour === undefined ? date : `${date} ${pad(hour)}:${pad(minute)}:${pad(second)}`
}

/** Minute of the day of a time "8:05", "08:05" or "08:05:30"; NaN when the text is no time. */
export function minuteOfDay(time: string | null | undefined): number {
  if (!time) return Number.NaN
  let minute = knownMinutes.get(time)
  if (minute === undefined) {
    const [, h, m] = /^\s*(\d{1,2}):(\d{1,2})(?!\d)/.exec(time) ?? []
    minute = h ? Number(h) * 60 + Number(m) : Number.NaN
    if (knownMinutes.size > 20_000) knownMinutes.clear()
    knownMinutes.set(time, minute)
  }
  return minute
}

/** The time of day in a date-time text: "9:05:03" of "2025-3-7 9:05:03", or the empty text. */
export const clockPart = (text: string | null | undefined): string => text?.trim().split(/[ T]+/)[1] ?? ''

/** Orders date-time texts: seconds by the wall clock. A text without a time counts as midnight, NaN without a date. */
export function secondNumber(text: string | null | undefined): number {
  const [h = 0, m = 0, s = 0] = clockPart(text)
    .split(':')
    .map((part) => Number.parseInt(part, 10) || 0)
  return dayNumber(text) * 86_400 + h * 3600 + m * 60 + s
}

/** The minute of the day that the device's clock shows at an instant. */
export const minuteOfDate = (date: Date): number => date.getHours() * 60 + date.getMinutes()
