/*
 * Turns one tap into stored doses, choosing the path by comparing the shown day with the present
 * one. Today's card passes its next dose to the `clockIn` hook, while a past day sends its open
 * doses together as one batch. A batch waits its turn in `records`, is worked out afresh from the
 * current cards, and changes those cards only once the backend has accepted it.
 */
import { computed } from 'vue'
import type { ShownCard } from '@/domain/daySchedule.ts'
import { dayOfDate } from '@/domain/days.ts'
import {
  canMakeup, makeupSlots, mayChange, newClock, openDoses, serverTime, slotToClock, withClocks,
} from '@/domain/doseClock.ts'
import type { TakeTimeSlot } from '@/domain/doseSlots.ts'
import { $post } from '@/shell/http.ts'
import { refreshWidgetCard } from '@/shell/phone/shellCalls.ts'
import { localStore } from '@/shell/storage.ts'
import { clockToast, ToastError, ToastSuccess } from '@/shell/toast.ts'
import type { ShownDay } from './shownDay.ts'
import { slotsOf } from './useDoseRecords.ts'
import type { DoseRecords } from './useDoseRecords.ts'

/**
 * `clockIn` serves the single dose of today; the other two run only after a batch has been stored.
 */
interface Hooks {
  clockIn: (slot: TakeTimeSlot, remindId: number, card: ShownCard) => Promise<void>
  queueClockResort: (remindId: number, isFinished: boolean) => void
  celebrateDose: () => void
}

/** One tap for what is open: the next dose of a card, or everything that was missed on a past day. */
export function useMakeup(day: ShownDay, records: DoseRecords, { clockIn, queueClockResort, celebrateDose }: Hooks) {
  /** missed doses of the shown day that can be made up */
  const pastMakeupCount = computed(() =>
    day.currenTime.value < day.today.value ? makeupSlots(day.remindList.value, day.currenTime.value).length : 0,
  )

  async function makeupClock(cards: readonly ShownCard[]): Promise<void> {
    // Held from here on, so that paging to another day during the wait does not move the batch
    // there.
    const shown = day.currenTime.value
    const open = ({ id, takeTimeList }: ShownCard) =>
      takeTimeList.filter((slot) => !slot.isSelect).map(({ storedTime }) => ({ remindId: id, day: shown, storedTime }))
    const missed = cards.filter(canMakeup).flatMap(open)
    if (!missed.length) return ToastSuccess('没有需要补卡的药品')
    // A card with three missed doses yields its id three times, but is changed and read once.
    const ids = [...new Set(missed.map(({ remindId }) => remindId))]
    await records.inTurn(missed, () => makeUp(ids, shown))
  }

  /** Clocks in whatever is still open of these reminders. */
  async function makeUp(ids: number[], shown: string): Promise<void> {
    // Looked up again rather than taken from the tap: doses stored in the meantime drop out, and
    // nothing is sent if none is left.
    const cards = day.cardsOf(shown)
    const items = makeupSlots(cards.filter(({ id }) => ids.includes(id)), shown)
    if (!items.length) return
    const sent = await records.send(
      ids,
      () => $post('/remind/clockInBatch', items, { count: openDoses(cards) - items.length }),
      (remind) => slotsOf(remind, shown).every(({ isSelect }) => isSelect),
    )
    if (!sent.isDone) return ToastError(sent.refusal || '补卡失败，请重试')

    localStore.set('isVirtual', 'true')
    localStore.set('isReminder', 'true')
    // One time for the whole batch, shared by the local change and the later read.
    const now = serverTime(new Date())
    const clocksOf = (id: number) => items.filter(({ remindId }) => remindId === id).map((item) => newClock(item, now))
    for (const id of ids) records.change(id, (remind) => withClocks(remind, clocksOf(id)))
    clockToast('补卡成功')
    celebrateDose()
    queueClockResort(0, false)
    refreshWidgetCard()
    void readAgain()

    async function readAgain(): Promise<void> {
      // One after another, ending at the first read that fails.
      for (const id of ids) if (!(await records.read(id, clocksOf(id)))) return
    }
  }

  /** The main button of a card. */
  async function addRemindFeedback(card: ShownCard): Promise<void> {
    const shown = day.currenTime.value
    const present = new Date()
    // Just after midnight a card that was drawn before still offers its next dose, and no make-up of the whole day.
    const now = shown === day.today.value && shown < dayOfDate(present) ? new Date(`${shown}T23:59`) : present
    if (card.takeTimeList.every((slot) => slot.isSelect)) return
    if (!mayChange(card)) return ToastSuccess('无权限,不可操作')
    if (shown > dayOfDate(now)) return ToastSuccess('未到服药时间')
    if (shown < dayOfDate(now)) return makeupClock([card])
    const slot = slotToClock(card.takeTimeList, shown, now)
    if (slot) await clockIn(slot, card.id, card)
  }

  return { pastMakeupCount, makeupClock, addRemindFeedback }
}
