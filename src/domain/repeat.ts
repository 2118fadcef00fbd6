import type { Remind } from '@/contract/remind.ts'

/** The fields of a reminder that say on which days it comes. Whoever wants to know asks `repeatOf`. */
export type RepeatFields = Partial<Pick<Remind, 'executeFrequency' | 'repeatFrequency' | 'repeatWeekFrequency'>>

/** Every day, unless it has days of rest or names weekdays. */
export interface Repeat {
  /** days in a row on which it comes, before the days of rest */
  takeDays: number
  restDays: number
  /** characters 一 to 日, Monday first */
  weekdays: string[]
}

export const everyWeekday = ['一', '二', '三', '四', '五', '六', '日']

const whole = (value: unknown) => Math.max(Number.parseInt(String(value ?? ''), 10) || 0, 0)

/**
 * Days of rest come before weekdays. Take days without any rest say nothing: records have them beside their weekdays, and
 * whoever took them for a cycle would take a weekly medicine every day.
 */
export function repeatOf({ executeFrequency, repeatFrequency, repeatWeekFrequency }: RepeatFields): Repeat {
  const restDays = whole(repeatFrequency)
  if (restDays) return { takeDays: whole(executeFrequency) || 1, restDays, weekdays: [] }
  // A JSON list, or simply its characters.
  const named = everyWeekday.filter((name) => String(repeatWeekFrequency ?? '').includes(name))
  return { takeDays: 1, restDays, weekdays: named.length < everyWeekday.length ? named : [] }
}
