/*
 * Checks the three forms in which a phone learns the days of a reminder: recurrence texts for
 * calendar entries, weekdays for local reminders and weekdays for alarms. The same repeat fields
 * are passed with different shells, since the shell decides how an end date and the weekdays are
 * written.
 */
import { expect, test } from 'vitest'
import type { PhoneModel } from '@/contract/native.ts'
import { alarmWeeks, calendarRecurrence, localReminderWeeks } from './recurrence.ts'
import type { RepeatFields } from './repeat.ts'

const end = '2025-06-30'
/**
 * Out of order on purpose: the results follow the week from Monday, whatever order the record has.
 */
const monWedFri = { repeatWeekFrequency: '["五","一","三"]' }

// `repeatFrequency` counts the days of rest, so 2 gives an interval of 3. Such an interval wins
// over weekdays, and a cycle of 21 and 7 falls back to every day.
test.each<[string, RepeatFields, freq: string, rule: string]>([
  ['every day', { repeatFrequency: '', repeatWeekFrequency: '' }, 'FREQ=DAILY;', 'DAILY,'],
  ['every third day', { repeatFrequency: 2 }, 'FREQ=DAILY;INTERVAL=3;', 'DAILY,interval=3,'],
  [
    'weekdays',
    { repeatFrequency: '0', ...monWedFri },
    'FREQ=WEEKLY;WKST=SU;BYDAY=MO,WE,FR;',
    'WEEKLY;WKST=SU;BYDAY=MO,WE,FR;',
  ],
  [
    'an interval before weekdays',
    { repeatFrequency: '1', ...monWedFri },
    'FREQ=DAILY;INTERVAL=2;',
    'DAILY,interval=2,',
  ],
  ['21 days on, 7 off', { executeFrequency: 21, repeatFrequency: 7 }, 'FREQ=DAILY;', 'DAILY,'],
])('the recurrence of %s', (_name, remind, freq, rule) => {
  expect(calendarRecurrence(remind, 'Android')).toEqual({ freq, rule })
  const until = 'UNTIL=20250630T235959Z'
  expect(calendarRecurrence({ ...remind, remindTimeEnd: end }, 'HOM')).toEqual({
    freq: freq + until,
    rule: rule + until,
  })
  // iOS gets no UNTIL but the first moment after the last day, hence 1 July for an end on 30 June.
  // The unpadded month must be read all the same.
  expect(calendarRecurrence({ ...remind, remindTimeEnd: '2025-6-30 00:00:00' }, 'IOS')).toEqual({
    freq,
    rule,
    expirationDate: '2025-07-01 00:00:00',
  })
})

test('the interval can end with a semicolon in the rule', () => {
  expect(calendarRecurrence({ repeatFrequency: '2', remindTimeEnd: end }, 'Android', ';').rule).toBe(
    'DAILY,interval=3;UNTIL=20250630T235959Z',
  )
})

test.each<[PhoneModel, chosen: string, everyDay: string]>([
  ['Android', '1,3,5', ''],
  ['IOS', 'MO,WE,FR', ''],
  ['HOM', '1,3,5', '1,2,3,4,5,6,7'],
  ['OpenHarmony', '1,3,5', '1,2,3,4,5,6,7'],
])('weekdays of local reminders on %s', (shell, chosen, everyDay) => {
  expect(localReminderWeeks(monWedFri, shell).join()).toBe(chosen)
  // Joining an empty list gives an empty text, so "" stands for no weekdays at all.
  expect(localReminderWeeks({ repeatWeekFrequency: '[]' }, shell).join()).toBe(everyDay)
})

test('alarms count their weekdays from Sunday', () => {
  // Sunday is 1 and Monday 2, yet Monday's "2" comes first, because the order is that of the table
  // and not of the numbers.
  expect(alarmWeeks({ repeatWeekFrequency: '["日","一"]' })).toEqual(['2', '1'])
  expect(alarmWeeks({})).toHaveLength(7)
})
