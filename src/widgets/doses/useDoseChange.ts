import { onBeforeUnmount } from 'vue'
import type { DayCard } from '@/domain/daySchedule.ts'
import { cancelBody, clockInBody, newClock, withClocks, withoutClock } from '@/domain/doseClock.ts'
import type { TakeTimeSlot } from '@/domain/doseSlots.ts'
import { $post } from '@/shell/http.ts'
import { refreshWidgetCard } from '@/shell/phone/shellCalls.ts'
import { tellScreens } from '@/shell/tellScreens.ts'
import { clockToast, ToastError } from '@/shell/toast.ts'
import type { DoseDay } from './doseDay.ts'
import { doseOf } from './useClockIn.ts'
import type { useClockIn } from './useClockIn.ts'
import { finishDose, whileUnfinished } from './unfinishedDose.ts'
import { isTaken } from './useDoseRecords.ts'
import type { DoseRecords } from './useDoseRecords.ts'
import { writeClockTime } from './useTakenTime.ts'

/** Corrects the amount of a dose that was taken. */
export function useDoseChange(
  day: DoseDay,
  records: DoseRecords,
  { mayTap, countOpen }: Pick<ReturnType<typeof useClockIn>, 'mayTap' | 'countOpen'>,
) {
  /**
   * The backend keeps the amount of a clock-in for good, so the dose is taken back and clocked in again; its time stays.
   * When that fails, it is clocked in as it was: a dose that was taken must not get lost over its amount. Resolves whether
   * the new amount is stored.
   */
  async function reclockDose(card: DayCard, slot: TakeTimeSlot, amount: string | number): Promise<boolean> {
    const before = slot.clock
    if (!before || !mayTap(card)) return false
    const dose = doseOf({ card, slot }, day.currenTime.value)
    if (records.isClocking(dose)) return false
    const { id } = card
    const old = cancelBody(id, slot, dose.day)

    const take = (body: ReturnType<typeof clockInBody>) =>
      records.send([id], () => $post('/remind/clockIn', body, { count: countOpen(dose.day) }), (remind) => isTaken(remind, dose))

    async function change(): Promise<{ isChanged: boolean; isTakenStill: boolean }> {
      const back = await records.send([id], () => $post('/remind/cancelClockIn', old), (remind) => !isTaken(remind, dose))
      if (!back.isDone) {
        ToastError(back.refusal || '修改失败，请重试')
        return { isChanged: false, isTakenStill: back.refusal !== undefined }
      }
      let body = clockInBody(id, slot, dose.day, amount)
      const changed = await take(body)
      let isStored = changed.isDone
      if (!isStored) {
        body = clockInBody(id, slot, dose.day, before!.dose)
        const remind = await records.read(id)
        isStored = (remind !== undefined && isTaken(remind, dose)) || (await take(body)).isDone
      }
      records.change(id, (remind) => {
        const open = withoutClock(remind, old)
        return isStored ? withClocks(open, [newClock(body, before!.createTime)]) : open
      })
      if (isStored) {
        const clock = await records.storedClock(dose)
        if (clock) await writeClockTime(records, clock, before!.createTime)
      }
      tellScreens('chest', 'reminders')
      refreshWidgetCard()
      if (changed.isDone) clockToast('打卡成功', 800)
      else ToastError(changed.refusal || '修改失败，请重试')
      return { isChanged: changed.isDone, isTakenStill: isStored }
    }

    const known = { remindId: id, clockDate: dose.day, clockTime: slot.clockTime, amount: before.dose, createTime: before.createTime }
    return records.whileClocking([dose], () => whileUnfinished(known, change))
  }

  /** What an earlier change has left open. */
  const settle = () => void finishDose().then((isStored) => isStored && day.readAgain())
  settle()
  window.addEventListener('online', settle)
  onBeforeUnmount(() => window.removeEventListener('online', settle))

  return { reclockDose }
}
