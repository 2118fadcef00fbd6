import { shallowRef } from 'vue'
import { isSuccess } from '@/contract/core.ts'
import type { Remind, RemindClock } from '@/contract/remind.ts'
import { remindOfDetails, withClocks } from '@/domain/doseClock.ts'
import { timeOfAdministrations } from '@/domain/doseSlots.ts'
import type { TakeTimeSlot } from '@/domain/doseSlots.ts'
import { $post, BizError, mayHaveArrived } from '@/shell/http.ts'
import type { PostResponse } from '@/shell/http.ts'
import { ToastError } from '@/shell/toast.ts'
import * as tzAdapterState from '@/shell/tzAdapterState.ts'
import type { ShownDay } from './shownDay.ts'

export type DoseRecords = ReturnType<typeof useDoseRecords>

/** A dose as the screen names it, on the day that was shown when it was tapped. */
export interface TappedDose {
  remindId: number
  day: string
  storedTime: string
}

/** What became of a request. An ordinary refusal brings its reason. */
export interface Sent {
  isDone: boolean
  refusal?: string
}

/** A request without an answer may still be carried out after the first look at what became of it. */
const secondLook = 10_000

export const slotsOf = (remind: Remind, day: string): TakeTimeSlot[] =>
  timeOfAdministrations(remind, day, undefined, { tz: tzAdapterState.getState() })

export const slotOf = (remind: Remind, { day, storedTime }: TappedDose): TakeTimeSlot | undefined =>
  slotsOf(remind, day).find((slot) => slot.storedTime === storedTime)

export const isTaken = (remind: Remind, dose: TappedDose): boolean => Boolean(slotOf(remind, dose)?.isSelect)

/**
 * What is stored of the shown reminders. Whatever changes one sends it through here, so that the screen shows what the
 * backend holds, also when an answer is lost or two of them cross.
 */
export function useDoseRecords(day: ShownDay) {
  /** doses that wait for their request or its answer: one request at a time */
  const clocking = shallowRef<readonly TappedDose[]>([])
  let latest: Promise<void> = Promise.resolve()
  /** rises with every change of a reminder and every reading: an older reading no longer counts */
  const versions = new Map<number, number>()
  /** reminders of which a request was not answered, at this version, and that could not be read since */
  const unsure = new Map<number, number>()

  function nextVersion(remindId: number): number {
    const version = (versions.get(remindId) ?? 0) + 1
    versions.set(remindId, version)
    return version
  }

  /** Shows what a successful request has changed. `clocked` is the dose that was just taken. */
  function change(remindId: number, changed: (remind: Remind) => Remind, clocked?: TappedDose): void {
    nextVersion(remindId)
    const remind = day.findRemind(remindId)
    if (remind) day.replaceRemind(changed(remind), clocked)
  }

  /**
   * Reads a reminder again and shows it; undefined when that fails. `stored` are clock-ins that the backend has just
   * confirmed: what it tells may not hold them yet.
   */
  async function read(remindId: number, stored: RemindClock[] = [], clocked?: TappedDose): Promise<Remind | undefined> {
    const version = nextVersion(remindId)
    const reply = (await $post('/remindFeedback/getRemindDetails', { remindId }).catch(() => undefined))?.data
    if (!isSuccess(reply)) {
      if (reply?.msg) ToastError(reply.msg)
      return undefined
    }
    if (version > (unsure.get(remindId) ?? 0)) unsure.delete(remindId)
    const { data } = reply
    const remind = withClocks(remindOfDetails(day.findRemind(remindId) ?? data.remind, data), stored)
    if (versions.get(remindId) === version) day.replaceRemind(remind, clocked)
    return remind
  }

  async function areDone(remindIds: number[], isDone: (remind: Remind) => boolean): Promise<boolean> {
    const reminds = await Promise.all(remindIds.map((id) => read(id)))
    return reminds.every((remind) => remind !== undefined && isDone(remind))
  }

  /** When the backend says no, somebody else may have changed or deleted what is shown. */
  const lookAnew = () => void day.readAgain()

  /**
   * Sends a request that changes these reminders. When its answer is lost, they are read again and `isDone` tells by
   * each whether the backend has done it; while they can't be read, the next attempt begins with that.
   */
  async function send(
    remindIds: number[],
    request: () => Promise<PostResponse<unknown>>,
    isDone: (remind: Remind) => boolean,
  ): Promise<Sent> {
    if (remindIds.some((id) => unsure.has(id))) {
      const wereDone = await areDone(remindIds, isDone)
      if (wereDone || remindIds.some((id) => unsure.has(id))) return { isDone: wereDone }
    }
    try {
      const { data: reply } = await request()
      if (isSuccess(reply)) return { isDone: true }
      lookAnew()
      return { isDone: false, refusal: reply.msg || '' }
    } catch (error) {
      if (error instanceof BizError) lookAnew()
      if (!mayHaveArrived(error)) return { isDone: false }
      for (const id of remindIds) unsure.set(id, nextVersion(id))
      window.setTimeout(lookAnew, secondLook)
      return { isDone: await areDone(remindIds, isDone) }
    }
  }

  /** Runs a change of doses when those before it are done. Another tap on the same ones meanwhile is none. */
  async function inTurn(doses: TappedDose[], run: () => Promise<void>): Promise<void> {
    const isSame = (a: TappedDose, b: TappedDose) => a.remindId === b.remindId && a.day === b.day && a.storedTime === b.storedTime
    if (doses.every((dose) => clocking.value.some((other) => isSame(dose, other)))) return
    clocking.value = [...clocking.value, ...doses]
    const turn = latest.then(run).finally(() => (clocking.value = clocking.value.filter((other) => !doses.includes(other))))
    latest = turn.catch(() => {})
    await turn
  }

  return { clocking, change, read, send, inTurn }
}
