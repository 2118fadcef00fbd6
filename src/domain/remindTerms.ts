import { addMonths, dayOf } from './days.ts'

/** What every screen that creates a reminder takes for granted. */

const longTermYears = 11

const yearOf = (day: string) => Number(dayOf(day).slice(0, 4))

/** "长期有效" as records keep it: the same day eleven years later. */
export const longTermEnd = (today: string): string => addMonths(today, longTermYears * 12)

/** Whether an end date stands for "长期有效"; `from` is today for a new reminder, else the day of its creation. */
export const isLongTerm = (end: string | null | undefined, from: string): boolean =>
  Boolean(end) && yearOf(end!) - yearOf(from) > 10

/** The stock at which to warn, for a medicine that has no threshold of its own yet. */
export const medicineThreshold = (stock: string | number | null | undefined): number =>
  Math.max(0, Math.ceil(Number((0.1 * (Number(stock) || 0)).toFixed(6))))

/**
 * The threshold of a medicine whose stock the user has just entered. The first stock brings one along: without it the
 * medicine would stay among those that nobody counts, of which no screen says that they are used up. Where some was
 * there (`before`), none is what the user has chosen.
 */
export const countedThreshold = (
  threshold: string | number | null | undefined,
  stock: string | number | null | undefined,
  before?: string | number | null,
): number => Number(threshold) || (Number(before) > 0 ? 0 : medicineThreshold(stock))
