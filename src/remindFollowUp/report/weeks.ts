import { addDays } from '@/domain/days.ts'
import { buildWeekDates } from '@/domain/dayStatus.ts'

/** The days of the week of a day that lie before today: a report tells of nothing that may still change. */
export const pastWeekDays = (day: string, today: string): string[] =>
  buildWeekDates(day, today).flatMap(({ formatTime }) => (formatTime < today ? formatTime : []))

export const mondayOf = (day: string): string => buildWeekDates(day, day)[0]!.formatTime

/** Who opens the report for the first time in a week finds the whole last one, then what there is of the present one. */
export const firstWeek = (today: string, readWeek: string | null): string[] =>
  pastWeekDays(addDays(readWeek === mondayOf(today) ? today : mondayOf(today), -1), today)
