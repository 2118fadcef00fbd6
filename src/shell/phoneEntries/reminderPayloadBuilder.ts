import type {
  AlarmPayload,
  CalendarPayload,
  CreatedEntry,
  DeleteCalendarPayload,
  DeleteLocalReminderPayload,
  EntryOptions,
  LocalReminder,
  LocalReminderPayload,
  PhoneModel,
} from '@/contract/native.ts'
import { dayNumber, dayOfDate, dayText, minuteOfDay } from '@/domain/days.ts'
import { now as presentTime } from '../time/now.ts'
import { currentPhoneModel } from '../phone/phoneModel.ts'

/**
 * Builds what `nativeBridge` hands to the shell to mirror a reminder into the phone, and to remove it again.
 * Every field of the caller's options travels along and wins over the entry's own.
 */

/** What a payload depends on besides its arguments. */
export interface Surroundings {
  phoneModel?: PhoneModel | null
  now?: Date
  random?: () => number
}

/**
 * The parts of a moment, counted in minutes of the wall clock: a take time that the device's clock skips in one night
 * of the year is the take time of every other day.
 */
function getTime(moment: number) {
  const [year = '', month = '', day = ''] = dayText(Math.floor(moment / 1440)).split('-')
  const [hour, minute] = [Math.floor((moment % 1440) / 60), moment % 60].map((part) => String(part).padStart(2, '0'))
  return { year, month, day, hour: hour!, minute: minute! }
}

/** The same as numbers, for iOS. */
function getTime2(moment: number) {
  const { year, month, day, hour, minute } = getTime(moment)
  return { year: Number(year), month: Number(month), day: Number(day), hour: Number(hour), minute: Number(minute) }
}

/** Start and end of an entry: it lasts one minute. */
function timesOf(day: string, time: string, phoneModel: PhoneModel | null) {
  const partsOf = phoneModel === 'IOS' ? getTime2 : getTime
  const moment = dayNumber(day) * 1440 + minuteOfDay(time)
  const [from, to] = [partsOf(moment), partsOf(moment + 1)]
  return {
    start: { year: from.year, month: from.month, day: from.day, hourOfDay: from.hour, minute: from.minute },
    span: {
      startYear: from.year,
      startMonth: from.month,
      startDate: from.day,
      startHourOfDay: from.hour,
      startMinute: from.minute,
      endYear: to.year,
      endMonth: to.month,
      endDate: to.day,
      endHourOfDay: to.hour,
      endMinute: to.minute,
      RemindersMinutes: 0,
    } as const,
  }
}

/** The dose of the take time at `index`: its own, when there is one for each. */
function doseAt({ dose }: EntryOptions, index: number, missing: string): string {
  const text = dose == null ? '' : String(dose)
  return (text.includes(';') ? text.split(';')[index] : text) || missing
}

/** Options that have no value don't hide the entry's own. */
const given = (options: EntryOptions): EntryOptions =>
  Object.fromEntries(Object.entries(options).filter(([, value]) => value !== undefined))

const encouragements = ['坚持用药，防微杜渐', '用药时间到啦，别忘了哈', '为了自己也为了家人，要按时用药哦']

/** One calendar entry for each take time "HH:MM". */
export function getCalendarData(
  times: string[],
  options: EntryOptions,
  freq?: string,
  rule?: string,
  { phoneModel = currentPhoneModel(), now = presentTime(), random = Math.random }: Surroundings = {},
): CalendarPayload {
  return {
    webAction: 'addCalendar',
    calendarData: times.map((time, index) => {
      const { start, span } = timesOf(options.remindTime || dayOfDate(now), time, phoneModel)
      const dosage = doseAt(options, index, '') + (options.unit ?? '')
      return {
        ...start,
        description: encouragements[Math.floor(random() * encouragements.length)],
        id: '-1',
        ...span,
        ...given(options),
        dosageData: dosage || null,
        ...(freq && { freq }),
        ...(rule && { rule }),
      }
    }),
  }
}

/**
 * One local reminder for each take time; with `weeks` on iOS one for each take time and weekday. `weeks` holds the
 * weekdays as the shell counts them, none for every day. `isEmergency` (iOS) sounds through silent mode.
 */
export function getSystemReminderData(
  times: string[],
  options: EntryOptions,
  freq: string | undefined,
  rule: string | undefined,
  weeks: string[],
  isEmergency = false,
  { phoneModel = currentPhoneModel(), now = presentTime() }: Surroundings = {},
): LocalReminderPayload {
  const weekly = weeks.length > 0
  const data = times.flatMap((time, index): LocalReminder[] => {
    const { start, span } = timesOf(options.remindTime || dayOfDate(now), time, phoneModel)
    const text = `${options.drugName ?? ''}:${doseAt(options, index, '0')}${options.unit ?? ''}`
    const texts = { title: text, description: text }

    if (phoneModel === 'IOS' && weekly) {
      return weeks.map((code) => ({
        ...start,
        id: '-1',
        rule: `WEEKLY,BYDAY=${code},`,
        freq: `FREQ=WEEKLY;BYDAY=${code};`,
        ...texts,
        ...span,
        isEmergency,
        ...given(options),
      }))
    }
    const own =
      phoneModel === 'IOS'
        ? { ...span, isEmergency }
        : { slotId: 'Vorastel' as const, hour: start.hourOfDay, date: start.day, ...(weekly && { weeks }) }
    const recurrence = {
      ...(freq ? !weekly && { freq } : { months: [start.month], days: [start.day] }),
      ...(rule && !weekly && { rule }),
    }
    return [{ ...start, ...texts, id: '-1', ...own, ...given(options), ...recurrence }]
  })
  const forHarmony = weekly ? 'addWeeklySystemReminder' : 'addSystemReminder'
  const isHarmony = phoneModel === 'HOM' || phoneModel === 'OpenHarmony'
  return { webAction: isHarmony ? forHarmony : 'addNotification', data }
}

/** Android and iOS each have a name of their own for the list of local reminders. */
export function inShellForm({ data, ...payload }: LocalReminderPayload): LocalReminderPayload {
  const shell = currentPhoneModel()
  if (shell === 'Android') return { ...payload, localhostData: data }
  return shell === 'IOS' ? { ...payload, localHostData: data } : { ...payload, data }
}

/** One alarm for each take time. `weeks` counts from "1", Sunday; without it the alarms ring every day. */
export function getAlarmData(
  times: string[],
  description: string,
  weeks: (string | number)[] = [1, 2, 3, 4, 5, 6, 7],
): AlarmPayload {
  return {
    webAction: 'addAlarm',
    alarmData: times.map((time) => {
      const [hourOfDay = '', minute = ''] = time.split(':')
      return { hourOfDay, minute, description, weeks }
    }),
  }
}

/** The native ids of a text that joins them by "," or ";". */
export const splitIds = (ids: string | null | undefined): string[] =>
  (ids ?? '').split(ids?.includes(',') ? ',' : ';').filter(Boolean)

export function getDeleteSystemReminderData(
  ids: string,
  { phoneModel = currentPhoneModel() }: Surroundings = {},
): DeleteLocalReminderPayload {
  return phoneModel === 'IOS'
    ? { webAction: 'deleteNotification', localhostIds: splitIds(ids) }
    : { webAction: 'deleteSystemReminder', id: splitIds(ids) }
}

export function getDeleteCalendarData(
  ids: string,
  { phoneModel = currentPhoneModel() }: Surroundings = {},
): DeleteCalendarPayload {
  return phoneModel === 'IOS' || phoneModel === 'HOM'
    ? { webAction: 'deleteCalendar', calendarIds: splitIds(ids) }
    : { webAction: 'deleteCalendar', calendarId: splitIds(ids) }
}

/** One field of every entry that the shell has created, joined by ",": the form in which records keep native ids. */
export const splitCalendarList = (list: CreatedEntry[], field: 'calendarId' | 'localhostId' | 'reminderId'): string =>
  list.map((entry) => entry[field] ?? '').join()
