import type { Id } from '@/contract/core.ts'
import type { Remind, RemindClock } from '@/contract/remind.ts'
import { dayNumber, minuteOfDay, secondNumber } from './days.ts'
import { clocksOf } from './dueDays.ts'
import { editedTimes } from './editedTimes.ts'
import { timesHad } from './timesHistory.ts'
import { deviceDay, fuzzyMatchClockTime, movesOn, shiftBy, shiftTime, stayOn } from './tzAdapter.ts'
import type { Moves, TzAdapter } from './tzAdapter.ts'

/**
 * Which clock-in belongs to which take time. The backend names both by stored times, and both an edit of the reminder
 * and setting the time-zone adapter change those. What was clocked in earlier that day names its dose by the old time,
 * which can be the new time of another dose: on a phone in New York 8:00 and 20:00 change places.
 */

// A time that the user corrected has no seconds. It tells when the dose was taken, not when it was clocked in.
const isCorrected = ({ id, createTime }: RemindClock) => Boolean(id) && createTime.endsWith(':00')

/** The same for a journey of which only the difference is known. But the reminder got other times when it began and ended. */
function oldMoves(remind: Remind, day: string, difference: number, tz: TzAdapter): Moves | undefined {
  const moves = timesHad(remind).flatMap(({ takeTime, createTime }, i, had) => {
    if (!i || deviceDay(tz, createTime, remind.takeUser) !== dayNumber(day)) return []
    const minutes = [-difference, difference].find((each) => shiftBy(had[i - 1]!.takeTime, each) === takeTime)
    return minutes ? [{ at: secondNumber(createTime), minutes }] : []
  })
  const { minutes } = moves.at(-1) ?? {}
  if (!minutes) return undefined
  // Who has switched the adapter off and on again has his first times: two moves are none.
  const isOdd = ({ createTime }: RemindClock) =>
    moves.filter(({ at }) => secondNumber(createTime) < at).length % 2 === 1
  const distance = (time: string, taken: string) =>
    Math.abs(minuteOfDay(time) - (secondNumber(taken) / 60 - dayNumber(day) * 1440))
  const isBefore = (clock: RemindClock) => {
    const { clockTime, createTime } = clock
    if (!isCorrected(clock)) return isOdd(clock)
    return distance(shiftTime(clockTime, minutes), createTime) < distance(clockTime, createTime)
  }
  return { shifts: [minutes], since: (clock) => (isBefore(clock) ? minutes : 0) }
}

/** What is known of the day of a journey, where nobody has kept when that was. */
function undated(tz: TzAdapter, day: string, takeUser: Id): Partial<TzAdapter> | undefined {
  const stay = stayOn(tz, day, takeUser) ?? (tz.pastStays ? undefined : tz)
  return stay?.applyDate ? undefined : stay
}

/** How the take times of a reminder were moved on this day, if they were. */
function movesOf(remind: Remind, day: string, clocks: RemindClock[], tz?: TzAdapter | null): Moves | undefined {
  if (!tz || !clocks.length) return undefined
  const moves = movesOn(tz, day, remind.takeUser)
  if (moves) {
    const shifts = [...moves.shifts, ...clocks.map(moves.since)].filter(Boolean)
    return shifts.length ? { ...moves, shifts } : undefined
  }
  const { lastDeltaMin } = undated(tz, day, remind.takeUser) ?? {}
  return lastDeltaMin ? oldMoves(remind, day, lastDeltaMin, tz) : undefined
}

export interface NamedDose {
  /** what names the dose in a clock-in */
  clockTime: string
  clock?: RemindClock
  /** the take time for which it was taken: an edit has changed it since, a journey has only moved it */
  dueTime: string
  /** how much was due when it was taken, if that was changed since */
  dose?: string
}

/**
 * The clock-in of each take time, and its name. A clock-in that fits no take time is left out, and the last of several
 * for one time holds.
 */
export function matchClocks(remind: Remind, day: string, times: string[], tz?: TzAdapter | null): NamedDose[] {
  const clocks = clocksOf(remind, day)
  const { takeUser } = remind
  const moves = movesOf(remind, day, clocks, tz)
  const edited = clocks.length && !moves ? editedTimes(remind, day, tz) : undefined

  /** The take times that a clock-in can mean, the likeliest first. */
  function timesOf(clock: RemindClock): string[] {
    const { clockTime } = clock
    const present = edited?.timesOf(clock).filter((time) => times.includes(time))
    if (present?.length) return present
    const names = [moves?.since(clock) ?? 0, 0, ...(moves?.shifts ?? [])].map((minutes) =>
      shiftTime(clockTime, minutes),
    )
    const found = [...new Set(names)].filter((time) => times.includes(time))
    const old = tz && !found.length && undated(tz, day, takeUser)
    return old ? times.filter((time) => fuzzyMatchClockTime(old, time, clockTime, takeUser)).slice(0, 1) : found
  }

  const matched = new Map<string, RemindClock>()
  const meant = clocks.map((clock) => ({ clock, found: timesOf(clock) }))
  // What has a choice takes what the others leave, and each present name stands for its own time first.
  const isOther = ({ clock, found }: (typeof meant)[number]) => Number(clock.clockTime !== found[0])
  if (edited) meant.sort((a, b) => a.found.length - b.found.length || isOther(a) - isOther(b))
  for (const { clock, found } of meant) {
    const isFree = (time: string) => (matched.get(time) ?? clock).clockTime === clock.clockTime
    // One that is left over when the plan got fewer times takes no other's place.
    const time = found.find(isFree) ?? (edited ? undefined : found[0])
    if (time) matched.set(time, clock)
  }

  // The backend keeps one clock-in of each name: a dose whose new time is used up goes by its old one.
  const isUsed = (name: string) => clocks.some(({ clockTime }) => clockTime === name)
  return times.map((time) => {
    const clock = matched.get(time)
    const names = [time, ...(moves?.shifts ?? []).map((minutes) => shiftTime(time, -minutes))]
    return {
      clockTime: clock?.clockTime ?? names.find((name) => !isUsed(name)) ?? time,
      clock,
      dueTime: moves ? time : (clock?.clockTime ?? time),
      dose: clock && edited?.doseOf(clock),
    }
  })
}
