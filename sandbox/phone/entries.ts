import type { CalendarEntry, LocalReminder, ShellName } from '../../src/contract/native.ts'
import { nextTime, readRecurrence, timeText, Unreadable } from './schedule.ts'
import type { Schedule } from './schedule.ts'

/** What arrives from the application: nothing about it is certain. */
export type Fields = Record<string, unknown>

interface Entry<Sent> {
  /** the phone's own id */
  id: string
  title: string
  description: string
  schedule: Schedule
  /** as the application sent it */
  sent: Sent
}

export interface PhoneEvent extends Entry<CalendarEntry> {
  end: string
  /** "1片" */
  dose: string | null
}

export interface PhoneReminder extends Entry<LocalReminder> {
  /** rings even while the phone is silent (iOS) */
  critical: boolean
  /** an earlier version of the application has made it, together with others */
  legacyBatch?: boolean
}

export interface PhoneAlarm {
  /** HH:MM */
  time: string
  description: string
  schedule: Schedule
}

/** An entry as it is shown, with the time when it comes next. */
export type Shown<Kind> = Omit<Kind, 'schedule'> & { next: string | null }

export function shown<Kind extends { schedule: Schedule }>({ schedule, ...entry }: Kind, now: Date): Shown<Kind> {
  const next = nextTime(schedule, now)
  return { ...entry, next: next && timeText(next) }
}

export function fieldsOf(value: unknown): Fields {
  if (value === null || typeof value !== 'object' || Array.isArray(value)) throw new Unreadable('not a record')
  return value as Fields
}

export function listOf(value: unknown, name: string): unknown[] {
  if (!Array.isArray(value)) throw new Unreadable(`no list in ${name}`)
  return value
}

const text = (value: unknown) => (value == null ? '' : String(value))

/**
 * A time from the fields for year, month, day, hour and minute; iOS sends numbers, the others texts.
 * It is read without a time zone: no wall clock time is missing from a calendar.
 */
function moment(fields: Fields, names: string): string {
  const parts = names.split(' ').map((name) => (text(fields[name]) === '' ? NaN : Number(fields[name])))
  const [year = NaN, month = NaN, day = NaN, hour = NaN, minute = NaN] = parts
  const date = new Date(Date.UTC(year, month - 1, day, hour, minute))
  const read = [
    date.getUTCFullYear(),
    date.getUTCMonth() + 1,
    date.getUTCDate(),
    date.getUTCHours(),
    date.getUTCMinutes(),
  ]
  if (read.join() !== parts.join()) throw new Unreadable(`no time in ${names}: ${parts.join(' ')}`)
  return date.toISOString().slice(0, 16).replace('T', ' ')
}

/** Both texts of a recurrence have to say the same. */
function recurrenceOf({ freq, rule }: Fields) {
  const [first, second] = [freq, rule].filter(Boolean).map((form) => readRecurrence(text(form)))
  if (first && second && JSON.stringify(first) !== JSON.stringify(second)) {
    throw new Unreadable(`freq "${text(freq)}" and rule "${text(rule)}" differ`)
  }
  return first
}

/** Weekdays of local reminders count from Monday = 1, those of alarms from Sunday = 1. */
function weekdaysOf(value: unknown, sunday: 1 | 7): number[] {
  return listOf(value, 'weeks').map((code) => {
    const number = Number(code)
    if (!(number >= 1 && number <= 7)) throw new Unreadable(`weekday "${text(code)}"`)
    return sunday === 1 ? number - 1 : number % 7
  })
}

export function readEvent(value: unknown, id: string, shell: ShellName): PhoneEvent {
  const sent = fieldsOf(value)
  const first = moment(sent, 'startYear startMonth startDate startHourOfDay startMinute')
  const end = moment(sent, 'endYear endMonth endDate endHourOfDay endMinute')
  if (end <= first) throw new Unreadable(`ends ${end}, before it starts`)
  const recurrence = recurrenceOf(sent)
  if (shell === 'IOS' && recurrence && sent.expirationDate) {
    // The end of a recurrence reaches iOS as the first day without it.
    const [year = 0, month = 1, day = 1] = text(sent.expirationDate).split(/\D/).map(Number)
    recurrence.until = timeText(new Date(year, month - 1, day - 1))
      .slice(0, 10)
      .replaceAll('-', '')
  }
  return {
    id,
    title: text(sent.title) || text(sent.drugName),
    description: text(sent.description),
    dose: sent.dosageData == null ? null : text(sent.dosageData),
    end,
    schedule: { first, recurrence },
    sent: value as CalendarEntry,
  }
}

export function readReminder(value: unknown, id: string): PhoneReminder {
  const sent = fieldsOf(value)
  const schedule: Schedule = { first: moment(sent, 'year month day hourOfDay minute') }
  if (Array.isArray(sent.weeks) && sent.weeks.length) {
    schedule.recurrence = { unit: 'week', interval: 1, weekdays: weekdaysOf(sent.weeks, 7) }
  } else if (sent.freq || sent.rule) {
    schedule.recurrence = recurrenceOf(sent)
  } else if (sent.months) {
    schedule.dates = {
      months: listOf(sent.months, 'months').map(Number),
      days: listOf(sent.days, 'days').map(Number),
    }
  }
  return {
    id,
    title: text(sent.title),
    description: text(sent.description),
    critical: Boolean(sent.isEmergency),
    schedule,
    sent: value as LocalReminder,
  }
}

export function readAlarm(value: unknown, now: Date): PhoneAlarm {
  const sent = fieldsOf(value)
  const timeOn = (day: number) => {
    const date = new Date(now.getFullYear(), now.getMonth(), day)
    const fields = { ...sent, year: date.getFullYear(), month: date.getMonth() + 1, day: date.getDate() }
    return moment(fields, 'year month day hourOfDay minute')
  }
  const today = timeOn(now.getDate())
  const first = today > timeText(now) ? today : timeOn(now.getDate() + 1)
  const weekdays = Array.isArray(sent.weeks) ? weekdaysOf(sent.weeks, 1) : []
  return {
    time: first.slice(11),
    description: text(sent.description),
    // Without weekdays an alarm rings once.
    schedule: { first, recurrence: weekdays.length ? { unit: 'week', interval: 1, weekdays } : undefined },
  }
}
