import { isSuccess } from '@/contract/core.ts'
import type { Id } from '@/contract/core.ts'
import type { RemindClock } from '@/contract/remind.ts'
import type { ShownCard } from '@/domain/daySchedule.ts'
import { dayOfDate } from '@/domain/days.ts'
import {
  allTaken, cancelBody, clockInBody, mayChange, newClock, openDoses, serverTime, visitorClockNum, withClocks, withoutClock,
} from '@/domain/doseClock.ts'
import type { TakeTimeSlot } from '@/domain/doseSlots.ts'
import { $get, $post } from '@/shell/http.ts'
import { isRegistered } from '@/shell/loginState.ts'
import { refreshWidgetCard } from '@/shell/phone/shellCalls.ts'
import { localStore } from '@/shell/storage.ts'
import { useAppStore } from '@/shell/store.ts'
import { clockToast, ToastError, ToastSuccess } from '@/shell/toast.ts'
import { addRecord } from '@/shell/usage.ts'
import type { ShownDay } from './shownDay.ts'
import { isTaken } from './useDoseRecords.ts'
import type { DoseRecords, TappedDose } from './useDoseRecords.ts'

interface After {
  queueClockResort: (remindId: number, isFinished: boolean) => void
  /** a dose was taken */
  celebrateDose: () => void
}

/** Ticks a dose off, or takes it back. */
export function useClockIn(day: ShownDay, records: DoseRecords, { queueClockResort, celebrateDose }: After) {
  const store = useAppStore()

  /** The dose of a tap, or undefined after telling why it can't be changed. */
  function tappedDose(slot: TakeTimeSlot, card: ShownCard): TappedDose | undefined {
    const shown = day.currenTime.value
    if (!mayChange(card)) ToastError('无权限，不可操作')
    else if (shown > dayOfDate(new Date())) ToastSuccess('未到服药时间')
    else return { remindId: card.id, day: shown, storedTime: slot.storedTime }
    return undefined
  }

  async function clockIn(slot: TakeTimeSlot, remindId: number, card: ShownCard): Promise<void> {
    const dose = tappedDose(slot, card)
    if (!dose) return
    await records.inTurn([dose], async () => {
      const isTaking = !slot.isSelect
      const count = openDoses(day.cardsOf(dose.day)) - 1
      const sent = await records.send(
        [remindId],
        () =>
          isTaking
            ? $post('/remind/clockIn', clockInBody(remindId, slot, dose.day), { count })
            : $post('/remind/cancelClockIn', cancelBody(remindId, slot, dose.day)),
        (remind) => isTaken(remind, dose) === isTaking,
      )
      if (sent.isDone) showDone(card, slot, dose, isTaking)
      else {
        ToastError(sent.refusal || '打卡失败，请重试')
        if (sent.refusal !== undefined) await repairStock(card.medicineId).catch(() => {})
      }
    })
  }

  function showDone(card: ShownCard, slot: TakeTimeSlot, dose: TappedDose, isTaking: boolean): void {
    localStore.set('isVirtual', 'true')
    localStore.set('isReminder', 'true')
    const clock = isTaking ? newClock(clockInBody(card.id, slot, dose.day), serverTime(new Date())) : undefined
    if (clock) records.change(card.id, (remind) => withClocks(remind, [clock]), dose)
    else records.change(card.id, (remind) => withoutClock(remind, cancelBody(card.id, slot, dose.day)))

    const isFinished = follow(dose, isTaking)
    if (isTaking) celebrateDose()
    refreshWidgetCard()
    // The tick shows first.
    window.setTimeout(() => {
      if (!isFinished) clockToast(isTaking ? '打卡成功' : '取消打卡成功', 800)
      if (isTaking) addRecord('吃药打卡')
      void readAgain(dose, clock)
    }, 30)
  }

  /** The card of the dose celebrates or finds its place, if its day is still shown. Tells whether nothing is left to take. */
  function follow({ remindId, day: tapped }: TappedDose, isTaking: boolean): boolean {
    if (day.currenTime.value !== tapped) return false
    const shown = day.baseRemndList.value.find(({ id }) => id === remindId)
    const isFinished = isTaking && shown !== undefined && allTaken(shown)
    day.patchCard(remindId, { completeOverlayShow: isFinished })
    queueClockResort(remindId, isFinished)
    return isFinished
  }

  /** What the backend has made of it. Somebody else may have changed the reminder as well. */
  async function readAgain(dose: TappedDose, clock?: RemindClock): Promise<void> {
    const remind = await records.read(dose.remindId, clock && [clock], clock && dose)
    if (remind && clock) promptVisitor()
  }

  /** Every seventh dose of the week reminds a visitor that his records are kept nowhere but here. */
  function promptVisitor(): void {
    const week = day.weekList.value
    const count = visitorClockNum(day.weekReminds(), week[0]!.formatTime, week[6]!.formatTime)
    if (isRegistered() || !count || count % 7) return
    store.setRegisterData({ isRegister: false, routePath: '', mode: 'interrupt' })
    store.setBindTouch(true)
  }

  return { clockIn, tappedDose, showDone }
}

/** The backend counts no dose of a medicine whose stock was never given: it gets one, and the user may try again. */
async function repairStock(id: Id | undefined): Promise<void> {
  if (!id) return
  const reply = await $get('/medicine/findById', { id }, { skipBizToast: true })
  const medicine = isSuccess(reply) ? reply.data : undefined
  if (!medicine || Number(medicine.medicineCount)) return
  const { medicineName, expirationDate, category, medicineChestId, remark, picture, source, image, unit, thumbnail } = medicine
  const { data } = await $post('/medicine/updateMedicine', {
    id: medicine.id,
    medicineCount: 0,
    medicineThreshold: medicine.medicineThreshold || 0,
    medicineName, expirationDate, category, medicineChestId, remark, picture, source, image, unit, thumbnail,
  })
  if (isSuccess(data)) ToastError('检测到打卡失败，请重新打卡')
}
