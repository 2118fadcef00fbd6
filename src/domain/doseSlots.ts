import type { Remind, RemindClock } from '@/contract/remind.ts'
import { dayNumber, minuteOfDay } from './days.ts'
import { doseAt, getTakeTime, type DayTakeTimes } from './takeTimes.ts'
import { display, formatServerTime, fuzzyMatchClockTime, type TzAdapter } from './tzAdapter.ts'

/** One take time of a reminder on one day. */
export interface TakeTimeSlot {
  /** place among the slots of the day, from 0 */
  index: number
  /** as stored on the reminder (server time): identifies the slot, and is what a clock-in sends */
  storedTime: string
  /** as shown, in device time */
  newTime: string
  /** text on the slot: `newTime`, or once taken the time at which it was */
  time: string
  /** taken */
  isSelect: boolean
  /** the slot that was just clocked in */
  isClockAnimate: boolean
  /** the planned amount */
  planDose: string
  /** the amount taken; only with a taken slot */
  dose?: string
  /** the clock-in that marked the slot */
  clock?: RemindClock
}

export interface SlotOptions {
  /** the adapter's record; without it stored times are shown and matched exactly */
  tz?: TzAdapter | null
  /** stored time of the slot that was just clocked in */
  clocked?: string
}

/** The clock-ins that belong to a day. */
export function clocksOf(remind: Remind, day: string): RemindClock[] {
  const date = dayNumber(day)
  return (remind.clockList ?? []).filter(({ clockDate }) => clockDate === day || dayNumber(clockDate) === date)
}

/**
 * The clock-in of each take time. One written before the time-zone adapter last changed names a shifted time and is
 * matched by that; one that fits no take time is left out, and the last of several for one time holds.
 */
export function matchClocks(
  times: string[],
  clocks: RemindClock[],
  takeUser: Remind['takeUser'],
  tz?: TzAdapter | null,
): (RemindClock | undefined)[] {
  const matched: (RemindClock | undefined)[] = times.map(() => undefined)
  for (const clock of clocks) {
    let place = times.indexOf(clock.clockTime)
    if (place < 0 && tz) place = times.findIndex((time) => fuzzyMatchClockTime(tz, time, clock.clockTime, takeUser))
    if (place >= 0) matched[place] = clock
  }
  return matched
}

/** The slots of a reminder on a day, in the order in which they show. `take` are its take times there, as `getTakeTime` gives them. */
export function timeOfAdministrations(
  remind: Remind,
  day: string,
  take: DayTakeTimes = getTakeTime(remind, day),
  { tz, clocked }: SlotOptions = {},
): TakeTimeSlot[] {
  const shown = take.times
    .map((storedTime) => ({ storedTime, newTime: display(tz, storedTime, day, remind.takeUser) }))
    .sort((a, b) => minuteOfDay(a.newTime) - minuteOfDay(b.newTime) || 0)
  const clocks = matchClocks(take.times, clocksOf(remind, day), remind.takeUser, tz)
  return shown.map(({ storedTime, newTime }, index) => {
    const planDose = doseAt(take.dose, take.untrimmed.indexOf(storedTime))
    const slot: TakeTimeSlot = {
      index,
      storedTime,
      newTime,
      time: newTime,
      isSelect: false,
      isClockAnimate: storedTime === clocked,
      planDose,
    }
    const clock = clocks[take.times.indexOf(storedTime)]
    if (!clock) return slot
    return {
      ...slot,
      clock,
      isSelect: true,
      time: formatServerTime(tz, clock.createTime, day, remind.takeUser) || newTime,
      dose: String(clock.dose ?? '') || planDose,
    }
  })
}
