import { dayDiff, dayNumber } from '@/domain/days.ts'

/** How the editor shows a reminder's dates. A day is "YYYY-MM-DD". */

/** "26-03-05"; a text that is no date comes back as it is. */
function shortDate(date: string): string {
  const [year, month, day] = date.split(' ')[0]!.split('-')
  return day === undefined ? date : `${year!.slice(-2)}-${month}-${day}`
}

/** "26-03-05 08:30" */
export function formatPeriodClock(date: string, time = ''): string {
  const short = shortDate(date)
  return short === date ? date : `${short} ${(time || '00:00:00').slice(0, 5)}`
}

/** "27-03-05 (12个月)": the expiry date and what is left until then. */
export function formatExpiration(date: string, today: string): string {
  const short = shortDate(date)
  if (short === date) return date
  const days = dayDiff(date, today)
  if (days < 0) return `${short} (已过期)`
  const [[year = 0, month = 0, day = 0], [thisYear = 0, thisMonth = 0, thisDay = 0]] = [date, today].map((text) =>
    text.split('-').map((part) => Number.parseInt(part, 10)),
  ) as [number[], number[]]
  const months = (year - thisYear) * 12 + month - thisMonth - (day < thisDay ? 1 : 0)
  return `${short} (${months >= 1 ? `${months}个月` : `${days}天`})`
}

/** The days from the first to the last, both counted; 0 without an end. */
export function dayCount(start: string, end: string): number {
  const days = dayNumber(end) - dayNumber(start) + 1
  return days > 0 ? days : 0
}
