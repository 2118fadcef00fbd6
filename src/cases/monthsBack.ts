import { dayText } from '@/domain/days.ts'

/** The same day so many months earlier. One that the earlier month lacks runs over into the next: 31 March less one month is 3 March. */
export function monthsBack(day: string, months: number): string {
  const [year = 0, month = 1, date = 1] = day.split('-').map(Number)
  return dayText(Date.UTC(year, month - 1 - months, date) / 86_400_000)
}

export interface DayRange {
  /** 0 any time; 1, 3, 6 the last months; 2 chosen days */
  status: 0 | 1 | 2 | 3 | 6
  /** first and last day */
  startTime: string
  endTime: string
}

/** A range after one of its ends was chosen anew: it always runs forward. */
export function withChosenDay<Range extends Pick<DayRange, 'startTime' | 'endTime'>>(
  range: Range,
  end: 'startTime' | 'endTime',
  day: string,
): Range {
  const [startTime = day, endTime = day] = [day, end === 'startTime' ? range.endTime : range.startTime].sort()
  return { ...range, startTime, endTime }
}
