import type { RecognitionResult } from '@/contract/remote.ts'
import { usualThreshold } from '@/domain/stockTip.ts'
import { expiryOf, unitOf } from '@/widgets/recognition/packFacts.ts'
import type { MedicineFields } from './medicineFields.ts'

const text = (value: unknown): string => String(value ?? '')

/** What a recognised pack fills in. What it does not tell is emptied: the medicine before it was another one. */
export function packFields(found: RecognitionResult, today: string): Partial<MedicineFields> {
  const medicineCount = text(found.medicineCount) || '0'
  return {
    medicineName: text(found.name),
    medicineCount,
    medicineThreshold: String(usualThreshold(medicineCount)),
    unit: unitOf(found),
    expirationDate: expiryOf(found, today),
    remark: text(found.remark),
  }
}

/** Units that packs have brought are offered as well, unless a listed one holds them ("ml" in "毫升(ml)"). */
export const withUnit = (units: readonly string[], unit: string): readonly string[] =>
  !unit || units.join().includes(unit) ? units : [...units, unit]
