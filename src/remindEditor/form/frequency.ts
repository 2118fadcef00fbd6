import { everyWeekday, repeatOf, type RepeatFields } from '@/domain/repeat.ts'
import type { ReminderData } from './remindForm.ts'

/**
 * On which days a reminder comes: every day, on chosen weekdays, or in a cycle of take days and rest days. An interval
 * is a cycle with one take day.
 */
export type Frequency = Pick<ReminderData, 'executeFrequency' | 'repeatFrequency'> & {
  /** the chosen weekdays; none: every day */
  repeatTime: string[]
}

/** The frequency sheet's answer. */
export type FrequencyChoice = { mode: 'daily' } | { mode: 'cycle'; takeDays: number; restDays: number }

export function readFrequencyChoice(choice: FrequencyChoice): Frequency {
  return choice.mode === 'cycle'
    ? { executeFrequency: choice.takeDays, repeatFrequency: choice.restDays, repeatTime: [] }
    : { executeFrequency: '', repeatFrequency: '', repeatTime: [...everyWeekday] }
}

export const toggleWeekday = ({ repeatTime }: Frequency, day: string): Frequency => ({
  executeFrequency: '',
  repeatFrequency: '',
  repeatTime: everyWeekday.filter((name) => repeatTime.includes(name) !== (name === day)),
})

/** The weekdays that the reminder goes by; none where it comes every day or in a cycle. */
const namedWeekdays = ({ repeatTime, repeatFrequency }: Frequency): string[] =>
  repeatFrequency || repeatTime.length === everyWeekday.length ? [] : repeatTime

export type FrequencyKind = 'daily' | 'weekdays' | 'cycle'

export function frequencyKind(frequency: Frequency): FrequencyKind {
  if (frequency.repeatFrequency) return 'cycle'
  return namedWeekdays(frequency).length ? 'weekdays' : 'daily'
}

export function repeatName(frequency: Frequency): string {
  if (frequency.repeatFrequency) return `间隔${frequency.repeatFrequency}天`
  const days = namedWeekdays(frequency).length
  return days ? `每周${days}次` : '每天'
}

/** Reads what a record says. */
export function readFrequency(record: RepeatFields): Frequency {
  const { takeDays, restDays, weekdays } = repeatOf(record)
  const frequency = readFrequencyChoice(restDays ? { mode: 'cycle', takeDays, restDays } : { mode: 'daily' })
  return weekdays.length ? { ...frequency, repeatTime: weekdays } : frequency
}

/** The frequency as records keep it: an interval has no take days. */
export function storedFrequency(frequency: Frequency): RepeatFields {
  const { executeFrequency, repeatFrequency } = frequency
  const named = namedWeekdays(frequency)
  return {
    repeatFrequency,
    ...(repeatFrequency && Number(executeFrequency) > 1 && { executeFrequency }),
    ...(named.length && { repeatWeekFrequency: JSON.stringify(named) }),
  }
}
