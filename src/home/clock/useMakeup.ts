/*
 * Records open doses with one tap, either a whole batch for a past day or the next dose of a card
 * for today. `addRemindFeedback` compares the shown day with today and passes past days to
 * `makeupClock` and today's dose to the `clockIn` hook. A batch runs in turn with the other
 * changes of records, is sent as one request, and on success is entered into the local records
 * before they are read again from the backend.
 */
import { computed } from 'vue'
import type { ShownCard } from '@/domain/daySchedule.ts'
import { dayOfDate } from '@/domain/days.ts'
import { isClocked, makeupSlots, mayChange, openDoses, slotToClock, withClocks } from '@/domain/doseClock.ts'
import type { TakeTimeSlot } from '@/domain/doseSlots.ts'
import { $post } from '@/shell/http.ts'
import { refreshWidgetCard } from '@/shell/shellCalls.ts'
import { localStore } from '@/shell/storage.ts'
import { clockToast, ToastError, ToastSuccess } from '@/shell/toast.ts'
import type { DayReminders } from '../schedule/useDayReminders.ts'
import { clockOfNow } from './useClockIn.ts'
import type { DoseRecords } from './useDoseRecords.ts'

interface Hooks {
  clockIn: (slot: TakeTimeSlot, remindId: number, card: ShownCard) => Promise<void>
  queueClockResort: (remindId: number, isFinished: boolean) => void
  celebrateDose: () => void
}

/** One tap for what is open: the next dose of a card, or everything that was missed on a past day. */
export function useMakeup(day: DayReminders, records: DoseRecords, { clockIn, queueClockResort, celebrateDose }: Hooks) {
  /** missed doses of the shown day that can be made up */
  const pastMakeupCount = computed(() =>
    day.currenTime.value < day.today.value ? makeupSlots(day.remindList.value, day.currenTime.value).length : 0,
  )

  async function makeupClock(cards: ShownCard[]): Promise<void> {
    // Kept for the whole run, since the user can turn to another day while the batch waits.
    const shown = day.currenTime.value
    const items = makeupSlots(cards, shown)
    if (!items.length) return ToastSuccess('没有需要补卡的药品')
    // A reminder with several missed doses occurs once here: items of the reminders 7, 7 and 9
    // give 7 and 9.
    const ids = [...new Set(items.map(({ remindId }) => Number(remindId)))]
    const itemsOf = (id: number) => items.filter(({ remindId }) => remindId === id)
    // A reminder that the day no longer holds counts as open, so its doses are still sent.
    const isOpen = (item: (typeof items)[number]) => {
      const remind = day.findRemind(Number(item.remindId))
      return !remind || !isClocked(remind, item)
    }

    await records.inTurn({ remindId: 0, day: shown, storedTime: '' }, async () => {
      // The doses that stay open after the batch: with 5 open and 3 to make up, 2.
      const count = openDoses(day.remindList.value) - items.length
      // The filter runs when the request is made and not when the button was tapped, so doses
      // recorded in the meantime drop out. The last function tells from a reminder whether all its
      // items are recorded.
      const sent = await records.send(
        ids,
        () => $post('/remind/clockInBatch', items.filter(isOpen), { count }),
        (remind) => itemsOf(remind.id).every((item) => isClocked(remind, item)),
      )
      if (!sent.isDone) return ToastError(sent.refusal || '补卡失败，请重试')

      localStore.set('isVirtual', 'true')
      localStore.set('isReminder', 'true')
      const clocks = new Map(cards.map((card) => [card.id, itemsOf(card.id).map((item) => clockOfNow(item, card))]))
      // Shows the doses as taken at once, without waiting for `readAgain`.
      for (const id of ids) records.change(id, (remind) => withClocks(remind, clocks.get(id)!))
      clockToast('补卡成功')
      celebrateDose()
      queueClockResort(0, false)
      refreshWidgetCard()
      void readAgain()

      async function readAgain(): Promise<void> {
        // One after the other, and the first read that does not succeed ends the round.
        for (const id of ids) if (!(await records.read(id, clocks.get(id)))) return
      }
    })
  }

  /** The main button of a card. */
  async function addRemindFeedback(card: ShownCard): Promise<void> {
    // The time is read once, so that all comparisons below agree even around midnight.
    const [shown, now] = [day.currenTime.value, new Date()]
    if (card.takeTimeList.every((slot) => slot.isSelect)) return
    if (!mayChange(card)) return ToastSuccess('无权限,不可操作')
    if (shown > dayOfDate(now)) return ToastSuccess('未到服药时间')
    if (shown < dayOfDate(now)) return makeupClock([card])
    // There may be no slot to record, and then the tap does nothing.
    const slot = slotToClock(card.takeTimeList, shown, now)
    if (slot) await clockIn(slot, card.id, card)
  }

  return { pastMakeupCount, makeupClock, addRemindFeedback }
}
