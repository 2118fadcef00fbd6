import type { Id } from '@/contract/core.ts'
import type { Medicine, MedicineForm } from '@/contract/medicine.ts'
import { addMonths, dayOf } from '@/domain/days.ts'
import { standardMedicinePicture } from '@/shell/pictures/pictures.ts'
import { addAmounts, subtractAmounts } from './stock.ts'

/** A medicine as its form holds it: what the user types is text. */
export interface MedicineFields {
  medicineName: string
  /** empty: never given */
  medicineCount: string
  unit: string
  /** empty: none, so that only an empty stock warns */
  medicineThreshold: string
  /** YYYY-MM-DD, or empty */
  expirationDate: string
  /** "-1": none */
  category: Id
  /** 0: none */
  medicineChestId: Id
  remark: string
  image: string
  thumbnail: string
  picture: string
}

export const noCategory = '-1'
const longestRemark = 200
const usualMonths = 6

export const newMedicine = (today: string): MedicineFields => ({
  medicineName: '',
  medicineCount: '',
  unit: '',
  medicineThreshold: '',
  expirationDate: addMonths(today, usualMonths),
  category: noCategory,
  medicineChestId: 0,
  remark: '',
  image: standardMedicinePicture,
  thumbnail: '',
  picture: '',
})

const text = (value: unknown): string => String(value ?? '')

export const fieldsOf = (medicine: Partial<Medicine>): MedicineFields => ({
  medicineName: text(medicine.medicineName),
  medicineCount: text(medicine.medicineCount),
  unit: text(medicine.unit),
  medicineThreshold: Number(medicine.medicineThreshold) ? text(medicine.medicineThreshold) : '',
  expirationDate: dayOf(medicine.expirationDate),
  category: medicine.category || noCategory,
  medicineChestId: medicine.medicineChestId || 0,
  remark: text(medicine.remark),
  image: text(medicine.image),
  thumbnail: text(medicine.thumbnail),
  picture: text(medicine.picture).split(';').filter(Boolean).join(';'),
})

/** "0" is what an emptied field of an older version holds. */
export const hasName = ({ medicineName }: MedicineFields): boolean => !['', '0'].includes(medicineName.trim())

/**
 * What is to be stored after a change: what the user has changed, and of everything else what the backend holds now. A
 * dose that was taken while the form was open stays taken, unless the user has counted the stock.
 */
export function mergeChanges(
  { form, opened, isCounted }: { form: MedicineFields; opened: MedicineFields; isCounted: boolean },
  present: MedicineFields,
): MedicineFields {
  const changed = Object.entries(form).filter(([field, value]) => value !== opened[field as keyof MedicineFields])
  const supplement = subtractAmounts(form.medicineCount, opened.medicineCount)
  const supplemented = supplement === '0' ? present.medicineCount : addAmounts(present.medicineCount, supplement)
  return { ...present, ...Object.fromEntries(changed), medicineCount: isCounted ? form.medicineCount : supplemented }
}

/** As both kinds of saving send it, in the backend's order. */
export const toBody = (fields: MedicineFields, source: number | undefined) =>
  ({
    medicineCount: fields.medicineCount || 0,
    medicineName: fields.medicineName.trim(),
    expirationDate: fields.expirationDate,
    category: fields.category,
    medicineChestId: fields.medicineChestId,
    remark: fields.remark.slice(0, longestRemark),
    picture: fields.picture,
    source,
    image: fields.image,
    unit: fields.unit,
    medicineThreshold: Number(fields.medicineThreshold) || 0,
    thumbnail: fields.thumbnail,
  }) satisfies MedicineForm
