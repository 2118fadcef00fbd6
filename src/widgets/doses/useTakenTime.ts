import { ref } from 'vue'
import type { Remind, RemindClock } from '@/contract/remind.ts'
import type { ShownCard } from '@/domain/daySchedule.ts'
import { mayChange, serverTimeOf } from '@/domain/doseClock.ts'
import type { TakeTimeSlot } from '@/domain/doseSlots.ts'
import { $post } from '@/shell/http.ts'
import { ToastError } from '@/shell/toast.ts'
import * as tzAdapterState from '@/shell/tzAdapterState.ts'
import type { ShownDay } from './shownDay.ts'
import { slotOf } from './useDoseRecords.ts'
import type { DoseRecords, TappedDose } from './useDoseRecords.ts'

/**
 * The stored clock-in of a dose, undefined when it can't be read, null when there is none any more. One that was taken a
 * moment ago has an id only after its reminder was read again.
 */
export async function storedClock(day: ShownDay, records: DoseRecords, dose: TappedDose): Promise<RemindClock | null | undefined> {
  const known = day.findRemind(dose.remindId)
  const clock = known && slotOf(known, dose)?.clock
  if (clock?.id) return clock
  const remind = await records.read(dose.remindId)
  return remind && (slotOf(remind, dose)?.clock ?? null)
}

/** Writes down when a dose was really taken. */
export async function writeClockTime(records: DoseRecords, { id, remindId }: RemindClock, createTime: string) {
  const timeOf = (remind: Remind) => remind.clockList?.find((clock) => clock.id === id)?.createTime
  const sent = await records.send(
    [remindId],
    () => $post('/remind/updateClock', { id, createTime }),
    (remind) => timeOf(remind) === createTime,
  )
  if (sent.isDone) {
    records.change(remindId, (remind) => ({
      ...remind,
      clockList: remind.clockList?.map((clock) => (clock.id === id ? { ...clock, createTime } : clock)),
    }))
  }
  return sent
}

/** Corrects the time at which a dose was taken, with the time keypad. */
export function useTakenTime(day: ShownDay, records: DoseRecords) {
  const medKeypadVisible = ref(false)
  const medKeypadValue = ref('08:00')
  let chosen: { dose: TappedDose; takeUser: Remind['takeUser'] } | undefined

  function changeTime(card: ShownCard, slot: TakeTimeSlot): void {
    if (!slot.isSelect || !mayChange(card)) return
    chosen = { dose: { remindId: card.id, day: day.currenTime.value, storedTime: slot.storedTime }, takeUser: card.takeUser }
    medKeypadValue.value = slot.newTime
    medKeypadVisible.value = true
  }

  async function medTimeConfirm(time: string): Promise<void> {
    medKeypadVisible.value = false
    const asked = chosen
    if (!asked) return
    const { dose, takeUser } = asked
    const clock = await storedClock(day, records, dose)
    if (clock === null) return ToastError('这次打卡已被取消')
    const createTime = serverTimeOf(tzAdapterState.getState(), dose.day, time, takeUser)
    const sent = clock && (await writeClockTime(records, clock, createTime))
    if (sent?.isDone) return
    ToastError(sent?.refusal || '修改失败，请重试')
    // The keypad comes back with what was typed, unless another dose was chosen meanwhile.
    if (chosen !== asked || medKeypadVisible.value) return
    medKeypadValue.value = time
    medKeypadVisible.value = true
  }

  return { medKeypadVisible, medKeypadValue, changeTime, medTimeConfirm }
}
