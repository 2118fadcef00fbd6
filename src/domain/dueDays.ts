import { isYes } from '@/contract/core.ts'
import type { Remind, RemindClock, RemindFeedback, RemindTakeTime } from '@/contract/remind.ts'
import { dayNumber, dayText, secondNumber, weekDaily, weekdayOfNumber } from './days.ts'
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
type RepeatField = 'executeFrequency' | 'repeatFrequency' | 'repeatWeekFrequency'
/** When a reminder is due, as it was planned. */
export type PlanFields = Partial<Pick<Remind, PlanField | RepeatField>>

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

const count = (value: number | string | null | undefined) => {
  const n = Number.parseInt(String(value ?? ''), 10)
  return n > 0 ? n : 0
}

export interface DueOptions {
  /** last day, included; null or empty: no end */
  until?: string | null
  /** which repeat kind decides when a record carries several */
  first?: 'cycle' | 'week'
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
  isInRange(remind, day, options?.until) && repeatRule(remind, options?.first)(dayNumber(day))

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

/** What a reminder says about its days, for comparing: two that mean the same days have the same. */
export function repeatKey(remind: PlanFields): string {
  const rest = count(remind.repeatFrequency)
  const weekdays = weekDaily.filter((name) => !rest && remind.repeatWeekFrequency?.includes(name))
  const cycle = rest ? `${count(remind.executeFrequency) || 1}+${rest}` : ''
  return [dayText(firstDayNumber(remind)), cycle, weekdays.length < 7 ? weekdays.join('') : ''].join()
}

/** The same dose, as it is entered between two plain ones when a change of the days has been taken back. */
export const takenBackDose = (dose: RemindTakeTime['dose']): string => `0${dose}`

/**
 * The day on which the present repeat or first day was chosen; undefined: nobody has changed them. No record tells what
 * held before. Whoever changes them enters the take times and the dose once more as they are (`takeTimeHistory.ts`).
 * What was taken back on the same day has changed nothing.
 */
function repeatChangedOn({ remindTakeTimeList: history = [] }: Remind): number | undefined {
  if (history.length < 2) return undefined
  const entries = [...history].sort((a, b) => secondNumber(a.createTime) - secondNumber(b.createTime))
  const isMark = (entry: RemindTakeTime, before: RemindTakeTime, after = entry) =>
    String(entry.dose) === takenBackDose(before.dose) && isEnteredAgain(after, before)
  const isTakenBack = ({ createTime }: RemindTakeTime, place: number) =>
    entries.some(
      (entry, at) =>
        at > place &&
        isMark(entry, entries[at - 1]!, entries[at + 1]) &&
        dayNumber(entry.createTime) === dayNumber(createTime),
    )
  const change = entries
    .filter((entry, at) => at > 0 && isEnteredAgain(entry, entries[at - 1]!) && !isTakenBack(entry, at))
    .pop()
  if (!change) return undefined
  // Nothing that is due today may be lost where the server is a day ahead.
  return Math.min(dayNumber(change.createTime), deviceDay(null, change.createTime, undefined))
}

/** An entry without a dose stands for another one: it says nothing. */
export const isEnteredAgain = (entry: Omit<RemindTakeTime, 'createTime'>, before: typeof entry): boolean =>
  String(entry.dose ?? '') !== '' &&
  String(entry.dose) === String(before.dose ?? '') &&
  entry.takeTime === before.takeTime

/**
 * The repeat, without the days on which the reminder was ended for a while and those before the repeat was changed, read
 * once for many days; they are given as day numbers.
 */
export function repeatRule(remind: Remind, first?: DueOptions['first']): (date: number) => boolean {
  const [isRepeated, wasEnded, since] = [plainRepeat(remind, first), endedRule(remind), repeatChangedOn(remind)]
  if (!wasEnded && since === undefined) return isRepeated
  return (date) => isRepeated(date) && !wasEnded?.(date) && !(date < since!)
}

/** The repeat as it was planned. */
export function plainRepeat(remind: PlanFields, first: DueOptions['first'] = 'cycle'): (date: number) => boolean {
  const weekdays = remind.repeatWeekFrequency ?? ''
  const byWeekday = /[一二三四五六日]/.test(weekdays)
  const onWeekday = (date: number) => weekdays.includes(weekDaily[weekdayOfNumber(date)]!)
  if (byWeekday && first === 'week') return onWeekday

  const start = firstDayNumber(remind)
  const take = count(remind.executeFrequency)
  const rest = count(remind.repeatFrequency)
  if (take) return (date) => (date - start) % (take + rest) < take
  if (rest) return (date) => (date - start) % (rest + 1) === 0
  return byWeekday ? onWeekday : () => true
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

/** Whether a running reminder ends today or within the next three days. */
export function endsSoon(remind: Remind, today: string): boolean {
  const left = dayNumber(remind.remindTimeEnd) - dayNumber(today)
  return !isYes(remind.isPause) && !isYes(remind.isCutOff) && left >= 0 && left <= 3
}
