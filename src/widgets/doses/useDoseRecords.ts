import { shallowRef } from 'vue'
import { isSuccess } from '@/contract/core.ts'
import type { Remind, RemindClock } from '@/contract/remind.ts'
import { remindOfDetails } from '@/domain/doseClock.ts'
import { timeOfAdministrations } from '@/domain/doseSlots.ts'
import type { TakeTimeSlot } from '@/domain/doseSlots.ts'
import { lookLater } from '@/shell/backend/findLate.ts'
import { $post, BizError, isNotThere, mayHaveArrived, postUnseen, tellFailure } from '@/shell/backend/http.ts'
import type { PostResponse } from '@/shell/backend/http.ts'
import { ToastError } from '@/shell/toast/toast.ts'
import { tellScreens } from '@/shell/state/tellScreens.ts'
import * as tzAdapterState from '@/shell/time/tzAdapterState.ts'
import type { Dose, DoseDay } from './doseDay.ts'
import { useLateChanges } from './useLateChanges.ts'

export type DoseRecords = ReturnType<typeof useDoseRecords>

/** What became of a request. */
export interface Sent<Data = unknown> {
  isDone: boolean
  /** why the backend said no, in an ordinary reply */
  refusal?: string
  /** somebody else has deleted what was to be changed, or has taken back the right to it */
  isNotThere?: boolean
  /** of the answer, unless that was lost */
  data?: Data
}

/** What was done without an answer holds for the phone as well: it rings for what is paused, and not for what is resumed. */
const letPhoneFollow = async () => (await import('@/shell/phoneEntries/followRecords.ts')).followAccount()

const slotOf = (remind: Remind, { day, storedTime }: Dose): TakeTimeSlot | undefined =>
  timeOfAdministrations(remind, day, undefined, { tz: tzAdapterState.getState() }).find(
    (slot) => slot.storedTime === storedTime,
  )

export const clockOf = (remind: Remind, dose: Dose): RemindClock | undefined => slotOf(remind, dose)?.clock

export const isTaken = (remind: Remind, dose: Dose): boolean => Boolean(slotOf(remind, dose)?.isSelect)

let waiting = 0
/** Whether somebody waits for a dose to be stored: what nobody waits for lets it pass. */
export const isDoseWaiting = (): boolean => waiting > 0

const isSame = (a: Dose, b: Dose) => a.remindId === b.remindId && a.day === b.day && a.storedTime === b.storedTime

/**
 * What is stored of the shown reminders. Whatever changes one sends it through here, so that the screen shows what the
 * backend holds, also when an answer is lost or two of them cross.
 */
export function useDoseRecords(day: DoseDay) {
  /** doses whose requests are under way */
  const clocking = shallowRef<readonly Dose[]>([])
  /** rises with every change of a reminder and every reading: an older reading no longer counts */
  const versions = new Map<number, number>()
  /** reminders of which a request was not answered, at this version, and that could not be read since */
  const unsure = new Map<number, number>()

  function nextVersion(remindId: number): number {
    const version = (versions.get(remindId) ?? 0) + 1
    versions.set(remindId, version)
    return version
  }

  /** The reminder behind a card, of the shown day unless another is named. */
  const findRemind = (remindId: number, shown = day.currenTime.value): Remind | undefined =>
    day.cardsOf(shown).find(({ id }) => id === remindId)

  /** Shows what a successful request has changed. `clocked` is the dose that was just taken. */
  function change(remindId: number, changed: (remind: Remind) => Remind, clocked?: Dose): void {
    nextVersion(remindId)
    day.changeRemind(remindId, changed, clocked)
  }

  /** Changes with every change and reading of a reminder. */
  const versionOf = (remindId: number) => versions.get(remindId)

  /**
   * Reads a reminder again and shows it; undefined when that fails. `confirmed` repeats a change that the backend has just
   * confirmed: what it tells may not hold that yet.
   */
  async function read(
    remindId: number,
    confirmed?: (remind: Remind) => Remind,
    clocked?: Dose,
  ): Promise<Remind | undefined> {
    const version = nextVersion(remindId)
    // A success is not followed by words of a failure.
    const post = confirmed ? postUnseen : $post
    const reply = (await post('/remindFeedback/getRemindDetails', { remindId }).catch(() => undefined))?.data
    if (!isSuccess(reply)) {
      if (reply?.msg && !confirmed) ToastError(reply.msg)
      return undefined
    }
    if (version > (unsure.get(remindId) ?? 0)) unsure.delete(remindId)
    const { data } = reply
    const renew = (known: Remind) => {
      const told = remindOfDetails(known, data)
      return confirmed ? confirmed(told) : told
    }
    const remind = renew(findRemind(remindId) ?? data.remind)
    if (versions.get(remindId) === version) day.changeRemind(remindId, renew, clocked)
    return remind
  }

  /**
   * The stored clock-in of a dose, undefined when it can't be read, null when there is none any more. One that was taken a
   * moment ago has an id only after its reminder was read again.
   */
  async function storedClock(dose: Dose): Promise<RemindClock | null | undefined> {
    const known = findRemind(dose.remindId, dose.day)
    const clock = known && slotOf(known, dose)?.clock
    if (clock?.id) return clock
    const remind = await read(dose.remindId)
    return remind && (slotOf(remind, dose)?.clock ?? null)
  }

  async function areDone(remindIds: number[], isDone: (remind: Remind) => boolean): Promise<boolean> {
    const reminds = await Promise.all(remindIds.map((id) => read(id)))
    return reminds.every((remind) => remind !== undefined && isDone(remind))
  }

  const { tellLate } = useLateChanges(day.readAgain)

  /** When the backend says no, somebody else may have changed or deleted what is shown. */
  function lookAnew(): void {
    void day.readAgain()
    tellLate()
    letPhoneFollow().catch(() => {})
  }

  /**
   * Sends a request that changes these reminders. When its answer is lost, they are read again and `isDone` tells by
   * each whether the backend has done it; while they can't be read, the next attempt begins with that. The request goes by
   * `postInDoubt`: a dose that is stored must not be called lost first.
   */
  async function send<Data>(
    remindIds: number[],
    request: () => Promise<PostResponse<Data>>,
    isDone: (remind: Remind) => boolean,
  ): Promise<Sent<Data>> {
    if (remindIds.some((id) => unsure.has(id))) {
      const wereDone = await areDone(remindIds, isDone)
      if (wereDone || remindIds.some((id) => unsure.has(id))) return { isDone: wereDone }
    }
    try {
      const { data: reply } = await request()
      if (isSuccess(reply)) {
        tellLate()
        return { isDone: true, data: reply.data }
      }
      lookAnew()
      return { isDone: false, refusal: reply.msg || '' }
    } catch (error) {
      if (error instanceof BizError) lookAnew()
      if (!mayHaveArrived(error)) return { isDone: false, isNotThere: isNotThere(error) }
      for (const id of remindIds) unsure.set(id, nextVersion(id))
      tellScreens('reminders', 'chest')
      // The backend may still carry it out after this first look.
      lookLater(lookAnew)
      const wereDone = await areDone(remindIds, isDone)
      if (wereDone) tellLate()
      else tellFailure(error)
      return { isDone: wereDone }
    }
  }

  const isClocking = (dose: Dose) => clocking.value.some((other) => isSame(dose, other))

  /** Runs a change of doses. They count as under way until it is over; others can be changed meanwhile. */
  async function whileClocking<Result>(doses: readonly Dose[], run: () => Promise<Result>): Promise<Result> {
    clocking.value = [...clocking.value, ...doses]
    waiting++
    try {
      return await run()
    } finally {
      waiting--
      clocking.value = clocking.value.filter((other) => !doses.includes(other))
    }
  }

  return { clocking, isClocking, findRemind, versionOf, change, read, storedClock, send, whileClocking }
}
