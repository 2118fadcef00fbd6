import { cancelBody, clockInBody, newClock, withClocks, withoutClock } from '@/domain/doseClock.ts'
import type { TakeTimeSlot } from '@/domain/doseSlots.ts'
import { postInDoubt } from '@/shell/backend/http.ts'
import { refreshWidgetCard } from '@/shell/phone/shellCalls.ts'
import { tellScreens } from '@/shell/state/tellScreens.ts'
import { clockToast, ToastError } from '@/shell/toast/toast.ts'
import type { Dose } from './doseDay.ts'
import { tellUsedUp } from './tellUsedUp.ts'
import { whileUnfinished } from './unfinishedDose.ts'
import { isTaken } from './useDoseRecords.ts'
import type { DoseChanging } from './useDoseChange.ts'
import { writeClockTime } from './useTakenTime.ts'

/**
 * Corrects the amount of a dose that was taken. The backend keeps the amount of a clock-in for good, so the dose is taken
 * back and clocked in again; its time stays. When that fails, it is clocked in as it was: a dose that was taken must not
 * get lost over its amount. Resolves whether the new amount is stored.
 */
export async function reclockDose(
  { records, countOpen }: DoseChanging,
  dose: Dose,
  slot: TakeTimeSlot,
  amount: string | number,
): Promise<boolean> {
  const before = slot.clock
  if (!before || records.isClocking(dose)) return false
  const id = dose.remindId
  const remind = records.findRemind(id, dose.day)
  const old = cancelBody(id, slot, dose.day)

  const take = (body: ReturnType<typeof clockInBody>) =>
    records.send(
      [id],
      () => postInDoubt('/remind/clockIn', body, { count: countOpen(dose.day) }),
      (remind) => isTaken(remind, dose),
    )

  async function change(): Promise<{ isChanged: boolean; isTakenStill: boolean }> {
    const back = await records.send(
      [id],
      () => postInDoubt('/remind/cancelClockIn', old),
      (remind) => !isTaken(remind, dose),
    )
    if (!back.isDone) {
      ToastError(back.refusal || '修改失败，请重试')
      return { isChanged: false, isTakenStill: back.refusal !== undefined || Boolean(back.isNotThere) }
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
    if (changed.isDone) {
      clockToast('打卡成功', 800)
      const more = parseFloat(String(amount)) - parseFloat(slot.dose ?? slot.planDose)
      if (remind) void tellUsedUp([{ remind, amount: more }], changed.data?.medicineCount)
    } else ToastError(changed.refusal || '修改失败，请重试')
    return { isChanged: changed.isDone, isTakenStill: isStored }
  }

  const known = {
    remindId: id,
    clockDate: dose.day,
    clockTime: slot.clockTime,
    amount: before.dose,
    createTime: before.createTime,
  }
  return records.whileClocking([dose], () => whileUnfinished(known, change))
}
