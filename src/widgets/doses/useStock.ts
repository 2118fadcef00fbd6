import { ref, watch } from 'vue'
import type { Medicine } from '@/contract/medicine.ts'
import type { Remind } from '@/contract/remind.ts'
import type { ShownCard } from '@/domain/daySchedule.ts'
import { alsoUsing, isStockShown, stockText, stockToast } from '@/domain/stockTip.ts'
import { $read } from '@/shell/backend/http.ts'
import type { GetOptions } from '@/shell/backend/http.ts'
import { today } from '@/shell/time/now.ts'
import { clockToast } from '@/shell/toast/toast.ts'

/** The medicine of a reminder, as its chest has it. */
export async function readMedicine(
  { medicineId: id, medicineResource }: Pick<Remind, 'medicineId' | 'medicineResource'>,
  options: GetOptions,
) {
  if (!id) return undefined
  const isShared = Number(medicineResource) === 4
  return $read(isShared ? '/medicine/findShareMedicineById' : '/medicine/findById', { id }, options)
}

/** Undefined: it could not be read, or nobody counts it. */
async function readStock(card: ShownCard) {
  const medicine = await readMedicine(card, { skipBizToast: true })
  return medicine && isStockShown(medicine) ? medicine : undefined
}

/** The other reminders that use the medicine up; few have any. */
export async function readAlsoUsing(
  remind: Remind,
  { remindCount = 0 }: Pick<Partial<Medicine>, 'remindCount'>,
): Promise<Remind[]> {
  const reminds =
    remindCount > 1 && (await $read('/remind/getRemindList1', { clockDate: today.value }, { isUnseen: true }))
  return reminds ? alsoUsing(remind, reminds, today.value) : []
}

/** Tells in a toast how long the medicine of a card lasts. */
export async function countTips(card: ShownCard): Promise<void> {
  const medicine = await readStock(card)
  if (!medicine) return
  const others = await readAlsoUsing(card, medicine)
  clockToast(stockToast(card, medicine.medicineCount, medicine.medicineThreshold, others), 1500, 'toast-width')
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
      if (!medicine) return
      const others = await readAlsoUsing(asked, medicine)
      if (card()?.id === asked.id) countText.value = stockText(asked, medicine.medicineCount, others)
    },
    { immediate: true },
  )
  return { countText }
}
