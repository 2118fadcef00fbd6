import { addMonths, dayOf } from './days.ts'

/** What every screen that creates a reminder takes for granted. */

const longTermYears = 11

const yearOf = (day: string) => Number(dayOf(day).slice(0, 4))

/** "长期有效" as records keep it: the same day eleven years later. */
export const longTermEnd = (today: string): string => addMonths(today, longTermYears * 12)

/** Whether an end date stands for "长期有效"; `from` is today for a new reminder, else the day of its creation. */
export const isLongTerm = (end: string | null | undefined, from: string): boolean =>
  Boolean(end) && yearOf(end!) - yearOf(from) > 10
