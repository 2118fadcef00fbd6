import type { Remind, RemindClock } from '@/contract/remind.ts'
import { dayNumber, minuteOfDay, secondNumber } from './days.ts'
import { clocksOf } from './dueDays.ts'
import { editedTimes } from './editedTimes.ts'
import { display, fuzzyMatchClockTime, SERVER_OFFSET_MIN, shiftBy, shiftTime, userInScope } from './tzAdapter.ts'
import type { TzAdapter } from './tzAdapter.ts'

/**
 * Which clock-in belongs to which take time. The backend names both by stored times, and both an edit of the reminder
 * and setting the time-zone adapter change those. What was clocked in earlier that day names its dose by the old time,
 * which can be the new time of another dose: on a phone in New York 8:00 and 20:00 change places.
 */

interface Move {
  minutes: number
  /** server time, in seconds */
  at: number
}

/** How the take times of a reminder were moved on this day, if they were. */
function moveOf({ takeUser, remindTakeTimeList }: Remind, day: string, tz?: TzAdapter | null): Move | undefined {
  const minutes = (tz?.deltaMin ?? 0) - (tz?.lastDeltaMin ?? 0)
  if (!tz || !minutes || !userInScope(tz, takeUser)) return undefined
  if (tz.on) {
    const isToday = dayNumber(day) === dayNumber(tz.applyDate)
    return isToday ? { minutes, at: (tz.applyTime ?? 0) / 1000 + SERVER_OFFSET_MIN * 60 } : undefined
  }
  // The adapter forgets when it was switched off, but the reminder got its own times back then.
  const entries = [...(remindTakeTimeList ?? [])].sort(
    (a, b) => secondNumber(a.createTime) - secondNumber(b.createTime),
  )
  const back = entries.find(
    ({ takeTime, createTime }, i) =>
      i > 0 && dayNumber(createTime) === dayNumber(day) && shiftBy(entries[i - 1]!.takeTime, minutes) === takeTime,
  )
  return back && { minutes, at: secondNumber(back.createTime) }
}

export interface NamedDose {
  /** what names the dose in a clock-in */
  clockTime: string
  clock?: RemindClock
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

  /** Minutes between a take time and the moment at which the dose was taken. */
  function distance({ createTime }: RemindClock, time: string): number {
    const ahead = tz?.on ? (tz.deltaMin ?? 0) : 0
    const due = dayNumber(day) * 1440 + minuteOfDay(display(tz, time, day, takeUser)) + ahead
    return Math.abs(secondNumber(createTime) / 60 - due)
  }

  /** The take times that a clock-in can mean, the likeliest first. */
  function timesOf(clock: RemindClock): string[] {
    const { id, clockTime, createTime } = clock
    const present = edited?.timesOf(clock).filter((time) => times.includes(time))
    if (present?.length) return present
    const moved = move ? shiftTime(clockTime, move.minutes) : ''
    const found = [clockTime, moved].filter((time) => times.includes(time))
    if (!found.length && tz)
      return times.filter((time) => fuzzyMatchClockTime(tz, time, clockTime, takeUser)).slice(0, 1)
    if (!move || found.length < 2) return found
    // A time that the user corrected has no seconds. It tells when the dose was taken, not when it was clocked in.
    const isCorrected = id && createTime.endsWith(':00')
    const isOld = isCorrected ? distance(clock, moved) < distance(clock, clockTime) : secondNumber(createTime) < move.at
    return isOld ? [moved, clockTime] : found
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
    const old = move ? shiftTime(time, -move.minutes) : (edited?.earlierName(time) ?? time)
    return {
      clockTime: clock?.clockTime ?? (isUsed(time) && !isUsed(old) ? old : time),
      clock,
      dose: clock && edited?.doseOf(clock),
    }
  })
}
