import { isYes } from '@/contract/core.ts'
import type { Remind, RemindClock, RemindFeedback } from '@/contract/remind.ts'
import { dayNumber, dayText, secondNumber, weekDaily, weekdayOfNumber } from './days.ts'
import { repeatOf, type RepeatFields } from './repeat.ts'
import { deviceDay, type TzAdapter } from './tzAdapter.ts'

/**
 * On which days a reminder is due: its range, its repeat and its pauses.
 *
 * Days are texts "YYYY-MM-DD"; what records hold is read without leading zeros too. The screens differ in a few
 * points, which are named options: the defaults are those of the home screen.
 */

/** Which stop counts when a reminder was ended, restarted and ended again. */
export type WhichStop = 'first' | 'last'

const isRestart = ({ recordStatus }: RemindFeedback) => String(recordStatus) === '2'
// Some restarts carry the mark of an end.
const isStop = (record: RemindFeedback) => String(record.effectStatus) === '1' && !isRestart(record)

export function stopRecord(remind: Remind, which: WhichStop = 'last'): RemindFeedback | undefined {
  const stops = (remind.remindFeedbackList ?? []).filter(isStop)
  return which === 'first' ? stops[0] : stops.pop()
}

/** When an ended reminder was ended: its stop record's time, else its last change. Empty while it runs. */
export function stoppedAt(remind: Remind, which: WhichStop = 'last'): string {
  if (!isYes(remind.isCutOff)) return ''
  return stopRecord(remind, which)?.takePeriodEnd || remind.updateTime || ''
}

type PlanField = 'remindTime' | 'remindTimeTime' | 'remindTimeEnd' | 'remindTimeEndTime' | 'createTime'
/** When a reminder is due, as it was planned. */
export type PlanFields = Partial<Pick<Remind, PlanField>> & RepeatFields

/** First day of a reminder as a day number; NaN when it has none. */
function firstDayNumber(remind: PlanFields): number {
  const start = dayNumber(remind.remindTime)
  return Number.isNaN(start) ? dayNumber(remind.createTime) : start
}

/** The first day of a reminder, or the empty text. */
export const firstDay = (remind: Remind): string => dayText(firstDayNumber(remind))

function lastDayNumber(remind: Remind, which?: WhichStop): number {
  const end = dayNumber(remind.remindTimeEnd)
  const stop = dayNumber(stoppedAt(remind, which))
  return Number.isNaN(end) || stop < end ? stop : end
}

/** The last day of a reminder: its end date or the day on which it was ended, whichever comes first. Null: open. */
export const lastDay = (remind: Remind, which?: WhichStop): string | null =>
  dayText(lastDayNumber(remind, which)) || null

export interface DueOptions {
  /** last day, included; null or empty: no end */
  until?: string | null
}

/** Whether a day lies between the first and the last day of a reminder, both included. */
export function isInRange(remind: Remind, day: string, until?: string | null): boolean {
  const date = dayNumber(day)
  // NaN as the last day ends nothing; as the first it begins nothing.
  return date >= firstDayNumber(remind) && !(date > (until === undefined ? lastDayNumber(remind) : dayNumber(until)))
}

/** The clock-ins that belong to a day. */
export function clocksOf(remind: Remind, day: string): RemindClock[] {
  const date = dayNumber(day)
  return (remind.clockList ?? []).filter(({ clockDate }) => clockDate === day || dayNumber(clockDate) === date)
}

/** Whether the range and the repeat of a reminder admit a day. */
export const isPlannedOn = (remind: Remind, day: string, options?: DueOptions): boolean =>
  isInRange(remind, day, options?.until) && repeatRule(remind)(dayNumber(day))

/**
 * Whether a reminder has doses on a day: those that its plan admits and, whatever has become of the plan since, those
 * that were taken. Pauses (`isInPauseRange`) and the take times that are left on the day (`getTakeTime`) are asked for
 * separately, since the screens treat them differently.
 */
export const dueOnDateRule = (remind: Remind, day: string, options?: DueOptions): boolean =>
  isPlannedOn(remind, day, options) || clocksOf(remind, day).length > 0

/** Whether a day lies between an end and the restart that followed it: nobody was to take anything. */
function endedRule({ remindFeedbackList = [] }: Remind): ((date: number) => boolean) | undefined {
  if (!remindFeedbackList.some(isRestart)) return undefined
  const spans: [stop: number, restart: number][] = []
  let stop = Number.NaN
  for (const record of [...remindFeedbackList].sort(
    (a, b) => secondNumber(a.takePeriodEnd) - secondNumber(b.takePeriodEnd),
  )) {
    const day = dayNumber(record.takePeriodEnd)
    if (isStop(record) && Number.isNaN(stop)) stop = day
    if (!isRestart(record)) continue
    spans.push([stop, day])
    stop = Number.NaN
  }
  return (date) => spans.some(([from, to]) => date > from && date < to)
}

/**
 * The repeat, without the days on which the reminder was ended for a while, read once for many days; they are given as day
 * numbers. No record tells what held before a change: the present plan judges the past as well.
 */
function repeatRule(remind: Remind): (date: number) => boolean {
  const [isRepeated, wasEnded] = [plainRepeat(remind), endedRule(remind)]
  return wasEnded ? (date) => isRepeated(date) && !wasEnded(date) : isRepeated
}

/** The repeat as it was planned. */
export function plainRepeat(remind: PlanFields): (date: number) => boolean {
  const { takeDays, restDays, weekdays } = repeatOf(remind)
  if (weekdays.length) return (date) => weekdays.includes(weekDaily[weekdayOfNumber(date)]!)
  const start = firstDayNumber(remind)
  return restDays ? (date) => (date - start) % (takeDays + restDays) < takeDays : () => true
}

/**
 * What the plan says of a day, read once for many days, which are given as day numbers. "due": it admits the day. "changed":
 * it does not, but was changed later: where something was taken, the other doses of the day were due as well, and are missed.
 * On the day of the change itself nobody waits for them.
 */
export function planRule(
  remind: Remind,
  tz?: TzAdapter | null,
  until: string | null = lastDay(remind),
): (date: number) => 'due' | 'changed' | undefined {
  const [first, last] = [firstDayNumber(remind), dayNumber(until)]
  const [isRepeated, change] = [repeatRule(remind), deviceDay(tz, remind.updateTime, remind.takeUser)]
  const isDue = (date: number) => date >= first && !(date > last) && isRepeated(date)
  return (date) => (isDue(date) ? 'due' : date < change ? 'changed' : undefined)
}

/**
 * Whether a pause covers a day. The day on which the reminder was resumed is active again, unless `endDay` counts it
 * as paused; a pause that starts and ends on one day covers none.
 */
export function isInPauseRange(
  remind: Remind,
  day: string,
  endDay: 'active' | 'paused' = 'active',
  tz?: TzAdapter | null,
): boolean {
  const pauses = remind.remindPauseRecordList
  if (!pauses?.length) return false
  const date = dayNumber(day)
  return pauses.some(({ createTime, endTime }) => {
    const start = deviceDay(tz, createTime, remind.takeUser)
    if (!(date >= start)) return false
    const end = deviceDay(tz, endTime, remind.takeUser)
    if (Number.isNaN(end)) return true
    return date < end || (endDay === 'paused' && date === end && end !== start)
  })
}

/**
 * Whether nobody waits for the doses of a day: a pause covers it, or it is the record of a dose that was taken as needed,
 * and was taken back.
 */
export const isAtRest = (
  remind: Remind,
  day: string,
  ...rules: [endDay?: 'active' | 'paused', tz?: TzAdapter | null]
) => (isYes(remind.isAsNeed) && !clocksOf(remind, day).length) || isInPauseRange(remind, day, ...rules)
