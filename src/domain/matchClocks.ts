import type { Remind, RemindClock } from '@/contract/remind.ts'
import { dayNumber, minuteOfDay, secondNumber } from './days.ts'
import { clocksOf } from './dueDays.ts'
import { editedTimes } from './editedTimes.ts'
import { timesHad } from './movedTimes.ts'
import { deviceDay, fuzzyMatchClockTime, isTickedThere, shiftBy, shiftTime, stayOn } from './tzAdapter.ts'
import type { TzAdapter } from './tzAdapter.ts'

/**
 * Which clock-in belongs to which take time. The backend names both by stored times, and both an edit of the reminder
 * and setting the time-zone adapter change those. What was clocked in earlier that day names its dose by the old time,
 * which can be the new time of another dose: on a phone in New York 8:00 and 20:00 change places.
 */

interface Move {
  minutes: number
  /** Whether a dose was ticked off before. */
  isBefore: (clock: RemindClock) => boolean
}

// A time that the user corrected has no seconds. It tells when the dose was taken, not when it was clocked in.
const isCorrected = ({ id, createTime }: RemindClock) => Boolean(id) && createTime.endsWith(':00')

/** The moves of a day by this difference, to and fro: when, by the server's clock, and by how many minutes. */
function movesOn(remind: Remind, day: string, difference: number, tz?: TzAdapter | null) {
  return timesHad(remind).flatMap(({ takeTime, createTime }, i, had) => {
    if (!i || deviceDay(tz, createTime, remind.takeUser) !== dayNumber(day)) return []
    const minutes = [-difference, difference].find((each) => shiftBy(had[i - 1]!.takeTime, each) === takeTime)
    return minutes ? [{ at: secondNumber(createTime), minutes }] : []
  })
}

/** How the take times of a reminder were moved on this day, if they were. */
function moveOf(remind: Remind, day: string, tz?: TzAdapter | null): Move | undefined {
  // Who has switched the adapter off and on again has his first times: two moves are none.
  const isOdd = (moves: { at: number }[], { createTime }: RemindClock) =>
    moves.filter(({ at }) => secondNumber(createTime) < at).length % 2 === 1
  if (tz?.on) {
    const stay = stayOn(tz, day, remind.takeUser)
    const minutes = (stay?.deltaMin ?? 0) - (stay?.lastDeltaMin ?? 0)
    if (!stay || !minutes || dayNumber(day) !== dayNumber(stay.applyDate)) return undefined
    const moves = movesOn(remind, day, minutes, tz)
    const isBefore = (clock: RemindClock) => moves.length < 2 || isOdd(moves, clock)
    return { minutes, isBefore: (clock) => !isTickedThere(stay, clock.createTime) && isBefore(clock) }
  }
  // The adapter forgets when it was switched on and off, but the reminder got other times then.
  const moves = tz?.lastDeltaMin ? movesOn(remind, day, tz.lastDeltaMin, tz) : []
  const { minutes } = moves.at(-1) ?? {}
  if (!minutes) return undefined
  const distance = (time: string, taken: string) =>
    Math.abs(minuteOfDay(time) - (secondNumber(taken) / 60 - dayNumber(day) * 1440))
  return {
    minutes,
    isBefore: (clock) => {
      const { clockTime, createTime } = clock
      if (!isCorrected(clock)) return isOdd(moves, clock)
      return distance(shiftTime(clockTime, minutes), createTime) < distance(clockTime, createTime)
    },
  }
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
  const move = clocks.length ? moveOf(remind, day, tz) : undefined
  const edited = clocks.length && !move ? editedTimes(remind, day, tz) : undefined

  /** The take times that a clock-in can mean, the likeliest first. */
  function timesOf(clock: RemindClock): string[] {
    const { clockTime } = clock
    const present = edited?.timesOf(clock).filter((time) => times.includes(time))
    if (present?.length) return present
    const moved = move ? shiftTime(clockTime, move.minutes) : ''
    const found = [clockTime, moved].filter((time) => times.includes(time))
    if (!found.length && tz)
      return times.filter((time) => fuzzyMatchClockTime(tz, time, clockTime, takeUser)).slice(0, 1)
    if (!move || found.length < 2) return found
    return move.isBefore(clock) ? [moved, clockTime] : found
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
    const old = move ? shiftTime(time, -move.minutes) : time
    return {
      clockTime: clock?.clockTime ?? (isUsed(time) && !isUsed(old) ? old : time),
      clock,
      dueTime: move ? time : (clock?.clockTime ?? time),
      dose: clock && edited?.doseOf(clock),
    }
  })
}
