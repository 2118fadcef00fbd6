import { computed, ref, shallowRef } from 'vue'
import type { Remind, RemindClock } from '@/contract/remind.ts'
import type { DayCard } from '@/domain/daySchedule.ts'
import { dayOfDate } from '@/domain/days.ts'
import { serverTimeOf } from '@/domain/doseClock.ts'
import type { TakeTimeSlot } from '@/domain/doseSlots.ts'
import { canEditRemind } from '@/domain/remindRights.ts'
import { withCorrected } from '@/domain/tzAdapter.ts'
import { postInDoubt } from '@/shell/backend/http.ts'
import { minute } from '@/shell/time/now.ts'
import { tellScreens } from '@/shell/state/tellScreens.ts'
import { ToastError } from '@/shell/toast/toast.ts'
import * as tzAdapterState from '@/shell/time/tzAdapterState.ts'
import type { Dose, DoseDay } from './doseDay.ts'
import { takerNow } from './takerNow.ts'
import type { DoseRecords } from './useDoseRecords.ts'

/** Writes down when a dose was really taken. */
export async function writeClockTime(records: DoseRecords, { id, remindId }: RemindClock, createTime: string) {
  const timeOf = (remind: Remind) => remind.clockList?.find((clock) => clock.id === id)?.createTime
  const sent = await records.send(
    [remindId],
    () => postInDoubt('/remind/updateClock', { id, createTime }),
    (remind) => timeOf(remind) === createTime,
  )
  if (sent.isDone) {
    records.change(remindId, (remind) => ({
      ...remind,
      clockList: remind.clockList?.map((clock) => (clock.id === id ? { ...clock, createTime } : clock)),
    }))
    tellScreens('reminders')
  }
  return sent
}

/** What is to be stored for a time that was typed, so that it shows as typed. */
function serverTimeFor({ clockDate, createTime: before }: RemindClock, time: string, takeUser: Remind['takeUser']) {
  const tz = tzAdapterState.getState()
  const createTime = serverTimeOf(tz, clockDate, time, takeUser, before)
  if (tz) tzAdapterState.saveState(withCorrected(tz, before, createTime))
  return createTime
}

/** Corrects the time at which a dose was taken, with the time keypad. */
export function useTakenTime(day: DoseDay, records: DoseRecords, onTimeChange?: () => void) {
  const medKeypadVisible = ref(false)
  const medKeypadValue = ref('08:00')
  const chosen = shallowRef<{ dose: Dose; card: DayCard }>()
  /** Nobody has taken a dose in the time to come, though he may have ticked it off early. */
  const medKeypadLatest = computed(() => {
    if (!chosen.value) return undefined
    const { dose, card } = chosen.value
    const present = takerNow(card, dose.day, minute.value)
    return dose.day === dayOfDate(present) ? present.toTimeString().slice(0, 5) : undefined
  })

  function changeTime(card: DayCard, slot: TakeTimeSlot): void {
    if (!slot.isSelect || !canEditRemind(card)) return
    chosen.value = {
      dose: { remindId: card.id, day: day.currenTime.value, storedTime: slot.storedTime },
      card,
    }
    // It opens with a time that can be confirmed. Where the backend's clock is ahead, even the taken one can't.
    const latest = medKeypadLatest.value ?? '23:59'
    medKeypadValue.value = [slot.newTime, slot.time].find((time) => time <= latest) ?? latest
    medKeypadVisible.value = true
  }

  async function medTimeConfirm(time: string): Promise<void> {
    medKeypadVisible.value = false
    const asked = chosen.value
    if (!asked) return
    const { dose, card } = asked
    const clock = await records.storedClock(dose)
    if (clock === null) return ToastError('这次打卡已被取消')
    const sent = clock && (await writeClockTime(records, clock, serverTimeFor(clock, time, card.takeUser)))
    if (sent?.isDone) return onTimeChange?.()
    ToastError(sent?.refusal || '修改失败，请重试')
    // The keypad comes back with what was typed, unless another dose was chosen meanwhile.
    if (chosen.value !== asked || medKeypadVisible.value) return
    medKeypadValue.value = time
    medKeypadVisible.value = true
  }

  return { medKeypadVisible, medKeypadValue, medKeypadLatest, changeTime, medTimeConfirm }
}
