import type { PhoneModel } from '@/contract/native.ts'
import type { Remind } from '@/contract/remind.ts'
import { addDays, dayNumber, dayOf, dayText, minuteOfDay } from './days.ts'
import { plainRepeat } from './dueDays.ts'
import type { PlanFields } from './dueDays.ts'
import { doseAt } from './doseAt.ts'
import { repeatOf, type RepeatFields } from './repeat.ts'

/**
 * How the phone is told on which days a reminder comes: calendar entries by the recurrence texts of the iCalendar
 * standard, local reminders and alarms by their weekdays.
 */

/** The weekdays as a reminder names them, with the three ways in which the phone counts them. */
export const repeatTime = [
  { value: '一', IdentyID: 'MO', remindID: '1', alarmID: '2' },
  { value: '二', IdentyID: 'TU', remindID: '2', alarmID: '3' },
  { value: '三', IdentyID: 'WE', remindID: '3', alarmID: '4' },
  { value: '四', IdentyID: 'TH', remindID: '4', alarmID: '5' },
  { value: '五', IdentyID: 'FR', remindID: '5', alarmID: '6' },
  { value: '六', IdentyID: 'SA', remindID: '6', alarmID: '7' },
  { value: '日', IdentyID: 'SU', remindID: '7', alarmID: '1' },
] as const

/** Those by which a reminder goes; none where it comes every day or has days of rest. */
function weekdaysOf(remind: RepeatFields) {
  const { weekdays } = repeatOf(remind)
  return repeatTime.filter(({ value }) => weekdays.includes(value))
}

/** Take times with the same first and last day. An empty text: open. */
export interface DoseTerm extends Required<Pick<Remind, 'remindTime' | 'remindTimeEnd'>> {
  /** "HH:MM", in device time */
  times: string[]
  /** one for all, or one for each of them */
  dose?: string | number
}

/**
 * On which days the doses of a reminder are due: on the same, unless it begins or ends in the middle of a day. Then each
 * take time stands alone, from its own first to its own last day; what has none left from today on is missing.
 */
export function doseTerms(remind: PlanFields & { dose?: string | number }, times: string[], today: string): DoseTerm[] {
  const { dose } = remind
  const whole = { remindTime: dayOf(remind.remindTime), remindTimeEnd: dayOf(remind.remindTimeEnd) }
  const [first, last] = [dayNumber(whole.remindTime), dayNumber(whole.remindTimeEnd)]
  const isDue = plainRepeat(remind)
  const isCutOn = (day: number, isOutside: (time: string) => boolean) =>
    day >= 0 && !(first > last) && isDue(day) && times.some(isOutside)
  const isEarly = (time: string) => minuteOfDay(time) < minuteOfDay(remind.remindTimeTime)
  const isLate = (time: string) => minuteOfDay(time) > minuteOfDay(remind.remindTimeEndTime)
  if (!isCutOn(first, isEarly) && !isCutOn(last, isLate)) return [{ ...whole, times, dose }]

  const dueFrom = (start: number, step: 1 | -1) => {
    let day = start
    while (day >= first && !(day > last) && !isDue(day)) day += step
    return day
  }
  return times.flatMap((time, index) => {
    const from = dueFrom(isEarly(time) ? first + 1 : first, 1)
    const to = dueFrom(isLate(time) ? last - 1 : last, -1)
    if (to < from || to < dayNumber(today)) return []
    return {
      remindTime: dayText(from),
      remindTimeEnd: dayText(to),
      times: [time],
      dose: doseAt(String(dose ?? ''), index),
    }
  })
}

export interface CalendarRecurrence {
  freq: string
  rule: string
  /** iOS takes the end of the recurrence as a field of its own: the first moment without it */
  expirationDate?: string
}

/**
 * The recurrence of a reminder's calendar entries. A cycle of several take days has no such form: its entries come
 * every day. `intervalEnd` closes the interval in `rule`; the shells read both.
 */
export function calendarRecurrence(
  remind: RepeatFields & Pick<Partial<Remind>, 'remindTimeEnd'>,
  shell: PhoneModel | null,
  intervalEnd: ',' | ';' = ',',
): CalendarRecurrence {
  const codes = weekdaysOf(remind).map(({ IdentyID }) => IdentyID)
  const { takeDays, restDays } = repeatOf(remind)

  let [freq, rule] = ['FREQ=DAILY;', 'DAILY,']
  if (restDays && takeDays === 1) {
    freq += `INTERVAL=${restDays + 1};`
    rule += `interval=${restDays + 1}${intervalEnd}`
  } else if (codes.length) {
    rule = `WEEKLY;WKST=SU;BYDAY=${codes.join()};`
    freq = `FREQ=${rule}`
  }

  const end = dayOf(remind.remindTimeEnd)
  if (!end) return { freq, rule }
  if (shell === 'IOS') return { freq, rule, expirationDate: `${addDays(end, 1)} 00:00:00` }
  const until = `UNTIL=${end.replaceAll('-', '')}T235959Z`
  return { freq: freq + until, rule: rule + until }
}

/**
 * The weekdays that go with a reminder's local reminders. The shells of `everyDay` want all seven for a reminder
 * that comes every day, the others none.
 */
export function localReminderWeeks(
  remind: RepeatFields,
  shell: PhoneModel | null,
  everyDay: PhoneModel[] = ['HOM', 'OpenHarmony'],
): string[] {
  const chosen = weekdaysOf(remind)
  const days = chosen.length || !shell || !everyDay.includes(shell) ? chosen : repeatTime
  return days.map(({ IdentyID, remindID }) => (shell === 'IOS' ? IdentyID : remindID))
}

/** The weekdays of a reminder's alarms, all seven unless it names some. */
export function alarmWeeks(remind: RepeatFields): string[] {
  const chosen = weekdaysOf(remind)
  return (chosen.length ? chosen : repeatTime).map(({ alarmID }) => alarmID)
}
