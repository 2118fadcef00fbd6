import { isYes } from '@/contract/core.ts'
import type { Remind } from '@/contract/remind.ts'
import type { DayCard, ShownCard } from '@/domain/daySchedule.ts'
import {
  cancelBody,
  clockInBody,
  makeupSlots,
  newClock,
  serverTime,
  withClocks,
  withoutClock,
} from '@/domain/doseClock.ts'
import type { TakeTimeSlot } from '@/domain/doseSlots.ts'
import { addDays } from '@/domain/days.ts'
import { doseWindowRule, isFarAhead, mayMeanNext } from '@/domain/doseWindow.ts'
import { canEditRemind } from '@/domain/remindRights.ts'
import { postInDoubt } from '@/shell/backend/http.ts'
import type { PostResponse } from '@/shell/backend/http.ts'
import { now } from '@/shell/time/now.ts'
import { minutesAhead } from '@/shell/time/serverClock.ts'
import { clockToast, ToastError, ToastSuccess } from '@/shell/toast/toast.ts'
import type { Dose, DoseChange, DoseDay, DoseOptions, DoseRow } from './doseDay.ts'
import type { Aim, Meant } from './meantDose.ts'
import { hasBegun, takerNow } from './takerNow.ts'
import { repairStock } from './repairStock.ts'
import { forgetUnfinished } from './forgetUnfinished.ts'
import type { Tick } from './tellEarlier.ts'
import { isTaken as isTakenIn } from './useDoseRecords.ts'
import type { DoseRecords, Sent } from './useDoseRecords.ts'
import { useTakenElsewhere } from './useTakenElsewhere.ts'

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
  words?: string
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

/** "打卡失败" on a dose that stays ticked off would have its user take it again. */
const failedTo = (isTaken: boolean): string => (isTaken ? '打卡失败，请重试' : '取消失败，请重试')

/** The second tap of a double tap would take back what the first has taken. */
const doubleTap = 500
/** After a tick nobody means the next tap so soon: an unsure hand taps two or three times. */
export const rest = 2000

/** So long, in ms, is waited for the code that asks which dose is meant. */
const patience = 15_000

/** What it was when it is not the dose under the finger. */
const wordsFor = ({ rows, day }: Meant, shown: string): string | undefined =>
  day === shown ? undefined : `昨天 ${rows[0]!.slot.newTime} 的药已打卡`

/**
 * Ticks doses off and takes them back, singly or as one. `follow` runs when a change is stored and shows; `readAgain`
 * shows what the backend has made of it, since somebody else may have changed the reminders as well.
 */
export function useClockIn(
  day: DoseDay,
  records: DoseRecords,
  {
    follow,
    count = (open) => open,
    onFailure,
  }: {
    follow: (change: DoseChange, readAgain: () => Promise<boolean>) => void
  } & Pick<DoseOptions, 'count' | 'onFailure'>,
) {
  const { isClocking, whileClocking } = records
  /** ticks whose records were not read back yet */
  let ticks: Tick[] = []
  /** until when a tap on a dose counts for nothing */
  const restsUntil = new Map<string, number>()
  const keyOf = ({ remindId, day: of, storedTime }: Dose) => `${remindId} ${of} ${storedTime}`
  const letRest = (dose: Dose, time: number) => restsUntil.set(keyOf(dose), performance.now() + time)

  /** Whether a dose was tapped, or has shown as taken, just now. */
  const isResting = (card: DayCard, slot: TakeTimeSlot): boolean =>
    performance.now() < (restsUntil.get(keyOf(doseOf({ card, slot }, day.currenTime.value))) ?? 0)

  const { wasSeenOpen } = useTakenElsewhere(
    day,
    (card, slot) => isResting(card, slot) || isClocking(doseOf({ card, slot }, day.currenTime.value)),
  )

  /** Whether nothing of the shown day can be taken now; the user is told why. */
  function isHeldBack(): boolean {
    const reason = day.whyNot?.()
    if (reason) ToastSuccess(reason, 3000)
    return Boolean(reason)
  }

  /** Whether a dose of the shown day can be changed; the user is told why not. */
  function mayTap(card: ShownCard): boolean {
    if (isHeldBack()) return false
    if (card.newTimes) ToastSuccess(`服药时间已改为 ${card.newTimes}`, 3000)
    else if (card.newTimes === '') ToastSuccess('这次服药已取消')
    else if (!canEditRemind(card)) ToastError('无权限，不可操作')
    else if (!hasBegun(card, day.currenTime.value)) ToastSuccess('未到服药时间')
    else return true
    return false
  }

  /** Doses of a day that stay open; undefined: nobody knows. Those under way are as good as taken. */
  function countOpen(shown: string, withPaused = true): number | undefined {
    const known = day.cardsOf(shown)
    if (!known.length) return undefined
    const cards = known.filter((card) => withPaused || card.isPauseToday !== '1')
    const isOpen = (card: DayCard) => (slot: TakeTimeSlot) =>
      !slot.isSelect && !isClocking(doseOf({ card, slot }, shown))
    return count(cards.reduce((sum, card) => sum + card.takeTimeList.filter(isOpen(card)).length, 0))
  }

  async function store({ rows, day: shown, isTaken, isGroup, request, failed, words }: Storing): Promise<Sent> {
    const doses = rows.map((row) => doseOf(row, shown))
    const ids = [...new Set(doses.map(({ remindId }) => remindId))]
    const isLate = rows.every(
      ({ card, slot }) => doseWindowRule(slot.newTime, false, shown, takerNow(card, shown)) === 'late',
    )
    // Only a single tick draws itself.
    const clocked = isTaken && !isGroup ? doses[0] : undefined
    const tappedAt = now()
    const sent = await whileClocking(doses, async () => {
      const answer = await records.send(ids, request, (remind) =>
        doses.every((dose) => dose.remindId !== remind.id || isTakenIn(remind, dose) === isTaken),
      )
      if (answer.isDone) for (const id of ids) records.change(id, changed(rows, shown, isTaken), clocked)
      if (answer.isDone && isTaken) for (const dose of doses) letRest(dose, rest)
      return answer
    })
    if (!sent.isDone) {
      const reason = sent.isNotThere ? notThere : sent.refusal || failed
      ToastError(reason)
      onFailure?.({ rows, isTaken }, reason)
      return sent
    }

    if (isTaken) ticks.push(...doses.map((dose) => ({ dose, tappedAt, lead: minutesAhead.value })))
    const versions = new Map(ids.map((id) => [id, records.versionOf(id)]))
    async function readAgain(): Promise<boolean> {
      for (const id of ids) {
        // Who has changed it since then reads it as well.
        if (records.versionOf(id) !== versions.get(id)) continue
        const remind = await records.read(id, changed(rows, shown, isTaken), clocked)
        const own = ticks.filter(({ dose }) => dose.remindId === id)
        // What is read no more now is left: until its next dose is ticked off, its time may have been corrected.
        const over = remind ? [id] : ids
        ticks = ticks.filter(({ dose }) => !over.includes(dose.remindId))
        if (!remind) return false
        if (!isTaken && isYes(remind.isAsNeed)) {
          void import('./tickAsNeeded.ts').then(
            (code) => code.leaveOpen(remind),
            () => {},
          )
        }
        void import('./tellEarlier.ts').then(
          (code) => code.tellEarlier(own, remind),
          () => {},
        )
      }
      return true
    }
    forgetUnfinished(rows.map(({ card, slot }) => cancelBody(card.id, slot, shown)))
    const { medicineCount } = (sent.data ?? {}) as { medicineCount?: number | null }
    follow({ rows, day: shown, isTaken, isGroup, isLate, medicineCount, words }, readAgain)
    return sent
  }

  /** Who ticks off a whole day in the morning waits for no reading where yesterday's dose is known to be taken. */
  const wasTakenBefore = ({ card, slot }: DoseRow): boolean =>
    day
      .cardsOf(addDays(day.currenTime.value, -1))
      .some(
        ({ id, takeTimeList }) =>
          id === card.id && takeTimeList.some(({ storedTime, isSelect }) => storedTime === slot.storedTime && isSelect),
      )

  /** What is meant by a tap on open doses of the shown day; undefined: nothing, or no longer. */
  async function askMeant(rows: readonly DoseRow[], aim: Aim): Promise<Meant | undefined> {
    const shown = day.currenTime.value
    const ahead = rows.find(({ card, slot }) => isFarAhead(slot.newTime, shown, takerNow(card, shown)))
    const isAsked = ahead && (aim !== 'time' || !rows.every(wasTakenBefore))
    // A button that names its dose has said that it was last night's.
    const isOfNight =
      aim !== 'dose' && rows.some(({ card, slot }) => mayMeanNext(slot.newTime, shown, takerNow(card, shown)))
    if (!isAsked && !isOfNight) return { rows, day: shown }
    const doses = rows.map((row) => doseOf(row, shown))
    // On a slow network the question comes late: the dose shows that it was tapped, and can be tapped again after a while.
    const meant = await whileClocking(doses, async () => {
      const silence = new Promise<undefined>((resolve) => window.setTimeout(resolve, patience))
      const code = await Promise.race([import('./meantDose.ts').catch(() => undefined), silence])
      if (!code) ToastError('打卡失败，请重试')
      return code?.findMeant(rows, shown, aim)
    })
    if (meant?.day !== shown) return meant
    // Midnight does not wait for the answer, and somebody else may have ticked it off.
    const isOpen = ({ remindId, storedTime }: Dose) =>
      day
        .cardsOf(shown)
        .some(
          ({ id, takeTimeList }) =>
            id === remindId && takeTimeList.some((slot) => slot.storedTime === storedTime && !slot.isSelect),
        )
    return shown === day.currenTime.value && doses.some(isOpen) ? meant : undefined
  }

  /** Takes a dose, or takes it back. Resolves whether that is stored. */
  async function clockIn(
    card: DayCard,
    slot: TakeTimeSlot,
    amount?: string | number,
    aim: Aim = 'time',
  ): Promise<boolean> {
    if (!mayTap(card)) return false
    const shown = day.currenTime.value
    const tapped = doseOf({ card, slot }, shown)
    if (isResting(card, slot) || isClocking(tapped)) return false
    letRest(tapped, doubleTap)
    // A button that names its dose has asked by now.
    if (slot.isSelect && aim === 'time' && wasSeenOpen(card, slot)) {
      letRest(tapped, rest)
      return false
    }

    const isTaken = !slot.isSelect
    const rows = [{ card, slot, amount }]
    const meant = isTaken ? await askMeant(rows, aim) : { rows, day: shown }
    if (!meant) return false
    const [{ slot: meantSlot }] = meant.rows as [DoseRow]
    const sent = await store({
      ...meant,
      isTaken,
      isGroup: false,
      request: () =>
        isTaken
          ? postInDoubt('/remind/clockIn', clockInBody(card.id, meantSlot, meant.day, amount), {
              count: countOpen(meant.day),
            })
          : postInDoubt('/remind/cancelClockIn', cancelBody(card.id, slot, shown)),
      failed: failedTo(isTaken),
      words: wordsFor(meant, shown),
    })
    if (sent.refusal !== undefined) await repairStock(card.medicineId, isTaken).catch(() => {})
    return sent.isDone
  }

  /** One request for all. `withPaused`: the count that it carries includes the doses of paused reminders. */
  async function storeAll(
    { rows, day: of }: Meant,
    isTaken: boolean,
    withPaused: boolean,
    failed: string,
  ): Promise<boolean> {
    const free = rows.filter((row) => !isClocking(doseOf(row, of)))
    if (!free.length) return false
    const take = () => free.map(({ card, slot, amount }) => clockInBody(card.id, slot, of, amount))
    const takeBack = () => free.map(({ card, slot }) => cancelBody(card.id, slot, of))
    const { isDone } = await store({
      rows: free,
      day: of,
      isTaken,
      isGroup: true,
      request: () =>
        isTaken
          ? postInDoubt('/remind/clockInBatch', take(), { count: countOpen(of, withPaused) })
          : postInDoubt('/remind/cancelClockInBatch', takeBack()),
      failed,
      words: wordsFor({ rows: free, day: of }, day.currenTime.value),
    })
    return isDone
  }

  /**
   * Takes the open doses among these as one, or takes the taken ones back. Resolves whether it is stored. `ask` puts the
   * screen's own question, unless its user is asked which day he means.
   */
  async function clockGroup(
    rows: readonly DoseRow[],
    isTaken: boolean,
    ask?: () => Promise<boolean>,
  ): Promise<boolean> {
    if (isHeldBack()) return false
    const begun = rows.filter(({ card }) => hasBegun(card, day.currenTime.value))
    if (!begun.length) {
      clockToast('未到服药时间')
      return false
    }
    const wanted = begun.filter(({ card, slot }) => slot.isSelect !== isTaken && card.isPauseToday !== '1')
    const allowed = wanted.filter(({ card }) => canEditRemind(card))
    if (wanted.length && !allowed.length) ToastError('无权限，不可操作')
    const shown = day.currenTime.value
    const meant: Meant | undefined = isTaken ? await askMeant(allowed, 'time') : { rows: allowed, day: shown }
    if (!meant) return false
    if (ask && allowed.length && !meant.isAsked) {
      if (!(await ask())) return false
      // Midnight does not wait for the answer, and the doses of the new day were not asked about.
      if (shown !== day.currenTime.value) {
        ToastError('日期已经变了，请重新选择')
        return false
      }
    }
    return storeAll(meant, isTaken, false, failedTo(isTaken))
  }

  /** Takes whatever was missed of these cards on a past day. */
  async function makeupClock(cards: readonly DayCard[]): Promise<boolean> {
    if (isHeldBack()) return false
    const missed = makeupSlots(cards)
    if (!missed.length) ToastSuccess('没有需要补卡的药品')
    return storeAll({ rows: missed, day: day.currenTime.value }, true, true, '补卡失败，请重试')
  }

  return { clockIn, clockGroup, makeupClock, mayTap, countOpen, isResting, wasSeenOpen }
}
