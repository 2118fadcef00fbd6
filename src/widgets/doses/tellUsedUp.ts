import type { Remind } from '@/contract/remind.ts'
import { isUsedUpBy } from '@/domain/stockTip.ts'
import { escapeHtml } from '@/domain/text.ts'
import { $modalOverlay } from '@/shell/popups/modalOverlay.ts'
import { clockToast } from '@/shell/toast/toast.ts'
import { readMedicine } from './useStock.ts'

/** What a tick has taken out of a stock. */
export interface Taken {
  /** as it was before */
  remind: Pick<Remind, 'medicineId' | 'medicineResource' | 'medicineName' | 'medicineCount' | 'medicineThreshold'>
  amount: number
}

/**
 * Says which medicines were used up by these doses. Whoever has set no threshold was told that he hears of it only then;
 * of others the backend has warned before. `left` is what the answer to the tick tells of the stock; without it that is read.
 */
export async function tellUsedUp(taken: readonly Taken[], left?: number | null): Promise<void> {
  const byMedicine = new Map<string, Taken>()
  for (const { remind, amount } of taken) {
    const id = String(remind.medicineId)
    byMedicine.set(id, { remind, amount: amount + (byMedicine.get(id)?.amount ?? 0) })
  }
  const names: string[] = []
  for (const { remind, amount } of byMedicine.values()) {
    // Nobody counts it, or it was told before.
    if (Number(remind.medicineCount) <= 0) continue
    if (left != null && !isUsedUpBy(amount, left)) continue
    // Where nothing is left to ask for, it comes with the tick: later it would open under the finger for the next dose.
    const isKnown = left != null && remind.medicineThreshold != null
    const medicine = isKnown ? undefined : await readMedicine(remind, { isUnseen: true })
    const isUsedUp = isUsedUpBy(amount, left ?? medicine?.medicineCount)
    if (isUsedUp && !(Number((medicine ?? remind).medicineThreshold) > 0)) names.push(remind.medicineName)
  }
  if (names.length) await (earlier = earlier.then(() => tell(names)))
}

/** One notice follows the other: a message would cover the box that is being read. */
let earlier: Promise<unknown> = Promise.resolve()

async function tell(names: readonly string[]): Promise<void> {
  const message = `${names.map((name) => `「${name}」`).join('')}已用完，记得补充`
  const isSeen = await $modalOverlay.askInPassing({
    title: '余量提醒',
    message: escapeHtml(message),
    showCancelButton: false,
    confirmButtonText: '知道了',
    isUnhurried: true,
  })
  // Somebody is being asked something else.
  if (isSeen === undefined) clockToast(message, 5000)
}
