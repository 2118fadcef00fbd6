/*
 * Checks `readRecurrence` and `nextTime` together: a recurrence text is read and its next time is
 * compared to the minute.
 */
import { expect, test } from 'vitest'
import { nextTime, readRecurrence, timeText } from './schedule.ts'

// 3 March 2025 is a Monday.
test.each([
  ['FREQ=DAILY;', '2025-03-04 08:00'],
  ['DAILY,interval=3,', '2025-03-06 08:00'],
  ['DAILY;INTERVAL=3;', '2025-03-06 08:00'],
  ['DAILY,interval=3,UNTIL=20250306T235959Z', '2025-03-06 08:00'],
  ['FREQ=DAILY;INTERVAL=3;UNTIL=20250305T235959Z', null],
  ['FREQ=WEEKLY;WKST=SU;BYDAY=MO,WE;', '2025-03-05 08:00'],
  ['WEEKLY;WKST=SU;BYDAY=SU;UNTIL=20250401T235959Z', '2025-03-09 08:00'],
  ['WEEKLY,BYDAY=MO,', '2025-03-10 08:00'],
])('%s from 3 March comes next at %s', (text, expected) => {
  // At noon the first time is over. Every third day leads to 6 March, which an UNTIL of 6 March
  // still includes and one of 5 March cuts off, giving null.
  const next = nextTime(
    { first: '2025-03-03 08:00', recurrence: readRecurrence(text) },
    new Date('2025-03-03T12:00:00'),
  )
  expect(next && timeText(next)).toBe(expected)
})

test('an entry without recurrence comes once', () => {
  const schedule = { first: '2025-03-03 08:00' }
  expect(nextTime(schedule, new Date('2025-03-01T12:00:00'))).toEqual(new Date('2025-03-03T08:00:00'))
  // A time equal to now counts as past.
  expect(nextTime(schedule, new Date('2025-03-03T08:00:00'))).toBeNull()
})
