import type { Flag } from '@/contract/qualitative.ts'
import { addDays, dayDiff, dayOf, dayText } from './days.ts'

/**
 * The target date of an indicator. It is stored as `reachTime`: calendar days from the day on which the indicator was
 * created. Days are texts "YYYY-MM-DD".
 *
 *     targetDay(flag)                       // empty when nobody knows
 *     reachTimeOf(day, flag.createTime)     // to be stored; for a new indicator from today
 *     longTermDay(today)                    // what "长期有效" chooses
 */
export const reachTimeOf = (day: string, created: string): number => dayDiff(day, created)

/** Older indicators hold the day itself. */
export function targetDay({ createTime, reachTime }: Pick<Flag, 'createTime' | 'reachTime'>): string {
  const stored = String(reachTime ?? '').trim()
  return /^-?\d+$/.test(stored) ? addDays(dayOf(createTime), Number(stored)) : dayOf(stored)
}

/** The same date eleven years on; of 29 February, the day after where there is none. */
export function longTermDay(today: string): string {
  const [year = 0, month = 1, day = 1] = today.split('-').map(Number)
  return dayText(Date.UTC(year + 11, month - 1, day) / 86_400_000)
}

/** A day of the set-up form that stands for "长期有效". */
export const isLongTermDay = (day: string, today: string): boolean =>
  Number(day.slice(0, 4)) > Number(today.slice(0, 4)) + 10
