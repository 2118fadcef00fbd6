import { isYes } from '@/contract/core.ts'
import type { Remind } from '@/contract/remind.ts'

/**
 * Whether a reminder is one of its medicine's plans: paused ones are, but none that are ended or already over, and no
 * dose that was taken as needed.
 */
export function isPlan({ isCutOff, isAsNeed, remindTimeEnd }: Pick<Remind, 'isCutOff' | 'isAsNeed' | 'remindTimeEnd'>, today: string): boolean {
  return !isYes(isCutOff) && !isYes(isAsNeed) && (!remindTimeEnd || remindTimeEnd.slice(0, 10) >= today)
}
