import { ref, watch } from 'vue'
import type { ShownCard } from '@/domain/daySchedule.ts'
import { stockText, stockToast } from '@/domain/stockTip.ts'
import { $read } from '@/shell/backend/http.ts'
import { clockToast } from '@/shell/toast/toast.ts'

async function readStock({ medicineId: id, medicineResource }: ShownCard) {
  if (!id) return undefined
  const isShared = Number(medicineResource) === 4
  return $read(isShared ? '/medicine/findShareMedicineById' : '/medicine/findById', { id }, { skipBizToast: true })
}

/** Tells in a toast how long the medicine of a card lasts. */
export async function countTips(card: ShownCard): Promise<void> {
  const medicine = await readStock(card)
  if (medicine) clockToast(stockToast(card, medicine.medicineCount, medicine.medicineThreshold), 1500, 'toast-width')
}

/** How long the medicine lasts, for the card that is looked at; empty until it is known. */
export function useStock(card: () => ShownCard | undefined) {
  const countText = ref('')
  watch(
    () => card()?.id,
    async () => {
      countText.value = ''
      const asked = card()
      const medicine = asked && (await readStock(asked))
      if (medicine && card()?.id === asked.id) countText.value = stockText(asked, medicine.medicineCount)
    },
    { immediate: true },
  )
  return { countText }
}
