import type { Id } from '@/contract/core.ts'
import { dayNumber, secondNumber } from './days.ts'

/**
 * The backend keeps take times in server time, UTC+8. A traveller can have the times of chosen take users moved by
 * the difference to his phone's clock, so that the phone reminds at the same local time as at home. These rules turn
 * stored times into shown ones and back; they move the clock only, never the date.
 */
export interface TzAdapter {
  on: boolean
  /** server time minus device time, in minutes, when the times were moved */
  deltaMin?: number
  /** the difference that applied before the latest change */
  lastDeltaMin?: number
  /** every difference that has applied since it was switched on: a reminder may have been left behind by one */
  pastDeltas?: number[]
  /** the device's zone at that moment */
  tzName?: string
  /** when they were moved, in milliseconds: by the server's clock, as soon as something was */
  applyTime?: number
  /** YYYY-MM-DD: earlier days keep their stored times */
  applyDate?: string
  /** ids of the take users it applies to; none means everybody */
  users?: string[]
  /** a reminder's take times as the user set them, by its id */
  snapshot?: Record<string, string>
  /** some reminders don't have the times yet that they are to have: the next start goes on with them */
  isMoving?: boolean
  /** it was switched off: they are to have their own times again */
  isRestoring?: boolean
}

type Adapter = TzAdapter | null | undefined
type User = Id | null | undefined

export const SERVER_OFFSET_MIN = 480

const two = (n: number) => String(n).padStart(2, '0')

/** Moves a time "HH:MM" or "HH:MM:SS" around the clock. */
export function shiftTime(time: string, minutes: number): string {
  if (!time || !minutes) return time
  const [hour, minute, ...seconds] = time.split(':')
  const total = (Number(hour) || 0) * 60 + (Number(minute) || 0) + minutes
  const clock = ((total % 1440) + 1440) % 1440
  return [two(Math.floor(clock / 60)), two(clock % 60), ...seconds].join(':')
}

/** Moves each time of a list joined by ";". */
export const shiftBy = (times: string, minutes: number): string =>
  times && minutes
    ? times
        .split(';')
        .map((time) => shiftTime(time, minutes))
        .join(';')
    : times

export function userInScope(adapter: Adapter, user: User): boolean {
  if (!adapter?.users?.length) return true
  return user != null && adapter.users.some((id) => String(id) === String(user))
}

/** Minutes by which this take user's stored times are ahead of the shown ones. */
const delta = (adapter: Adapter, user: User): number =>
  adapter?.on && userInScope(adapter, user) ? (adapter.deltaMin ?? 0) : 0

const isBefore = (adapter: Adapter, day: string) => dayNumber(day) < dayNumber(adapter?.applyDate)

/** Minutes by which the server's clock is ahead of the device's at a server date-time, given in seconds. */
const zoneDelta = (seconds: number): number =>
  SERVER_OFFSET_MIN + new Date((seconds - SERVER_OFFSET_MIN * 60) * 1000).getTimezoneOffset()

/**
 * The day number of a server date-time on the device's calendar: on an evening in Europe the server is a day ahead. With
 * moved times, what happened before that is as written.
 */
export function deviceDay(adapter: Adapter, dateTime: string | undefined, user: User): number {
  const written = dayNumber(dateTime)
  const seconds = secondNumber(dateTime)
  const minutes = delta(adapter, user) || zoneDelta(seconds)
  if (!minutes) return written
  const day = Math.floor((seconds / 60 - minutes) / 1440)
  return adapter?.on && day < dayNumber(adapter.applyDate) ? written : day
}

/** The time to show for a stored take time on a day. */
export const display = (adapter: Adapter, time: string, day: string, user: User): string =>
  isBefore(adapter, day) ? time : shiftTime(time, -delta(adapter, user))

/**
 * The take times of a reminder as its user has set them, while it has these or has them moved. Undefined: nobody has kept
 * them, or they were changed since. Another phone may have aligned them with the present zone: `here` is its difference.
 */
export function keptTimes(
  adapter: Adapter,
  { id, takeTime, takeUser }: { id?: Id; takeTime: string; takeUser?: User },
  here = 0,
): string | undefined {
  const kept = id === undefined ? undefined : adapter?.snapshot?.[id]
  if (!adapter?.on || kept === undefined || !userInScope(adapter, takeUser)) return undefined
  const { deltaMin = 0, lastDeltaMin = 0, pastDeltas = [] } = adapter
  return [0, here, deltaMin, lastDeltaMin, ...pastDeltas].some((minutes) => shiftBy(kept, minutes) === takeTime)
    ? kept
    : undefined
}

/** The time to store for a shown one. */
export const stored = (adapter: Adapter, time: string, user: User): string => shiftTime(time, delta(adapter, user))

export const displayTakeTimeString = (adapter: Adapter, times: string, user: User): string =>
  shiftBy(times, -delta(adapter, user))

export const storedTakeTimeString = (adapter: Adapter, times: string, user: User): string =>
  shiftBy(times, delta(adapter, user))

/**
 * "HH:MM" of a server date-time such as that of a clock-in: on the device's clock while the adapter applies,
 * else as written. A text that is no date-time comes back unchanged.
 */
export function formatServerTime(adapter: Adapter, dateTime: string, day: string, user: User): string {
  const form = /^\s*(\d{4})[-/](\d{1,2})[-/](\d{1,2})[ T]+(\d{1,2}):(\d{1,2})/
  const [, year, month, date, hour, minute] = form.exec(dateTime)?.map(Number) ?? []
  if (year === undefined) return dateTime || ''
  if (!adapter?.on || !userInScope(adapter, user) || isBefore(adapter, day)) return `${two(hour!)}:${two(minute!)}`
  const local = new Date(Date.UTC(year, month! - 1, date, hour, minute! - SERVER_OFFSET_MIN))
  return `${two(local.getHours())}:${two(local.getMinutes())}`
}

/** Whether a dose clocked in while another difference applied belongs to this stored take time. */
export function fuzzyMatchClockTime(adapter: Adapter, takeTime: string, clockTime: string, user: User): boolean {
  if (!takeTime || !clockTime || !adapter || !userInScope(adapter, user)) return false
  const { on, deltaMin = 0, lastDeltaMin = 0 } = adapter
  const shifts = on ? [-deltaMin, -lastDeltaMin] : [lastDeltaMin]
  return shifts.some((minutes) => minutes !== 0 && shiftTime(takeTime, minutes) === clockTime)
}

/** What is left of it at home. By the difference a dose that was taken abroad today is known, also when the times had been aligned with home before. */
export const switchedOff = ({ deltaMin, lastDeltaMin }: TzAdapter): TzAdapter => ({
  on: false,
  deltaMin: 0,
  lastDeltaMin: deltaMin || lastDeltaMin || 0,
  tzName: '',
})
