/**
 * The forms in which dates and times are shown and sent.
 *
 * An absent or empty date means now; a text that holds no date gives the empty text.
 */

export type DateInput = Date | string | number | null | undefined

const pad = (n: number) => (n < 10 ? `0${n}` : String(n))

/**
 * The instant of a date value or text. "2024-03-05", "2024-3-5 7:08" and "2024/03/05 07:08:09" are read in the
 * device's local time: web views disagree on what they make of such texts themselves.
 */
export function toDate(input: DateInput): Date {
  if (input == null || input === '') return new Date()
  if (typeof input !== 'string') return new Date(input)
  if (isStoredTime(input)) {
    const part = (from: number, to: number) => Number(input.slice(from, to))
    return new Date(part(0, 4), part(5, 7) - 1, part(8, 10), part(11, 13), part(14, 16), part(17, 19))
  }
  const parts = /^\s*(\d{4})[-/](\d{1,2})[-/](\d{1,2})(?:[ T]+(\d{1,2}):(\d{1,2})(?::(\d{1,2})(?:\.\d+)?)?)?\s*$/.exec(
    input,
  )
  if (!parts) return new Date(input)
  const [y, m, d, h = 0, min = 0, s = 0] = parts.slice(1).map((part) => Number(part ?? 0))
  return new Date(y!, m! - 1, d, h, min, s)
}

/** The form in which the backend stores times. Such texts compare as they are: there are too many readings to parse each. */
export const isStoredTime = (text: string): boolean => /^\d{4}-\d\d-\d\d \d\d:\d\d:\d\d$/.test(text)

/**
 * Which of two times in that form comes first, for a search through thousands: false also says that the first text has
 * another form, and must be read.
 */
export const isPlainlyBefore = (text: string, time: string): boolean => text < time && hasShape(text)
export const isPlainlyAfter = (text: string, time: string): boolean => text > time && hasShape(text)
const hasShape = (text: string) => text.length === 19 && text[4] === '-' && text[10] === ' '

type Parts = { Y: number; M: number; D: number; h: number; m: number; s: number }

function format(input: DateInput, write: (parts: Parts) => string): string {
  const date = toDate(input)
  if (Number.isNaN(date.getTime())) return ''
  return write({
    Y: date.getFullYear(),
    M: date.getMonth() + 1,
    D: date.getDate(),
    h: date.getHours(),
    m: date.getMinutes(),
    s: date.getSeconds(),
  })
}

/**
 * All parts with two digits. Without a format YYYY-MM-DD; "noyear" MM/DD hh:mm; "-" MM-DD hh:mm;
 * "year" YYYY/MM/DD hh:mm; "time_1" YYYY-MM-DD hh:mm:ss; any other ("time", true) YYYY-MM-DD hh:mm.
 */
export function getSpecificDate(
  date?: DateInput,
  style?: 'noyear' | '-' | 'year' | 'time_1' | 'time' | boolean,
): string {
  return format(date, ({ Y, M, D, h, m, s }) => {
    const time = `${pad(h)}:${pad(m)}`
    if (!style) return `${Y}-${pad(M)}-${pad(D)}`
    if (style === 'noyear') return `${pad(M)}/${pad(D)} ${time}`
    if (style === '-') return `${pad(M)}-${pad(D)} ${time}`
    if (style === 'year') return `${Y}/${pad(M)}/${pad(D)} ${time}`
    return `${Y}-${pad(M)}-${pad(D)} ${time}${style === 'time_1' ? `:${pad(s)}` : ''}`
  })
}

/** "2024-3-5 7:08:09": the form of the instants in feedback records. */
export const getNowTime = (date?: DateInput): string =>
  format(date, ({ Y, M, D, h, m, s }) => `${Y}-${M}-${D} ${h}:${pad(m)}:${pad(s)}`)

/** "2024-3-5 7:08" */
export const getNowTime1 = (date?: DateInput): string =>
  format(date, ({ Y, M, D, h, m }) => `${Y}-${M}-${D} ${h}:${pad(m)}`)

/** "2024年3月5日", or "2024/3/5" with the style "dot". */
export const getRemindNowTime = (date?: DateInput, style?: string): string =>
  format(date, ({ Y, M, D }) => (style === 'dot' ? `${Y}/${M}/${D}` : `${Y}年${M}月${D}日`))

/** "2024-03-05" */
export const getRemindNowTime2 = (date?: DateInput): string => getSpecificDate(date)

/** "07:08", or "0708" without the colon. */
export const getDateTime = (date?: DateInput, colon?: boolean): string =>
  format(date, ({ h, m }) => `${pad(h)}${colon ? ':' : ''}${pad(m)}`)

/** "07:08:09" */
export const getDateTime1 = (date?: DateInput): string => format(date, ({ h, m, s }) => `${pad(h)}:${pad(m)}:${pad(s)}`)

const weekNames = ['星期天', '星期一', '星期二', '星期三', '星期四', '星期五', '星期六']

export interface CalendarParts {
  /** hour, without a leading zero */
  hh: number
  /** minutes, two digits */
  mf: string
  /** seconds, two digits */
  ss: string
  yy: number
  /** month 1 to 12 */
  mm: number
  dd: number
  /** 0 Sunday to 6 Saturday */
  day: number
  /** "星期天", "星期一" to "星期六" */
  week: string
}

export function addCalendar(input?: DateInput): CalendarParts {
  const date = toDate(input)
  return {
    hh: date.getHours(),
    mf: pad(date.getMinutes()),
    ss: pad(date.getSeconds()),
    yy: date.getFullYear(),
    mm: date.getMonth() + 1,
    dd: date.getDate(),
    day: date.getDay(),
    week: weekNames[date.getDay()] ?? '',
  }
}

/** Days from a to b by the wall clock: the night in which the clocks change is a day like any other. */
function daysBetween(a: DateInput, b: DateInput): number {
  const wall = (date: Date) => date.getTime() - date.getTimezoneOffset() * 60_000
  return (wall(toDate(b)) - wall(toDate(a))) / 86_400_000
}

/** Whole days from a to b, rounded up. The same day, or a text without a date, counts as 1. */
export const timeDifferDay = (a: DateInput, b: DateInput): number => Math.ceil(daysBetween(a, b)) || 1

/** The distance of two dates in days, with its fraction. */
export const getTimeDifference = (a: DateInput, b: DateInput): number => Math.abs(daysBetween(a, b))

/** True once more than five days have passed since that time. (The name is older than the rule.) */
export const isTimeBeforeSevenDays = (date: DateInput, now: Date): boolean =>
  now.getTime() - toDate(date).getTime() > 5 * 86_400_000
