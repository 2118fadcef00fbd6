import { dayNumber, dayOfDate, minuteOfDate, minuteOfDay } from './days.ts'

/** `late`: or missed, on a past day */
export type SlotStatus = 'upcoming' | 'taken' | 'late' | 'due'

/**
 * The state of a dose. On its day it is due within 30 minutes either side of its time and late after that; on a past
 * day it is missed; on a future day it is always upcoming. A dose without a time is due all day.
 */
export function doseWindowRule(
  time: string | null | undefined,
  taken: boolean,
  day: string,
  now: Date,
  minutes = 30,
): SlotStatus {
  const ahead = dayNumber(day) - dayNumber(dayOfDate(now))
  if (ahead > 0) return 'upcoming'
  if (taken) return 'taken'
  if (ahead < 0) return 'late'
  const late = minuteOfDate(now) - minuteOfDay(time)
  if (late > minutes) return 'late'
  return late < -minutes ? 'upcoming' : 'due'
}

/** Late, as opposed to missed: only a dose of today can be. */
export const isLate = (time: string, taken: boolean, day: string, now: Date): boolean =>
  dayNumber(day) === dayNumber(dayOfDate(now)) && doseWindowRule(time, taken, day, now) === 'late'

/** Minutes. Who takes a dose so long before its time means another one, or has not looked. */
const longestLead = 180

/** Whether a dose is still far ahead. `now`: on the clock of whoever takes it. */
export const isFarAhead = (time: string, day: string, now: Date): boolean =>
  (dayNumber(day) - dayNumber(dayOfDate(now))) * 1440 + minuteOfDay(time) - minuteOfDate(now) > longestLead

/** Late in the evening, whoever ticks off a dose of midnight may mean the coming one, which is tomorrow's. */
export const mayMeanNext = (time: string, day: string, now: Date): boolean =>
  day === dayOfDate(now) && minuteOfDay(time) + 1440 - minuteOfDate(now) <= longestLead

/** Until three in the morning the day before is not over for everybody. */
export const isNight = (now: Date): boolean => minuteOfDate(now) < 180

/** Whether a time of day lies within 30 minutes of the present one, whatever the day. */
export const isTimeInRange = (time: string, now: Date, minutes = 30): boolean =>
  !(Math.abs(minuteOfDate(now) - minuteOfDay(time)) > minutes)
