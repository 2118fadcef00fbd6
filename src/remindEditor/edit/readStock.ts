import type { Medicine } from '@/contract/medicine.ts'
import { dayNumber, dayOf } from '@/domain/days.ts'
import { text } from '../form/prefill.ts'
import type { RemindForm } from '../form/remindForm.ts'

/** Takes over what the chest says of the medicine, but for what the user has set himself. */
export function readStock({ reminderData: data, medicine: known, today }: RemindForm, found: Medicine): void {
  if (text(data.medicineCount) === text(known.medicineCount)) data.medicineCount = found.medicineCount || '0'
  known.medicineCount = found.medicineCount || 0
  data.medicineThreshold = found.medicineThreshold || '0'
  const isOver = !(dayNumber(data.expirationDate) > dayNumber(today))
  if (isOver && found.expirationDate && data.expirationDate === known.expirationDate) {
    data.expirationDate = known.expirationDate = dayOf(found.expirationDate)
  }
}
