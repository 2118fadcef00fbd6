import type { Id } from '@/contract/core.ts'
import * as rules from '@/domain/tzAdapter.ts'
import type { TzAdapter } from '@/domain/tzAdapter.ts'
import { now } from './now.ts'
import { localStore } from '../state/storage.ts'

/** The stored state of the time-zone adapter and its rules applied to it: import it as `tzAdapterState`. */

type User = Id | null | undefined

export { shiftBy } from '@/domain/tzAdapter.ts'

/** Minutes by which the device's clock is ahead of UTC. */
export const getDeviceOffsetMin = (): number => -now().getTimezoneOffset()

export function getDeviceTzName(): string {
  try {
    return Intl.DateTimeFormat().resolvedOptions().timeZone || ''
  } catch {
    return ''
  }
}

/** Server time minus device time, in minutes. */
export const getDeltaMin = (): number => rules.SERVER_OFFSET_MIN - getDeviceOffsetMin()
export const isDeltaZero = (): boolean => getDeltaMin() === 0

const listOf = <T>(held: T[] | null): T[] => [held ?? []].flat() as T[]

/** What is damaged in it loses only itself: every time on show passes through here. */
export function getState(): TzAdapter | undefined {
  const state = localStore.readJson('tzAdapterState')
  if (typeof state !== 'object') return undefined
  const { users, pastDeltas, pastStays, snapshot } = state
  const kept = Object.entries(snapshot ?? {}).filter(([, times]) => typeof times === 'string')
  return {
    ...state,
    ...(users !== undefined && { users: listOf(users) }),
    ...(pastDeltas !== undefined && { pastDeltas: listOf(pastDeltas) }),
    ...(pastStays !== undefined && { pastStays: listOf(pastStays).filter((stay) => typeof stay === 'object') }),
    ...(snapshot !== undefined && { snapshot: Object.fromEntries(kept) }),
  }
}

export function saveState(state: TzAdapter | null | undefined): void {
  if (state) localStore.writeJson('tzAdapterState', state)
  else localStore.remove('tzAdapterState')
}

export const isOn = (): boolean => Boolean(getState()?.on)
export const userInScope = (user: User) => rules.userInScope(getState(), user)

export const display = (time: string, day: string, user: User) => rules.display(getState(), time, day, user)
export const stored = (time: string, user: User) => rules.stored(getState(), time, user)
export const displayTakeTimeString = (times: string, user: User) => rules.displayTakeTimeString(getState(), times, user)
export const storedTakeTimeString = (times: string, user: User) => rules.storedTakeTimeString(getState(), times, user)
export const formatServerTime = (dateTime: string, day: string, user: User) =>
  rules.formatServerTime(getState(), dateTime, day, user)
export const fuzzyMatchClockTime = (takeTime: string, clockTime: string, user: User) =>
  rules.fuzzyMatchClockTime(getState(), takeTime, clockTime, user)

/** A reminder whose stored times could not be moved yet, or are back already while others are not: they show hours off. */
export function isOutOfStep(remind: Parameters<typeof rules.keptTimes>[1]): boolean {
  const kept = rules.keptTimes(getState(), remind, getDeltaMin())
  return kept !== undefined && storedTakeTimeString(kept, remind.takeUser) !== remind.takeTime
}

/** The take times of a reminder as the user set them, kept while its stored ones are moved. */
export const getSnapshot = (remindId: Id): string | undefined => getState()?.snapshot?.[remindId]

export function setSnapshot(remindId: Id, takeTime: string): void {
  const state = getState() ?? { on: false }
  const { standing, deltaMin = 0 } = state
  saveState({
    ...state,
    snapshot: { ...state.snapshot, [remindId]: takeTime },
    ...(standing?.[remindId] && { standing: { ...standing, [remindId]: rules.shiftBy(takeTime, deltaMin) } }),
  })
}

/** Written down before an edit with these times is sent: its answer may be lost. */
export function noteAsked(remindId: Id, takeTime: string): void {
  const state = getState()
  if (state) saveState({ ...state, asked: { ...state.asked, [remindId]: takeTime } })
}

export function removeSnapshot(remindId: Id): void {
  const state = getState()
  if (!state) return
  const { [remindId]: _removed, ...snapshot } = state.snapshot ?? {}
  saveState({ ...state, snapshot })
}

export function clearSnapshot(): void {
  const state = getState()
  if (state) saveState({ ...state, snapshot: {} })
}
