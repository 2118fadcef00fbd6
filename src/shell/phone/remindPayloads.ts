import { isYes } from '@/contract/core.ts'
import type { AlarmPayload, CalendarPayload, EntryOptions, LocalReminderPayload } from '@/contract/native.ts'
import type { Remind } from '@/contract/remind.ts'
import { alarmWeeks, calendarRecurrence, localReminderWeeks } from '@/domain/recurrence.ts'
import type { RepeatFields } from '@/domain/recurrence.ts'
import { currentPhoneModel } from './phoneModel.ts'
import { getAlarmData, getCalendarData, getSystemReminderData } from './reminderPayloadBuilder.ts'
import { displayTakeTimeString } from '../tzAdapterState.ts'

/** The payloads that mirror a medication reminder into the phone, whoever asks for them. */

/** What the phone has to know of a reminder. Its take times are the stored ones. */
export type MirroredRemind = RepeatFields &
  Pick<Remind, 'medicineName' | 'takeTime'> &
  Partial<Pick<Remind, 'takeUser' | 'dose' | 'unit' | 'remindTime' | 'expirationDate' | 'isAlter'>>

/** The phone reminds in its own time. */
const deviceTimes = ({ takeTime, takeUser }: MirroredRemind) =>
  displayTakeTimeString(takeTime, takeUser).split(';').filter(Boolean)

const optionsOf = ({ medicineName, dose, unit, remindTime }: MirroredRemind): EntryOptions => ({
  drugName: medicineName,
  dose,
  unit,
  remindTime: remindTime || undefined,
})

/** `more` travels along with every entry, such as an `id` by which the answer can be told apart. */
export function remindCalendarData(remind: MirroredRemind, more: EntryOptions = {}): CalendarPayload {
  const { freq, rule, expirationDate = remind.expirationDate } = calendarRecurrence(remind, currentPhoneModel())
  const options = { ...optionsOf(remind), title: remind.medicineName, expirationDate, ...more }
  return getCalendarData(deviceTimes(remind), options, freq, rule)
}

/** Local reminders know weekdays, but neither an interval nor an end. */
export function remindLocalData(
  remind: MirroredRemind,
  more: EntryOptions = {},
  weeks = localReminderWeeks(remind, currentPhoneModel()),
): LocalReminderPayload {
  const options = { ...optionsOf(remind), ...more }
  return getSystemReminderData(deviceTimes(remind), options, 'FREQ=DAILY;', 'DAILY,', weeks, isYes(remind.isAlter))
}

export const remindAlarmData = (remind: MirroredRemind, takeUserName: string): AlarmPayload =>
  getAlarmData(deviceTimes(remind), `${remind.medicineName}    ${takeUserName}`, alarmWeeks(remind))
