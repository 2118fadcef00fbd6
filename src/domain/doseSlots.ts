import type { Remind, RemindClock } from '@/contract/remind.ts'
import { minuteOfDay, secondNumber } from './days.ts'
import { matchClocks } from './matchClocks.ts'
import { doseAt } from './doseAt.ts'
import { editedTimes } from './editedTimes.ts'
import { getTakeTime, type DayTakeTimes } from './takeTimes.ts'
import { display, formatServerTime, presentName, type TzAdapter } from './tzAdapter.ts'

/** One take time of a reminder on one day. */
export interface TakeTimeSlot {
  /** place among the slots of the day, from 0 */
  index: number
  /** as stored on the reminder (server time): identifies the slot */
  storedTime: string
  /** what names the dose in a clock-in: `storedTime`, unless the take times were moved on that day */
  clockTime: string
  /** as shown, in device time */
  newTime: string
  /** as it showed when it was taken, if that was changed since */
  dueTime: string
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
  /** it shows because something was taken: nothing is planned there any more */
  isUnplanned?: boolean
}

export interface SlotOptions {
  /** the adapter's record; without it stored times are shown and matched exactly */
  tz?: TzAdapter | null
  /** stored time of the slot that was just clocked in */
  clocked?: string
}

/** As where the backend ticks off by itself: on an evening in Europe that time seems to lie before the journey. */
const isTakenAsNamed = ({ clockDate, clockTime, createTime }: RemindClock): boolean =>
  secondNumber(createTime) === secondNumber(`${clockDate} ${clockTime}`)

/** The slots of a reminder on a day, in the order in which they show. `take` are its take times there, as `getTakeTime` gives them. */
export function timeOfAdministrations(
  remind: Remind,
  day: string,
  given?: DayTakeTimes,
  { tz, clocked }: SlotOptions = {},
): TakeTimeSlot[] {
  const take = given ?? getTakeTime(remind, day, { tz })
  const { takeUser } = remind
  const shownAs = (time: string) => display(tz, time, day, takeUser)
  const doses = matchClocks(remind, day, take.times, tz).map((named, at) => {
    const storedTime = take.times[at]!
    return { ...named, storedTime, newTime: shownAs(storedTime) }
  })
  const edited = take.unplanned.length ? editedTimes(remind, day, tz) : undefined
  const others = take.unplanned.map((clock) => {
    const { clockTime } = clock
    const dueTime = presentName(tz, clock, day, takeUser)
    const newTime = shownAs(dueTime)
    return { clockTime, clock, dueTime, dose: edited?.doseOf(clock), storedTime: clockTime, newTime, isUnplanned: true }
  })
  const planned = doses.map((dose) => ({ ...dose, isUnplanned: take.isUnplanned }))
  const shown = [...planned, ...others].sort((a, b) => minuteOfDay(a.newTime) - minuteOfDay(b.newTime) || 0)
  return shown.map(({ storedTime, newTime, dueTime, clockTime, clock, dose, isUnplanned }, index) => {
    const planDose = doseAt(take.dose, take.untrimmed.indexOf(storedTime))
    const slot: TakeTimeSlot = {
      index,
      storedTime,
      clockTime,
      newTime,
      dueTime: shownAs(dueTime),
      time: newTime,
      isSelect: false,
      isClockAnimate: storedTime === clocked,
      planDose,
      ...(isUnplanned && { isUnplanned }),
    }
    if (!clock) return slot
    return {
      ...slot,
      clock,
      isSelect: true,
      time: isTakenAsNamed(clock) ? slot.dueTime : formatServerTime(tz, clock.createTime, day, takeUser) || newTime,
      dose: String(clock.dose ?? '') || dose || planDose,
    }
  })
}
