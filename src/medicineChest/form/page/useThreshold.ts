import { ref, watch } from 'vue'
import { medicineThreshold } from '@/domain/remindTerms.ts'
import { tellNoThreshold } from '../useMedicineForm.ts'
import type { MedicineEditor } from '../useMedicineForm.ts'

/** On the page the threshold follows the stock until the user sets it himself. */
export function useThreshold({ fields }: MedicineEditor) {
  const thresholdTouched = ref(false)

  function follow(): void {
    if (!thresholdTouched.value && Number(fields.medicineCount) > 0)
      fields.medicineThreshold = String(medicineThreshold(fields.medicineCount))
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
