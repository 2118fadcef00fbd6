import type { Id } from '@/contract/core.ts'
import type { Medicine } from '@/contract/medicine.ts'
import type { Remind } from '@/contract/remind.ts'
import { isPlan } from '@/domain/plans.ts'
import type { PickedMedicine } from './usePrescription.ts'

/** A medicine that the drawer offers. */
export type DrawerMedicine = PickedMedicine & {
  /** a reminder without a case takes it */
  fromRemind?: boolean
}

type Taken = Pick<Remind, 'medicineName' | 'isCutOff' | 'isAsNeed' | 'remindTimeEnd'> & {
  medicineId?: Id | null
  caseId?: Id | null
}

/** What the chest has found, and the medicines of reminders that belong to no case yet, those first. */
export function drawerMedicines(
  found: readonly Medicine[],
  reminds: readonly Taken[],
  text: string,
  today: string,
): DrawerMedicine[] {
  const offered: DrawerMedicine[] = [
    ...new Map(found.filter(({ id }) => id).map((medicine) => [String(medicine.id), medicine])).values(),
  ]

  for (const { medicineId, medicineName, caseId, ...remind } of reminds) {
    if (!medicineId || !medicineName || caseId || !medicineName.includes(text) || !isPlan(remind, today)) continue
    const known = offered.some((item) => item.medicineName === medicineName)
    if (!known) offered.push({ id: medicineId, medicineName, fromRemind: true })
    else
      offered.forEach((item, at) => item.medicineName === medicineName && (offered[at] = { ...item, fromRemind: true }))
  }
  return offered.sort((a, b) => Number(Boolean(b.fromRemind)) - Number(Boolean(a.fromRemind)))
}
