import { onBeforeUnmount } from 'vue'
import type { DayCard } from '@/domain/daySchedule.ts'
import type { TakeTimeSlot } from '@/domain/doseSlots.ts'
import { useNews } from '@/shell/screen/useNews.ts'
import { whileShown } from '@/shell/screen/whileShown.ts'
import { localStore } from '@/shell/state/storage.ts'
import { ToastError } from '@/shell/toast/toast.ts'
import type { DoseDay } from './doseDay.ts'
import { doseOf } from './useClockIn.ts'
import type { useClockIn } from './useClockIn.ts'
import type { DoseRecords } from './useDoseRecords.ts'

export interface DoseChanging extends Pick<ReturnType<typeof useClockIn>, 'mayTap' | 'countOpen'> {
  day: DoseDay
  records: DoseRecords
}

/** Corrects the amount of a dose that was taken. That is rare: the first screen starts without its code. */
export function useDoseChange(changing: DoseChanging) {
  const { day, mayTap } = changing

  /** Resolves whether the new amount is stored. */
  async function reclockDose(card: DayCard, slot: TakeTimeSlot, amount: string | number): Promise<boolean> {
    if (!slot.clock || !mayTap(card)) return false
    // Of the day that is shown now, whatever is shown when the code is there.
    const dose = doseOf({ card, slot }, day.currenTime.value)
    const code = await import('./doseChange.ts').catch(() => undefined)
    if (!code) {
      ToastError('修改失败，请重试')
      return false
    }
    const isChanged = await code.reclockDose(changing, dose, slot, amount)
    if (!isChanged) settleQuietly()
    return isChanged
  }

  /** What an earlier change has left open. */
  async function settle(): Promise<void> {
    if (!localStore.readJson('unfinishedDose')) return
    const { finishDose } = await import('./unfinishedDose.ts')
    if (await finishDose()) void day.readAgain()
  }
  const settleQuietly = () => void settle().catch(() => {})
  whileShown(settleQuietly, () => {})
  // A dose outside any plan is recorded over this screen.
  useNews('reminders', settleQuietly)
  window.addEventListener('online', settleQuietly)
  onBeforeUnmount(() => window.removeEventListener('online', settleQuietly))

  return { reclockDose }
}
