import { dayText } from '@/domain/days.ts'

/** The same day so many months earlier. One that the earlier month lacks runs over into the next: 31 March less one month is 3 March. */
export function monthsBack(day: string, months: number): string {
  const [year = 0, month = 1, date = 1] = day.split('-').map(Number)
  return dayText(Date.UTC(year, month - 1 - months, date) / 86_400_000)
}

/** A range of days after one of its ends was chosen anew: it always runs forward. */
export function withChosenDay<Range extends { startTime: string; endTime: string }>(range: Range, end: 'startTime' | 'endTime', day: string): Range {
  const [startTime = day, endTime = day] = [day, end === 'startTime' ? range.endTime : range.startTime].sort()
  return { ...range, startTime, endTime }
}
