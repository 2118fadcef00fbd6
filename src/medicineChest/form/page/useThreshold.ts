/*
 * Derives the threshold from the stock in the form as the stock changes, up to the moment
 * `thresholdTouched` is set, by typing here or by a recognised pack.
 */
import { ref, watch } from 'vue'
import { usualThreshold } from '@/domain/stockTip.ts'
import { tellNoThreshold } from '../useMedicineForm.ts'
import type { MedicineEditor } from '../useMedicineForm.ts'

/** On the page the threshold follows the stock until the user sets it himself. */
export function useThreshold({ fields }: MedicineEditor) {
  const thresholdTouched = ref(false)

  function follow(): void {
    // A stock that is empty, 0 or no number leaves the last threshold standing.
    if (!thresholdTouched.value && Number(fields.medicineCount) > 0)
      fields.medicineThreshold = String(usualThreshold(fields.medicineCount))
  }
  watch(() => fields.medicineCount, follow)

  function type(threshold: string): void {
    thresholdTouched.value = true
    fields.medicineThreshold = threshold
    if (!Number(threshold)) tellNoThreshold()
  }

  return { thresholdTouched, follow, type }
}
export type Threshold = ReturnType<typeof useThreshold>
