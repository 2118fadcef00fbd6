import type { Remind, RemindClock } from '@/contract/remind.ts'
import { clockPart, dayNumber, minuteOfDay } from './days.ts'
import { lastDay, planRule } from './dueDays.ts'
import { matchClocks } from './matchClocks.ts'
import { takeTimesOf } from './takeTimes.ts'
import {
  deviceDay,
  display,
  formatServerTime,
  fuzzyMatchClockTime,
  presentName,
  stayAt,
  type TzAdapter,
} from './tzAdapter.ts'

/**
 * How well the doses of past days were taken. A day is judged by the take times that were valid then, and an ended
 * reminder up to the day on which it was ended. Pauses excuse nothing.
 *
 *     const rules = reminds.map((remind) => adherenceOf(remind, tz))    // once: it sorts the clock-ins by day
 *     dayMark(rules.map((on) => on(day)), day === today)
 */
export interface Adherence {
  /** doses that were due */
  planned: number
  /** doses taken, at most as many */
  taken: number
  /** doses taken within 30 minutes of their time */
  punctual: number
}

/** perfect: all in time; ontime: all, some late; late: some are missing; miss: none taken; none: nothing to judge */
export type AdherenceMark = 'perfect' | 'ontime' | 'late' | 'miss' | 'none'

/**
 * How many take times have a clock-in of their own within 30 minutes; both are minutes of the day, in their order. From
 * the earliest on, each take time gets the nearest one that is left.
 */
export function countPunctualPairs(clocks: readonly number[], times: readonly number[], minutes = 30): number {
  const free = [...clocks]
  let count = 0
  for (const time of times) {
    let nearest = -1
    let least = minutes + 1
    for (let i = 0; i < free.length; i++) {
      const distance = Math.abs(free[i]! - time)
      if (distance < least) [nearest, least] = [i, distance]
    }
    if (nearest < 0) continue
    free[nearest] = Number.NaN
    count++
  }
  return count
}

// Most are in order, and there are tens of thousands of days to look at.
const ascending = (minutes: number[]) =>
  minutes.some((minute, at) => minute < minutes[at - 1]!) ? minutes.sort((a, b) => a - b) : minutes

/** When the doses of a day were due: what was taken before its time was edited goes by the old one. */
export const dueMinutes = (remind: Remind, day: string, times: readonly string[], tz?: TzAdapter | null): number[] =>
  matchClocks(remind, day, [...times], tz).map(({ dueTime }) => minuteOfDay(display(tz, dueTime, day, remind.takeUser)))

/** The time of day `minute`, counted from the start of another day where that is nearer to `target`. */
const nearest = (minute: number, target: number) => target + ((((minute - target + 720) % 1440) + 1440) % 1440) - 720

/** At home again: the dose goes by the time that it had on the journey. `names` are the take times of its day. */
function isFromJourney(
  { clockTime }: RemindClock,
  { takeTime, takeUser }: Remind,
  names: readonly string[],
  tz?: TzAdapter | null,
): boolean {
  if (!tz?.lastDeltaMin || tz.on || tz.pastStays) return false
  const own = takeTime.split(';')
  // Twelve hours away 8:00 and 20:00 change places: there the place in the list tells.
  const place = own.length === names.length ? names.indexOf(clockTime) : -1
  const meant = place < 0 ? own : [own[place]!]
  return !meant.includes(clockTime) && meant.some((time) => fuzzyMatchClockTime(tz, time, clockTime, takeUser))
}

/**
 * The minute at which a dose was taken, counted from the start of its day: one of 23:45 may be taken in time after
 * midnight, and one that was made up on the next day was not, whatever the hour. On a journey the server's day is another
 * one, and the time of day decides.
 */
export function minuteTaken(
  clock: RemindClock,
  remind: Remind,
  names: readonly string[],
  tz?: TzAdapter | null,
): number {
  const { clockDate, clockTime, createTime } = clock
  const { takeUser } = remind
  const stay = tz && stayAt(tz, createTime, clockDate, takeUser)
  if (!stay?.deltaMin && createTime.startsWith(clockDate))
    return minuteOfDay(createTime.slice(clockDate.length, clockDate.length + 6))
  const minute = minuteOfDay(clockPart(createTime))
  const written = (dayNumber(createTime) - dayNumber(clockDate)) * 1440 + minute
  if (!stay?.deltaMin)
    return isFromJourney(clock, remind, names, tz) ? nearest(minute, minuteOfDay(clockTime)) : written
  const there = written - stay.deltaMin
  return nearest(minuteOfDay(formatServerTime(tz, createTime, clockDate, takeUser)), there)
}

/** The doses that were taken, by the day that they were for. One that was clocked in twice counts once. */
function takenByDay({ clockList = [] }: Remind): Map<number, RemindClock[]> {
  const days = new Map<number, RemindClock[]>()
  for (const clock of clockList) {
    const date = dayNumber(clock.clockDate)
    const taken = days.get(date)
    if (!taken) days.set(date, [clock])
    else if (!taken.some(({ clockTime }) => clockTime === clock.clockTime)) taken.push(clock)
  }
  return days
}

/** Tells of each day what was due and taken; undefined on a day on which nothing was due. */
export function adherenceOf(remind: Remind, tz?: TzAdapter | null): (day: string) => Adherence | undefined {
  const { takeUser } = remind
  const planOn = planRule(remind, tz, lastDay(remind, 'first'))
  const taken = takenByDay(remind)

  const timesOn = takeTimesOf(remind, { tz })
  const changes = (remind.remindTakeTimeList ?? []).map(({ createTime }) => deviceDay(tz, createTime, takeUser))
  for (const stay of [tz, ...(tz?.pastStays ?? [])]) changes.push(dayNumber(stay?.applyDate))
  return (day) => {
    const date = dayNumber(day)
    const clocks = taken.get(date) ?? []
    const plan = planOn(date)
    if (plan !== 'due' && !clocks.length) return undefined
    const { untrimmed: names, times: present } = timesOn(day)
    const isRenamed = changes.includes(date) || clocks.some(({ clockTime }) => !names.includes(clockTime))
    // What was taken before its time was edited was in time, or late, for the old one.
    const held = ascending(
      isRenamed
        ? dueMinutes(remind, day, present, tz)
        : present.map((time) => minuteOfDay(display(tz, time, day, takeUser))),
    )
    const planned = plan ? held : []
    // On the day of a change nobody waits for more than what was taken before it.
    const times = planned.length
      ? planned
      : ascending(clocks.map((clock) => minuteOfDay(display(tz, presentName(tz, clock, day, takeUser), day, takeUser))))
    if (!times.length) return undefined
    const minutes = clocks
      .map((clock) => minuteTaken(clock, remind, names, tz))
      .filter((minute) => !Number.isNaN(minute))
    return {
      planned: times.length,
      taken: Math.min(clocks.length, times.length),
      punctual: countPunctualPairs(ascending(minutes), times),
    }
  }
}

/** The mark of a day, up to today, from what its reminders asked for. Today nobody has missed anything yet. */
export function dayMark(due: readonly (Adherence | undefined)[], isToday: boolean): AdherenceMark {
  const sum = { planned: 0, taken: 0, punctual: 0 }
  for (const each of due) {
    sum.planned += each?.planned ?? 0
    sum.taken += each?.taken ?? 0
    sum.punctual += each?.punctual ?? 0
  }
  if (!sum.planned) return 'none'
  if (!sum.taken) return isToday ? 'none' : 'miss'
  if (sum.taken < sum.planned) return 'late'
  return sum.punctual < sum.planned ? 'ontime' : 'perfect'
}
