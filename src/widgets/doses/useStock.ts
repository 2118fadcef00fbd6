import { ref, watch } from 'vue'
import type { ShownCard } from '@/domain/daySchedule.ts'
import { stockText, stockToast } from '@/domain/stockTip.ts'
import { $read } from '@/shell/http.ts'
import { clockToast } from '@/shell/toast.ts'

/** For the plan as it is now: on its first and last day fewer doses show. */
async function readStock({ medicineId: id, medicineResource, dose, takeTime }: ShownCard) {
  if (!id) return undefined
  const isShared = Number(medicineResource) === 4
  const medicine = await $read(isShared ? '/medicine/findShareMedicineById' : '/medicine/findById', { id }, { skipBizToast: true })
  if (!medicine) return undefined
  const { medicineCount: stock, medicineThreshold: threshold } = medicine
  return { dose, times: takeTime.split(';').filter(Boolean).length, stock, threshold }
}

/** Tells in a toast how long the medicine of a card lasts. */
export async function countTips(card: ShownCard): Promise<void> {
  const use = await readStock(card)
  if (use) clockToast(stockToast(use), 1500, 'toast-width')
}

/** How long the medicine lasts, for the card that is looked at; empty until it is known. */
export function useStock(card: () => ShownCard | undefined) {
  const countText = ref('')
  watch(
    () => card()?.id,
    async () => {
      countText.value = ''
      const asked = card()
      const use = asked && (await readStock(asked))
      if (use && card()?.id === asked.id) countText.value = stockText(use)
    },
    { immediate: true },
  )
  return { countText }
}
