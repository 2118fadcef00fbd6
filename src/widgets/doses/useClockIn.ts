import type { Remind } from '@/contract/remind.ts'
import type { DayCard } from '@/domain/daySchedule.ts'
import {
  cancelBody,
  clockInBody,
  makeupSlots,
  mayChange,
  newClock,
  serverTime,
  withClocks,
  withoutClock,
} from '@/domain/doseClock.ts'
import type { TakeTimeSlot } from '@/domain/doseSlots.ts'
import { doseWindowRule } from '@/domain/doseWindow.ts'
import { dayOfDate } from '@/domain/days.ts'
import { $post } from '@/shell/backend/http.ts'
import type { PostResponse } from '@/shell/backend/http.ts'
import { now } from '@/shell/time/now.ts'
import { clockToast, ToastError, ToastSuccess } from '@/shell/toast/toast.ts'
import type { Dose, DoseChange, DoseDay, DoseOptions, DoseRow } from './doseDay.ts'
import { repairStock } from './repairStock.ts'
import { forgetUnfinished } from './forgetUnfinished.ts'
import { isTaken as isTakenIn } from './useDoseRecords.ts'
import type { DoseRecords, Sent } from './useDoseRecords.ts'

export const doseOf = ({ card, slot }: DoseRow, day: string): Dose => ({
  remindId: card.id,
  day,
  storedTime: slot.storedTime,
})

interface Storing {
  rows: readonly DoseRow[]
  day: string
  /** taken, or taken back */
  isTaken: boolean
  isGroup: boolean
  request: () => Promise<PostResponse<unknown>>
  /** what the user is told after a failure without a reason */
  failed: string
}

/** What a stored change makes of a reminder. */
function changed(rows: readonly DoseRow[], day: string, isTaken: boolean): (remind: Remind) => Remind {
  const createTime = serverTime(now())
  return (remind) => {
    const own = rows.filter(({ card }) => card.id === remind.id)
    return isTaken
      ? withClocks(
          remind,
          own.map(({ slot, amount }) => newClock(clockInBody(remind.id, slot, day, amount), createTime)),
        )
      : own.reduce((rest, { slot }) => withoutClock(rest, cancelBody(remind.id, slot, day)), remind)
  }
}

const notThere = '没有保存：这条提醒已被删除，或对方改了你的权限'

/** The second tap of a double tap would take back what the first has taken. */
const doubleTap = 500

/**
 * Ticks doses off and takes them back, singly or as one. `follow` runs when a change is stored and shows; `readAgain`
 * shows what the backend has made of it, since somebody else may have changed the reminders as well.
 */
export function useClockIn(
  day: DoseDay,
  records: DoseRecords,
  follow: (change: DoseChange, readAgain: () => Promise<boolean>) => void,
  count: NonNullable<DoseOptions['count']> = (open) => open,
) {
  const { isClocking, whileClocking } = records
  const taps = new Map<string, number>()

  /** Whether a dose of the shown day can be changed; the user is told why not. */
  function mayTap(card: DayCard): boolean {
    if (!mayChange(card)) ToastError('无权限，不可操作')
    else if (day.currenTime.value > dayOfDate(now())) ToastSuccess('未到服药时间')
    else return true
    return false
  }

  /** Doses of a day that stay open. Those under way are as good as taken. */
  function countOpen(shown: string, withPaused = true): number | undefined {
    const cards = day.cardsOf(shown).filter((card) => withPaused || card.isPauseToday !== '1')
    const isOpen = (card: DayCard) => (slot: TakeTimeSlot) =>
      !slot.isSelect && !isClocking(doseOf({ card, slot }, shown))
    return count(cards.reduce((sum, card) => sum + card.takeTimeList.filter(isOpen(card)).length, 0))
  }

  async function store({ rows, day: shown, isTaken, isGroup, request, failed }: Storing): Promise<Sent> {
    const doses = rows.map((row) => doseOf(row, shown))
    const ids = [...new Set(doses.map(({ remindId }) => remindId))]
    const isLate = rows.every(({ slot }) => doseWindowRule(slot.newTime, false, shown, now()) === 'late')
    // Only a single tick draws itself.
    const clocked = isTaken && !isGroup ? doses[0] : undefined

    const sent = await whileClocking(doses, async () => {
      const answer = await records.send(ids, request, (remind) =>
        doses.every((dose) => dose.remindId !== remind.id || isTakenIn(remind, dose) === isTaken),
      )
      if (answer.isDone) for (const id of ids) records.change(id, changed(rows, shown, isTaken), clocked)
      return answer
    })
    if (!sent.isDone) {
      ToastError(sent.isNotThere ? notThere : sent.refusal || failed)
      return sent
    }

    const versions = new Map(ids.map((id) => [id, records.versionOf(id)]))
    async function readAgain(): Promise<boolean> {
      for (const id of ids) {
        // Who has changed it since then reads it as well.
        if (records.versionOf(id) !== versions.get(id)) continue
        if (!(await records.read(id, changed(rows, shown, isTaken), clocked))) return false
      }
      return true
    }
    forgetUnfinished(rows.map(({ card, slot }) => cancelBody(card.id, slot, shown)))
    const { medicineCount } = (sent.data ?? {}) as { medicineCount?: number | null }
    follow({ rows, day: shown, isTaken, isGroup, isLate, medicineCount }, readAgain)
    return sent
  }

  /** Takes a dose, or takes it back. Resolves whether that is stored. */
  async function clockIn(card: DayCard, slot: TakeTimeSlot, amount?: string | number): Promise<boolean> {
    if (!mayTap(card)) return false
    const shown = day.currenTime.value
    const tap = `${card.id} ${shown} ${slot.storedTime}`
    const isSecond = performance.now() - (taps.get(tap) ?? -Infinity) < doubleTap
    if (isSecond || isClocking(doseOf({ card, slot }, shown))) return false
    taps.set(tap, performance.now())

    const isTaken = !slot.isSelect
    const sent = await store({
      rows: [{ card, slot, amount }],
      day: shown,
      isTaken,
      isGroup: false,
      request: () =>
        isTaken
          ? $post('/remind/clockIn', clockInBody(card.id, slot, shown, amount), { count: countOpen(shown) })
          : $post('/remind/cancelClockIn', cancelBody(card.id, slot, shown)),
      failed: '打卡失败，请重试',
    })
    if (sent.refusal !== undefined) await repairStock(card.medicineId).catch(() => {})
    return sent.isDone
  }

  /** One request for all. `withPaused`: the count that it carries includes the doses of paused reminders. */
  async function storeAll(
    rows: readonly DoseRow[],
    isTaken: boolean,
    withPaused: boolean,
    failed: string,
  ): Promise<boolean> {
    const shown = day.currenTime.value
    const free = rows.filter((row) => !isClocking(doseOf(row, shown)))
    if (!free.length) return false
    const take = () => free.map(({ card, slot, amount }) => clockInBody(card.id, slot, shown, amount))
    const takeBack = () => free.map(({ card, slot }) => cancelBody(card.id, slot, shown))
    const { isDone } = await store({
      rows: free,
      day: shown,
      isTaken,
      isGroup: true,
      request: () =>
        isTaken
          ? $post('/remind/clockInBatch', take(), { count: countOpen(shown, withPaused) })
          : $post('/remind/cancelClockInBatch', takeBack()),
      failed,
    })
    return isDone
  }

  /**
   * Takes the open doses among these as one, or takes the taken ones back. The screen has asked its user before, where
   * that is due. Resolves whether it is stored.
   */
  async function clockGroup(rows: readonly DoseRow[], isTaken: boolean): Promise<boolean> {
    if (day.currenTime.value > dayOfDate(now())) {
      clockToast('未到服药时间')
      return false
    }
    const wanted = rows.filter(({ card, slot }) => slot.isSelect !== isTaken && card.isPauseToday !== '1')
    const allowed = wanted.filter(({ card }) => mayChange(card))
    if (wanted.length && !allowed.length) ToastError('无权限，不可操作')
    return storeAll(allowed, isTaken, false, isTaken ? '打卡失败，请重试' : '取消失败，请重试')
  }

  /** Takes whatever was missed of these cards on a past day. */
  async function makeupClock(cards: readonly DayCard[]): Promise<boolean> {
    const missed = makeupSlots(cards)
    if (!missed.length) ToastSuccess('没有需要补卡的药品')
    return storeAll(missed, true, true, '补卡失败，请重试')
  }

  return { clockIn, clockGroup, makeupClock, mayTap, countOpen }
}
