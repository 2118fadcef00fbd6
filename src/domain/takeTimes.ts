import { isYes } from '@/contract/core.ts'
import type { Remind, RemindClock, RemindTakeTime } from '@/contract/remind.ts'
import { clockPart, dayNumber, minuteOfDay } from './days.ts'
import { clocksOf, planRule, stopRecord, type DueOptions } from './dueDays.ts'
import { matchClocks } from './matchClocks.ts'
import { historyOf } from './timesHistory.ts'
import { deviceDay, display, type TzAdapter } from './tzAdapter.ts'

/** The take times and doses that are valid on a day. */
export interface DayTakeTimes {
  /** what is left on the day, as stored and in the stored order */
  times: string[]
  /** before the first and last day were trimmed: the places of a dose list are the places here */
  untrimmed: string[]
  /** one amount for all, or one for each of `untrimmed`, joined by ";" */
  dose: string
  /** taken, and not among `times`: the plan was changed since */
  unplanned: RemindClock[]
  /** the plan does not admit the day: its take times show because something was taken there */
  isUnplanned?: boolean
}

export interface TakeTimeOptions extends DueOptions {
  /**
   * What trims the last day of an ended reminder: 'stop' its stop record, and nothing without one; 'auto' the same,
   * but the planned end while it has no records at all.
   */
  end?: 'auto' | 'stop'
  /** the adapter's record: start, end and changes of the take times then count by the device's clock and calendar */
  tz?: TzAdapter | null
}

const text = (value: string | number | null | undefined) => String(value ?? '')

/** The take times and dose that the history holds for a day. `dayOf` tells on which day an entry was made. */
function fromHistory(
  history: RemindTakeTime[],
  date: number,
  dayOf: (createTime: string) => number,
): { takeTime: string; dose: string } {
  // Before the first entry its times hold. A traveller may come back to the day before.
  const valid = history.reduce((last, entry, at) => (dayOf(entry.createTime) <= date ? at : last), 0)
  // One without a dose had the dose that the next change has found.
  const dosed = history.slice(valid).find((entry) => text(entry.dose))
  return { takeTime: history[valid]!.takeTime, dose: text(dosed?.dose) }
}

/** Date and time of day after which nothing is due any more. */
function endOf(remind: Remind, end: TakeTimeOptions['end'] = 'auto'): [string | undefined, string | undefined] {
  const byPlan = !isYes(remind.isCutOff) || (end === 'auto' && !remind.remindFeedbackList?.length)
  if (byPlan) return [remind.remindTimeEnd, remind.remindTimeEndTime]
  const stop = stopRecord(remind)?.takePeriodEnd
  return [stop, clockPart(stop)]
}

/**
 * The take times of a reminder on a day. Always worked out from the stored record. Where it is not due they are those that
 * it would have, but on the day on which the plan was changed nothing is left beside what was taken.
 */
export function getTakeTime(remind: Remind, day: string, options: TakeTimeOptions = {}): DayTakeTimes {
  const { end, tz } = options
  const date = dayNumber(day)
  let { takeTime } = remind
  let dose = text(remind.dose)

  const history = historyOf(remind)
  if (history.length > 1) {
    const valid = fromHistory(history, date, (createTime) => deviceDay(tz, createTime, remind.takeUser))
    takeTime = valid.takeTime
    dose = valid.dose || dose
  } else if (history.length === 1) {
    takeTime = history[0]!.takeTime
  }

  const untrimmed = (takeTime ?? '').split(';').map((time) => time.trim())
  let times = untrimmed.filter(Boolean)
  const keep = (test: (minute: number) => boolean) => {
    times = times.filter((time) => test(minuteOfDay(display(tz, time, day, remind.takeUser))))
  }
  if (date === dayNumber(remind.remindTime)) {
    const start = minuteOfDay(remind.remindTimeTime)
    keep((minute) => !(minute < start))
  }
  const [endDay, endTime] = endOf(remind, end)
  if (date === dayNumber(endDay)) {
    const last = minuteOfDay(endTime)
    keep((minute) => !(minute > last))
  }
  const clocks = clocksOf(remind, day)
  if (!clocks.length) return { times, untrimmed, dose, unplanned: [] }
  const plan = planRule(remind, tz, options.until)(date)
  if (!plan) return { times: [], untrimmed, dose, unplanned: clocks }
  const others = clocks.filter(({ clockTime }) => !times.includes(clockTime) && !Number.isNaN(minuteOfDay(clockTime)))
  const matched = others.length ? matchClocks(remind, day, times, tz).map(({ clock }) => clock) : []
  const unplanned = others.filter((clock) => !matched.includes(clock))
  return { times, untrimmed, dose, unplanned, isUnplanned: plan === 'changed' }
}

/**
 * `getTakeTime` for many days, whatever was taken there: between two changes, all days but the first and the last one have
 * the same take times.
 */
export function takeTimesOf(record: Remind, options: TakeTimeOptions = {}): (day: string) => DayTakeTimes {
  const remind = { ...record, clockList: [] }
  const changes = (remind.remindTakeTimeList ?? []).map(({ createTime }) =>
    deviceDay(options.tz, createTime, remind.takeUser),
  )
  const edges = [remind.remindTime, endOf(remind, options.end)[0]].map(dayNumber)
  const known = new Map<number, DayTakeTimes>()
  return (day) => {
    const date = dayNumber(day)
    if (edges.includes(date)) return getTakeTime(remind, day, options)
    const key = changes.filter((change) => change <= date).length
    let times = known.get(key)
    if (!times) known.set(key, (times = getTakeTime(remind, day, options)))
    return times
  }
}
