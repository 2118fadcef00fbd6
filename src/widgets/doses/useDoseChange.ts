import type { ShownCard } from '@/domain/daySchedule.ts'
import { cancelBody, clockInBody, newClock, openDoses, withClocks, withoutClock } from '@/domain/doseClock.ts'
import type { TakeTimeSlot } from '@/domain/doseSlots.ts'
import { $post } from '@/shell/http.ts'
import { refreshWidgetCard } from '@/shell/phone/shellCalls.ts'
import { localStore } from '@/shell/storage.ts'
import { clockToast, ToastError } from '@/shell/toast.ts'
import type { ShownDay } from './shownDay.ts'
import type { useClockIn } from './useClockIn.ts'
import { isTaken } from './useDoseRecords.ts'
import type { DoseRecords } from './useDoseRecords.ts'
import { storedClock, writeClockTime } from './useTakenTime.ts'

type TappedDoseOf = ReturnType<typeof useClockIn>['tappedDose']

/** Corrects the amount of a dose that was taken. */
export function useDoseChange(day: ShownDay, records: DoseRecords, tappedDose: TappedDoseOf) {
  /**
   * The backend keeps the amount of a clock-in for good, so the dose is taken back and clocked in again; its time stays.
   * When that fails, it is clocked in as it was: a dose that was taken must not get lost over its amount.
   */
  async function reclockDose(slot: TakeTimeSlot, remindId: number, card: ShownCard, amount: string | number): Promise<void> {
    const dose = tappedDose(slot, card)
    const before = slot.clock
    if (!dose || !before) return
    const old = cancelBody(remindId, slot, dose.day)

    await records.inTurn([dose], async () => {
      const count = openDoses(day.cardsOf(dose.day))
      const take = (body: ReturnType<typeof clockInBody>) =>
        records.send([remindId], () => $post('/remind/clockIn', body, { count }), (remind) => isTaken(remind, dose))

      const back = await records.send([remindId], () => $post('/remind/cancelClockIn', old), (remind) => !isTaken(remind, dose))
      if (!back.isDone) return ToastError(back.refusal || '修改失败，请重试')

      let body = clockInBody(remindId, slot, dose.day, amount)
      const changed = await take(body)
      let isStored = changed.isDone
      if (!isStored) {
        body = clockInBody(remindId, slot, dose.day, before.dose)
        const remind = await records.read(remindId)
        isStored = (remind !== undefined && isTaken(remind, dose)) || (await take(body)).isDone
      }
      records.change(remindId, (remind) => {
        const open = withoutClock(remind, old)
        return isStored ? withClocks(open, [newClock(body, before.createTime)]) : open
      })
      if (isStored) {
        const clock = await storedClock(day, records, dose)
        if (clock) await writeClockTime(records, clock, before.createTime)
      }
      localStore.set('isVirtual', 'true')
      localStore.set('isReminder', 'true')
      refreshWidgetCard()
      if (changed.isDone) clockToast('打卡成功', 800)
      else ToastError(changed.refusal || '修改失败，请重试')
    })
  }

  return { reclockDose }
}
