import { isYes, sameId } from '@/contract/core.ts'
import type { Id } from '@/contract/core.ts'
import type { Remind, RemindTakeTime } from '@/contract/remind.ts'
import { secondNumber } from './days.ts'
import { isReminding } from './remindPhone.ts'
import { canEditRemind } from './remindRights.ts'
import { takerOf } from './takerOf.ts'
import { historyOf } from './timesHistory.ts'
import { delta, displayTakeTimeString, instantOf, keptTimes, shiftBy, userInScope } from './tzAdapter.ts'
import type { TzAdapter } from './tzAdapter.ts'

/** Which reminders follow the traveller, and how far they have come. */

export const canFollow = (remind: Remind) => !isYes(remind.isCutOff) && canEditRemind(remind)

/** The times that a reminder is to have: moved ones while the adapter is on, else its own again. */
export function targetTimes(state: TzAdapter, remind: Remind): string {
  const original = state.snapshot?.[remind.id] ?? remind.takeTime
  return state.isRestoring ? original : shiftBy(original, state.deltaMin ?? 0)
}

/** Those that don't have them yet. One that was ended abroad gets its own times back as well: it may be restarted. */
export function outOfStep(state: TzAdapter, reminds: readonly Remind[]): Remind[] {
  const isMeant = (remind: Remind) =>
    (state.isRestoring ? canEditRemind(remind) : canFollow(remind)) && userInScope(state, remind.takeUser)
  return reminds.filter((remind) => isMeant(remind) && targetTimes(state, remind) !== remind.takeTime)
}

/** The take times that a reminder has had, one after the other, without entries that changed none of them. */
export const timesHad = (remind: Remind): RemindTakeTime[] =>
  historyOf(remind).filter(({ takeTime }, at, entries) => takeTime !== entries[at - 1]?.takeTime)

const wasMovedBy = (times: string[], minutes: number): boolean => {
  const [before, present] = times.slice(-2)
  if (present === undefined || shiftBy(before!, minutes) !== present) return false
  // Twelve hours there and twelve hours back look the same.
  return minutes !== 720 || !wasMovedBy(times.slice(0, -1), minutes)
}

/** The take times of a reminder before they were moved by this difference. Undefined: that was not the last change of them. */
export function timesBeforeMove(remind: Remind, minutes: number): string | undefined {
  const times = timesHad(remind).map(({ takeTime }) => takeTime)
  return times.at(-1) === remind.takeTime && wasMovedBy(times, minutes) ? times.at(-2) : undefined
}

/** The phone's clock may differ a little from the server's. */
const clockTolerance = 60_000

/**
 * When the times were moved to where they are, by the server's clock: the phone's may be wrong, and doses and reminders are
 * dated by the server. Undefined: none of these reminders was moved. `since`: who stayed at home may have set a time right
 * before.
 */
export function movedAt(state: TzAdapter, reminds: readonly Remind[], since = 0): number | undefined {
  const moves = reminds
    .filter((remind) => canFollow(remind) && userInScope(state, remind.takeUser))
    .flatMap((remind) => {
      const [before, present] = timesHad(remind).slice(-2)
      const isMoved =
        present?.takeTime === targetTimes(state, remind) &&
        keptTimes(state, { ...remind, takeTime: before!.takeTime }) !== undefined
      return isMoved ? [instantOf(secondNumber(present.createTime))] : []
    })
    .filter((moment) => moment > since - clockTolerance)
  return moves.length ? Math.min(...moves) : undefined
}

/**
 * Made by this account while the adapter was on: stored as moved at once. Where nothing was moved, the phone has dated the
 * change.
 */
const isMadeAbroad = ({ applyTime }: TzAdapter, { createBy, createTime }: Remind, account: Id | null) =>
  sameId(createBy, account) && instantOf(secondNumber(createTime)) > applyTime! + clockTolerance

/**
 * The adapter with the snapshots of all reminders that follow it, as they are before they are moved again. What somebody has
 * changed since the last time, perhaps on another phone, and what was made since then counts as it shows now. "here" is the
 * difference to the present zone.
 */
export function withSnapshots(
  state: TzAdapter,
  reminds: readonly Remind[],
  account: Id | null,
  here = state.deltaMin,
): TzAdapter {
  const snapshot = { ...state.snapshot }
  for (const remind of state.on && !state.isRestoring ? reminds : []) {
    const { id, takeTime, takeUser } = remind
    if (!canEditRemind(remind) || !userInScope(state, takeUser)) continue
    const isAsShown = snapshot[id] !== undefined || isMadeAbroad(state, remind, account)
    snapshot[id] =
      keptTimes(state, remind, here) ?? (isAsShown ? displayTakeTimeString(state, takeTime, takeUser) : takeTime)
  }
  return { ...state, snapshot }
}

/**
 * Minutes by which the server reminds this account's user later than his phone shows it, 0 where all is right: he has
 * come to another zone, or home, or the clocks there were changed. "here" is the difference to the phone's present zone.
 */
export function lateBy(
  state: TzAdapter | undefined,
  reminds: readonly Remind[],
  here: number,
  today: string,
  account: Id | null,
): number {
  const own = reminds.filter((remind) => takerOf(remind, account ?? '') === 'own' && isReminding(remind, today))
  return own.map(({ takeUser }) => delta(state, takeUser) - here).find(Boolean) ?? 0
}

/** "会晚 7 小时". Reminders come every day: who is to take something at 8:00 and hears of it at 17:00 is not 15 hours early. */
export function latenessText(minutes: number): string {
  const nearest = ((((minutes + 720) % 1440) + 1440) % 1440) - 720 || minutes
  return `会${nearest < 0 ? '早' : '晚'} ${hoursText(nearest)}`
}

/** "2.5 小时" */
export const hoursText = (minutes: number): string => `${Math.round(Math.abs(minutes) / 6) / 10} 小时`
