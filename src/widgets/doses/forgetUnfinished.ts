import type { DoseBody } from '@/contract/remind.ts'
import { isSameDose } from '@/domain/doseClock.ts'
import { localStore } from '@/shell/state/storage.ts'

/** For a dose whose change was left unfinished (see `unfinishedDose.ts`), whatever its user does with it himself counts. */
export function forgetUnfinished(doses: readonly DoseBody[]): void {
  const left = localStore.readJson('unfinishedDose')
  if (left && doses.some((dose) => dose.remindId === left.remindId && isSameDose(dose, left)))
    localStore.remove('unfinishedDose')
}
