import type { Id } from '@/contract/core.ts'
import type { RemindClock } from '@/contract/remind.ts'
import { dayNumber, secondNumber } from './days.ts'

/** A zone to which the take times were moved. After a journey that is the server's own one. */
export interface Stay {
  /** server time minus device time, in minutes, when the times were moved */
  deltaMin?: number
  /** the difference that applied before */
  lastDeltaMin?: number
  /** when they were moved, in milliseconds: by the server's clock, as soon as something was */
  applyTime?: number
  /** YYYY-MM-DD: earlier days keep their times */
  applyDate?: string
  /**
   * Doses whose corrected time, by which they stand here, lies on the other side of the move than their tick: whether that
   * came afterwards.
   */
  corrected?: Record<string, boolean>
  /** the difference to the phone's own zone, where the times have another one: who switches the adapter off may still be abroad */
  zone?: number
  /** ids of the take users whose times were moved; none means everybody */
  users?: string[]
}

/**
 * The backend keeps take times in server time, UTC+8. A traveller can have the times of chosen take users moved by
 * the difference to his phone's clock, so that the phone reminds at the same local time as at home. These rules turn
 * stored times into shown ones and back; they move the clock only, never the date.
 */
export interface TzAdapter extends Stay {
  on: boolean
  /**
   * Where the times had been moved to before, the latest first. They stay, also while it is off: by them a dose of an earlier
   * journey belongs to its take time. Of a journey that ended under an earlier version only `lastDeltaMin` is known.
   */
  pastStays?: Stay[]
  /** every difference that has applied since it was switched on, on another phone too: a reminder may have been left behind by one */
  pastDeltas?: number[]
  /** the device's zone at that moment */
  tzName?: string
  /** a reminder's take times as the user set them, by its id */
  snapshot?: Record<string, string>
  /** the same as an edit wants them that this phone has sent: its answer may be lost */
  asked?: Record<string, string>
  /**
   * Stored times as this phone has last seen them, of reminders that somebody else has changed since they were moved. Those that
   * ring on another person's phone are here as soon as they were moved: with their own times again, they were set so at home.
   */
  standing?: Record<string, string>
  /** some reminders don't have the times yet that they are to have: the next start goes on with them */
  isMoving?: boolean
  /** it was switched off: they are to have their own times again */
  isRestoring?: boolean
  /** what follows then, since the first of them has these */
  home?: Stay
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

export function userInScope(adapter: Pick<Stay, 'users'> | null | undefined, user: User): boolean {
  if (!adapter?.users?.length) return true
  return user != null && adapter.users.some((id) => String(id) === String(user))
}

/** Minutes by which this take user's stored times are ahead of the shown ones. */
export const delta = (adapter: Adapter, user: User): number =>
  adapter?.on && userInScope(adapter, user) ? (adapter.deltaMin ?? 0) : 0

/** Where the times of this take user were moved to, the latest first. */
function staysOf(adapter: Adapter, user: User): Stay[] {
  const { on, users: present, pastStays = [] } = adapter ?? {}
  const stays = on ? [adapter!, ...pastStays] : pastStays
  return stays.filter(({ users = present }) => userInScope({ users }, user))
}

/** Whose times a day has: those of the last zone that the traveller had reached by then. */
export const stayOn = (adapter: Adapter, day: string, user: User): Stay | undefined =>
  staysOf(adapter, user).find(({ applyDate }) => !(dayNumber(day) < dayNumber(applyDate)))

/** The instant of a server date-time, given in seconds, in milliseconds. */
export const instantOf = (seconds: number): number => (seconds - SERVER_OFFSET_MIN * 60) * 1000

/** Minutes by which the server's clock is ahead of the device's at a server date-time, given in seconds. */
const zoneDelta = (seconds: number): number => SERVER_OFFSET_MIN + new Date(instantOf(seconds)).getTimezoneOffset()

/** A moment whose parts by the device's clock are those of the server's. */
export const onServerClock = (now: Date): Date =>
  new Date(now.getTime() + (SERVER_OFFSET_MIN + now.getTimezoneOffset()) * 60_000)

/**
 * The day number of a server date-time on the device's calendar: on an evening in Europe the server is a day ahead. With
 * moved times, what happened before that is as written.
 */
export function deviceDay(adapter: Adapter, dateTime: string | undefined, user: User): number {
  const written = dayNumber(dateTime)
  const seconds = secondNumber(dateTime)
  const stays = staysOf(adapter, user)
  const stay = stays.find((each) => isTickedThere(each, dateTime ?? '')) ?? stays.at(-1)
  const dayIn = (minutes: number) => Math.floor((seconds / 60 - minutes) / 1440)
  if (stay?.zone !== undefined && dayIn(stay.zone) === dayNumber(stay.applyDate)) return dayIn(stay.zone)
  // The present zone is the phone's own, since it came there, but not that of those whose times stay: they are at home.
  const isPresent = stay === stays[0] && userInScope(adapter, user)
  const minutes = isPresent ? stay?.deltaMin || zoneDelta(seconds) : stay?.deltaMin
  if (!minutes) return written
  const day = dayIn(minutes)
  return day < dayNumber((isPresent && adapter?.on ? adapter : stay)?.applyDate) ? written : day
}

/** The time to show for a stored take time on a day. */
export const display = (adapter: Adapter, time: string, day: string, user: User): string =>
  shiftTime(time, -(stayOn(adapter, day, user)?.deltaMin ?? 0))

/**
 * By how much these stored take times are ahead of the user's own. Undefined: by no difference that this journey has had.
 * Another phone may have aligned them with the present zone: `here` is its difference.
 */
export const movedBy = (
  { deltaMin = 0, lastDeltaMin = 0, pastDeltas = [] }: TzAdapter,
  own: string,
  takeTime: string,
  here = 0,
): number | undefined =>
  [0, here, deltaMin, lastDeltaMin, ...pastDeltas].find((minutes) => shiftBy(own, minutes) === takeTime)

/**
 * The take times of a reminder as its user has set them, while it has these or has them moved. Undefined: nobody has kept
 * them, or they were changed since.
 */
export function keptTimes(
  adapter: Adapter,
  { id, takeTime, takeUser }: { id?: Id; takeTime: string; takeUser?: User },
  here = 0,
): string | undefined {
  const kept = id === undefined ? undefined : adapter?.snapshot?.[id]
  if (!adapter?.on || kept === undefined || !userInScope(adapter, takeUser)) return undefined
  return movedBy(adapter, kept, takeTime, here) === undefined ? undefined : kept
}

/** The time to store for a shown one. */
export const stored = (adapter: Adapter, time: string, user: User): string => shiftTime(time, delta(adapter, user))

export const displayTakeTimeString = (adapter: Adapter, times: string, user: User): string =>
  shiftBy(times, -delta(adapter, user))

export const storedTakeTimeString = (adapter: Adapter, times: string, user: User): string =>
  shiftBy(times, delta(adapter, user))

/** Whether a dose that was taken at a server date-time was ticked off after the times had moved. */
export const isTickedThere = ({ applyTime, corrected }: Stay, dateTime: string): boolean =>
  corrected?.[dateTime] ?? !(instantOf(secondNumber(dateTime)) < applyTime!)

/** By how many minutes the take times of a day were moved. */
export interface Moves {
  /** on that day, since each zone before its last one */
  shifts: number[]
  /** since a dose was ticked off */
  since: (clock: RemindClock) => number
}

/** Undefined: nobody has kept where the traveller was. */
export function movesOn(adapter: Adapter, day: string, user: User): Moves | undefined {
  const stays = staysOf(adapter, user)
  const date = dayNumber(day)
  const at = stays.findIndex(({ applyDate }) => !(date < dayNumber(applyDate)))
  const last = stays[at]
  if (!last?.applyDate) return undefined
  // Before the first of them he was where its times came from.
  const zones: Stay[] = [...stays.slice(at), { deltaMin: stays.at(-1)!.lastDeltaMin }]
  const shifts = zones.map(({ deltaMin = 0 }) => (last.deltaMin ?? 0) - deltaMin)
  const morning = zones.findIndex(({ applyDate }) => dayNumber(applyDate) !== date)
  return {
    shifts: shifts.slice(1, morning + 1),
    since: ({ createTime }) => shifts[zones.findIndex((stay) => isTickedThere(stay, createTime))]!,
  }
}

/** What the take time of a dose is called now: what was ticked off before the times moved names it by the old one. */
export const presentName = (adapter: Adapter, clock: RemindClock, day: string, user: User): string =>
  shiftTime(clock.clockTime, movesOn(adapter, day, user)?.since(clock) ?? 0)

/** Whose clock tells when a dose was taken: none before the times were moved for the first time. */
export const stayAt = (adapter: Adapter, dateTime: string, day: string, user: User): Stay | undefined =>
  staysOf(adapter, user).find((stay) =>
    stay.applyTime === undefined ? stay === stayOn(adapter, day, user) : isTickedThere(stay, dateTime),
  )

/**
 * "HH:MM" of a server date-time such as that of a clock-in: on the clock of the phone that ticked it off while the adapter
 * applied, else as written. A text that is no date-time comes back unchanged.
 */
export function formatServerTime(adapter: Adapter, dateTime: string, day: string, user: User): string {
  const form = /^\s*\d{4}[-/]\d{1,2}[-/]\d{1,2}[ T]+(\d{1,2}):(\d{1,2})/
  const [, hour, minute] = form.exec(dateTime)?.map(Number) ?? []
  if (hour === undefined) return dateTime || ''
  const stay = stayAt(adapter, dateTime, day, user)
  // The clocks there may have changed since.
  const minutes = stay && (stay === adapter ? zoneDelta(secondNumber(dateTime)) : stay.deltaMin)
  return shiftTime(`${two(hour)}:${two(minute!)}`, -(minutes ?? 0))
}

/** The adapter after the time of a dose was corrected: it goes on to show on the clock on which it was ticked off. */
export function withCorrected(adapter: TzAdapter, before: string, createTime: string): TzAdapter {
  function note<Each extends Stay>(stay: Each): Each {
    const isThere = isTickedThere(stay, before)
    if (isTickedThere(stay, createTime) === isThere) return stay
    return { ...stay, corrected: { ...stay.corrected, [createTime]: isThere } }
  }
  return { ...note(adapter), pastStays: adapter.pastStays?.map(note) }
}

/** Whether a dose clocked in while another difference applied belongs to this stored take time. */
export function fuzzyMatchClockTime(
  adapter: Partial<TzAdapter> | null | undefined,
  takeTime: string,
  clockTime: string,
  user: User,
): boolean {
  if (!takeTime || !clockTime || !adapter || !userInScope(adapter, user)) return false
  const { on, deltaMin = 0, lastDeltaMin = 0 } = adapter
  const shifts = on ? [-deltaMin, -lastDeltaMin] : [lastDeltaMin]
  return shifts.some((minutes) => minutes !== 0 && shiftTime(takeTime, minutes) === clockTime)
}

/** The adapter after its user has travelled on: the days until then, and what was ticked off on them, stay as they are. */
export function movedOn(adapter: TzAdapter, here: Stay): TzAdapter {
  const {
    deltaMin = 0,
    lastDeltaMin,
    applyTime,
    applyDate,
    corrected,
    users,
    pastStays = [],
    pastDeltas = [],
  } = adapter
  const left = { deltaMin, lastDeltaMin, applyTime, applyDate, corrected }
  return {
    ...adapter,
    corrected: undefined,
    ...here,
    lastDeltaMin: deltaMin,
    pastStays: [left, ...pastStays].map((stay) => ({ users, ...stay })),
    pastDeltas: [...pastDeltas, deltaMin],
  }
}

/** After the journey. `home`: since when the reminders have their own times again. */
export function switchedOff(adapter: TzAdapter, home: Stay): TzAdapter {
  const { deltaMin = 0, lastDeltaMin = 0, users } = adapter
  const { pastStays = [] } = movedOn(adapter, home)
  return {
    on: false,
    deltaMin: 0,
    lastDeltaMin: deltaMin || lastDeltaMin,
    tzName: '',
    pastStays: [{ ...home, deltaMin: 0, users }, ...pastStays],
  }
}

/** On a journey, perhaps not the first one. */
export function switchedOn({ lastDeltaMin, pastStays }: Partial<TzAdapter> = {}, here: Stay): TzAdapter {
  const earlier = pastStays ?? (lastDeltaMin ? [{ deltaMin: 0, lastDeltaMin }] : [])
  return { ...here, on: true, pastStays: earlier }
}
