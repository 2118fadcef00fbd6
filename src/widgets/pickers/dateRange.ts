import { readDateValue } from './monthGrid.ts'
import type { DayCell } from './monthGrid.ts'
import type { DateInput } from '@/domain/dates.ts'
import { dayDiff, dayOfDate } from '@/domain/days.ts'

/** The rules of the sheet that asks for a span of days. Days are local midnights. */
export interface DateRange {
  first: Date
  last: Date
}

export const quickRanges = [
  { id: '7', label: '7天', days: 7 },
  { id: '30', label: '30天', days: 30 },
  { id: '90', label: '近3个月', days: 90 },
  { id: '180', label: '近半年', days: 180 },
  { id: '365', label: '近一年', days: 365 },
] as const
export type QuickRange = (typeof quickRanges)[number]['id']

export function readDay(value: DateInput, now: Date): Date {
  const date = readDateValue(value, now)
  date.setHours(0, 0, 0, 0)
  return date
}

/** The days from one to the other, whichever comes first. */
export const rangeOf = (a: Date, b: Date): DateRange => (a <= b ? { first: a, last: b } : { first: b, last: a })

export const countDays = ({ first, last }: DateRange): number => dayDiff(dayOfDate(last), dayOfDate(first)) + 1

export const daysUntil = (anchor: Date, days: number): DateRange => ({
  first: new Date(anchor.getFullYear(), anchor.getMonth(), anchor.getDate() - days + 1),
  last: anchor,
})

/** The quick range that these days are, whether it was tapped or put together by hand. */
export function matchQuickRange(range: DateRange, anchor: Date): QuickRange | '' {
  if (range.last.getTime() !== anchor.getTime()) return ''
  return quickRanges.find(({ days }) => days === countDays(range))?.id ?? ''
}

const shortDay = (date: Date) => `${date.getMonth() + 1}月${date.getDate()}日`

/** "3月4日 – 3月10日"; one day alone. */
export const rangeSummary = ({ first, last }: DateRange): string =>
  [...new Set([first, last].map(shortDay))].join(' – ')

export function placeInRange(
  { year, month, day }: DayCell,
  { first, last }: DateRange,
): { isEdge: boolean; isInside: boolean } {
  const time = new Date(year, month, day).getTime()
  const isEdge = time === first.getTime() || time === last.getTime()
  return { isEdge, isInside: !isEdge && time > first.getTime() && time < last.getTime() }
}
