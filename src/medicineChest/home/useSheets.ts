import { shallowReactive } from 'vue'
import type { MedicineChest } from '@/contract/medicine.ts'
import type { ListedMedicine } from '../list/listedMedicine.ts'
import type { Category } from '../list/categories.ts'
import type { Advised } from './categoryRules.ts'

export type SheetName =
  'chest' | 'category' | 'advice' | 'medicine' | 'supplement' | 'endDate' | 'deal' | 'order' | 'manage'

/** What a sheet is about. It stays while the sheet fades out. */
interface Subjects {
  /** none: a new one */
  chest?: MedicineChest
  category?: Category
  advice?: readonly Advised[]
  medicine?: ListedMedicine
}

/** The sheets and boxes over the medicine chest, one at a time. */
export function useSheets() {
  const subjects = shallowReactive<Subjects & { shown?: SheetName }>({})
  function open(shown: SheetName, about: Subjects = {}): void {
    Object.assign(subjects, { chest: undefined, category: undefined }, about, { shown })
  }
  /** An answer that comes late names its sheet, and closes none that was opened since. */
  function close(name = subjects.shown): void {
    if (name === subjects.shown) subjects.shown = undefined
  }
  return { subjects, open, close }
}
export type Sheets = ReturnType<typeof useSheets>
