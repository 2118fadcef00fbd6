import type { Id } from '@/contract/core.ts'
import type { Medicine } from '@/contract/medicine.ts'
import type { RemindBody } from '@/contract/remind.ts'
import { usualThreshold } from './stockTip.ts'

/** A dose taken outside any plan, as a screen has it from its user. */
export interface AsNeededDose {
  medicineName: string
  /**
   * The medicine of the chest that it is. After another name was typed or chosen, only what still holds: the stock for a
   * typed one.
   */
  medicine?: Partial<Medicine>
  /** when it was taken, on the device's clock */
  day: string
  time: string
  dose: number | string
  unit: string
  takeUser: Id
  /** what the record shows, and the photo that it was made from */
  image: string
  thumbnail: string
  picture: string
  /** the case that it belongs to */
  caseId?: Id
}

/**
 * The reminder that records such a dose: it covers one day and one time, reminds of nothing, and counts as taken.
 * `toStored`: a time of the phone as the server keeps it.
 */
export function asNeededRecord(dose: AsNeededDose, toStored: (time: string) => string): RemindBody {
  const { medicine = {}, day, time, caseId, ...fields } = dose
  const { caseId: _case, ...ofMedicine } = medicine as Partial<Medicine> & { caseId?: Id }
  return {
    ...ofMedicine,
    ...fields,
    medicineName: dose.medicineName.trim(),
    // ".5片" reads as five.
    dose: Number(dose.dose),
    medicineId: medicine.id ?? '',
    medicineCount: medicine.medicineCount ?? 0,
    medicineThreshold: medicine.id ? (medicine.medicineThreshold ?? 0) : usualThreshold(medicine.medicineCount),
    remindWay: '',
    remindTime: day,
    remindTimeEnd: day,
    takeTime: toStored(time),
    isAsNeed: true,
    isRecord: 1,
    isAuto: 1,
    isSmart: false,
    ...(caseId && { caseId }),
  }
}
