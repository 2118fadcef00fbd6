import { dayNumber, dayOfDate, minuteOfDate, minuteOfDay } from './days.ts'

/** 0 upcoming, 1 taken, 2 late or missed, 3 due now */
export type SlotStatus = 0 | 1 | 2 | 3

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
  if (ahead > 0) return 0
  if (taken) return 1
  if (ahead < 0) return 2
  const late = minuteOfDate(now) - minuteOfDay(time)
  if (late > minutes) return 2
  return late < -minutes ? 0 : 3
}

/** Late, as opposed to missed: only a dose of today can be. */
export const isLate = (time: string, taken: boolean, day: string, now: Date): boolean =>
  dayNumber(day) === dayNumber(dayOfDate(now)) && doseWindowRule(time, taken, day, now) === 2

/** Whether a time of day lies within 30 minutes of the present one, whatever the day. */
export const isTimeInRange = (time: string, now: Date, minutes = 30): boolean =>
  !(Math.abs(minuteOfDate(now) - minuteOfDay(time)) > minutes)
