import { isYes, sameId } from '@/contract/core.ts'
import type { Id } from '@/contract/core.ts'
import type { Remind } from '@/contract/remind.ts'
import { firstDay } from './dueDays.ts'

type Linked = Pick<Remind, 'medicineId' | 'isCutOff' | 'isAsNeed' | 'remindTimeEnd'>

/**
 * Whether a reminder is one of its medicine's plans: paused ones are, but none that are ended or already over, and no
 * dose that was taken as needed.
 */
export function isPlan({ isCutOff, isAsNeed, remindTimeEnd }: Linked, today: string): boolean {
  return !isYes(isCutOff) && !isYes(isAsNeed) && (!remindTimeEnd || remindTimeEnd.slice(0, 10) >= today)
}

/** Nothing of it has been due yet: its first day lies ahead. */
export const isToCome = (remind: Remind, today: string): boolean => firstDay(remind) > today

/** The reminders by which a medicine is taken at present. For a whole list of medicines: `plansByMedicine`. */
export const plansOf = <Plan extends Linked>(medicineId: Id, reminds: readonly Plan[], today: string): Plan[] =>
  reminds.filter((remind) => sameId(remind.medicineId, medicineId) && isPlan(remind, today))

/** The plans of every medicine that has some, by the medicine's id as text. */
export function plansByMedicine(reminds: readonly Remind[], today: string): Map<string, Remind[]> {
  const plans = new Map<string, Remind[]>()
  for (const remind of reminds) {
    if (!remind.medicineId || !isPlan(remind, today)) continue
    const id = String(remind.medicineId)
    const known = plans.get(id)
    if (known) known.push(remind)
    else plans.set(id, [remind])
  }
  return plans
}

/** A medicine is out of use for the time being when all its plans are paused. */
export const arePaused = (plans: readonly Pick<Remind, 'isPause'>[]): boolean =>
  plans.length > 0 && plans.every(({ isPause }) => isYes(isPause))
