import { isYes, sameId } from '@/contract/core.ts'
import type { Id } from '@/contract/core.ts'
import type { Remind } from '@/contract/remind.ts'
import { secondNumber } from './days.ts'
import { remindsHere } from './remindPhone.ts'
import { canEditRemind } from './remindRights.ts'
import { timesHad } from './timesHistory.ts'
import { displayTakeTimeString, instantOf, keptTimes, movedBy, shiftBy, userInScope } from './tzAdapter.ts'
import type { TzAdapter } from './tzAdapter.ts'

/** Which reminders follow the traveller, and how far they have come. */

export const canFollow = (remind: Remind) => !isYes(remind.isCutOff) && canEditRemind(remind)

/** By how much stored times are to be ahead: the journey's difference while the adapter is on, else nothing. */
const wanted = ({ isRestoring, deltaMin = 0 }: TzAdapter) => (isRestoring ? 0 : deltaMin)

/**
 * What take times that somebody has changed are at home: each that still stands where it was moved to gets its own one back,
 * the others stay as they were set.
 */
function homeTimes(state: TzAdapter, { id, takeTime }: Remind): string {
  const kept = state.snapshot?.[id] ?? takeTime
  const [present, own] = [takeTime.split(';'), kept.split(';')]
  const moved = (state.standing?.[id] ?? shiftBy(kept, state.deltaMin ?? 0)).split(';')
  // 20:00 can be where 13:00 was moved to, or be set back: then it is no longer where it was moved to itself.
  const isMoved = (time: string) =>
    moved.includes(time) && (!own.includes(time) || present.includes(moved[own.indexOf(time)]!))
  const home = present.map((time) => (isMoved(time) ? own[moved.indexOf(time)]! : time))
  // With as many new ones as it had before, it is another plan, and the rest may be there by chance.
  const isOther = present.filter((time) => !isMoved(time)).length >= own.length
  return isOther || new Set(home).size < home.length ? takeTime : home.join(';')
}

/**
 * The times that a reminder is to have: moved ones while the adapter is on, else its own again. One that somebody else has
 * changed since it was moved follows the traveller no further.
 */
export function targetTimes(state: TzAdapter, remind: Remind): string {
  const { id, takeTime } = remind
  const by = movedBy(state, state.snapshot?.[id] ?? takeTime, takeTime)
  if (by || (by === 0 && state.standing?.[id] === undefined)) return shiftBy(takeTime, wanted(state) - by)
  return state.isRestoring && by === undefined ? homeTimes(state, remind) : takeTime
}

/** Those that don't have them yet. One that was ended abroad gets its own times back as well: it may be restarted. */
export function outOfStep(state: TzAdapter, reminds: readonly Remind[]): Remind[] {
  const isMeant = (remind: Remind) =>
    (state.isRestoring ? canEditRemind(remind) : canFollow(remind)) && userInScope(state, remind.takeUser)
  return reminds.filter((remind) => isMeant(remind) && targetTimes(state, remind) !== remind.takeTime)
}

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
        present?.takeTime === shiftBy(state.snapshot?.[remind.id] ?? '', wanted(state)) &&
        keptTimes(state, { ...remind, takeTime: before!.takeTime }) !== undefined
      return isMoved ? [instantOf(secondNumber(present.createTime))] : []
    })
    .filter((moment) => moment > since - clockTolerance)
  return moves.length ? Math.min(...moves) : undefined
}

/** Made while the adapter was on. Where nothing was moved, the phone has dated the change. */
const isMadeSince = ({ applyTime }: TzAdapter, { createTime }: Remind) =>
  instantOf(secondNumber(createTime)) > applyTime! + clockTolerance

/**
 * The adapter with the snapshots of all reminders that follow it, as they are before they are moved again. What this account
 * has made since the last time was stored as moved at once. "here" is the difference to the present zone, with which another
 * phone may have aligned them.
 */
export function withSnapshots(
  state: TzAdapter,
  reminds: readonly Remind[],
  account: Id | null,
  here = state.deltaMin,
): TzAdapter {
  if (!state.on || state.isRestoring) return state
  const snapshot = { ...state.snapshot }
  const standing = { ...state.standing }
  const pastDeltas = [...(state.pastDeltas ?? [])]
  for (const remind of reminds) {
    const { id, takeTime, takeUser, createBy } = remind
    if (!canEditRemind(remind) || !userInScope(state, takeUser)) continue
    const isElsewhere = !remindsHere(remind, account)
    const known = snapshot[id]
    if (known === undefined) {
      const isNew = isMadeSince(state, remind)
      const isMadeHere = isNew && sameId(createBy, account)
      snapshot[id] = isMadeHere ? displayTakeTimeString(state, takeTime, takeUser) : takeTime
      if (isNew && !isMadeHere && isElsewhere) standing[id] = takeTime
      continue
    }
    const kept = keptTimes(state, remind, here) ?? keptTimes({ ...state, snapshot: state.asked }, remind)
    if (kept !== undefined && movedBy(state, kept, takeTime) === undefined) pastDeltas.push(here!)
    snapshot[id] = kept ?? homeTimes(state, remind)
    if (kept === undefined || standing[id] !== undefined || (isElsewhere && takeTime !== known)) standing[id] = takeTime
  }
  return { ...state, snapshot, standing, pastDeltas }
}
