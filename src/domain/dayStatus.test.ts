/*
 * Checks the status and mark of a day, the grids of week and month, and the count of days in a
 * row. `remind` builds a reminder for 09:00 and 20:00 with clock-ins on the fixed `today`, and the
 * current time is handed in, so that nothing depends on the real clock.
 */
import { describe, expect, it } from 'vitest'
import type { Remind } from '@/contract/remind.ts'
import { buildCalendarWeeks, buildWeekDates, calcStreakFromDays, evaluateDay, type DayStatus } from './dayStatus.ts'
import { addDays } from './days.ts'

const today = '2025-03-05'
const remind = (id: number, taken: string[] = [], fields: Partial<Remind> = {}) =>
  ({
    id,
    takeTime: '09:00;20:00',
    dose: '1',
    createTime: '2025-03-01 10:00:00',
    takeUser: 5,
    clockList: taken.map((clockTime) => ({ clockDate: today, clockTime, createTime: `${today} ${clockTime}:00` })),
    ...fields,
  }) as Remind
const both = ['09:00', '20:00']

describe('the status of a day', () => {
  // The columns are reminders, time of day, status and mark. Statuses 1 and 3 of two reminders
  // combine to 2, while 3 and 3 stay 3. An open 09:00 is still pending at 09:30 and overdue at
  // 10:00. When no take time is left, there is nothing open, and the day counts as done.
  it.each<[string, Remind[], string, DayStatus, string]>([
    ['nothing due', [], '10:00', -1, 'none'],
    [
      'only a paused reminder',
      [remind(1, [], { remindPauseRecordList: [{ createTime: '2025-03-04 08:00:00' }] })],
      '10:00',
      -1,
      'none',
    ],
    ['all taken', [remind(1, both)], '10:00', 1, 'done'],
    ['one of two reminders', [remind(1, both), remind(2)], '09:20', 2, 'pending'],
    ['one of two doses, nothing late', [remind(1, ['09:00'])], '10:00', 2, 'pending'],
    ['a late dose', [remind(1, ['20:00'])], '10:00', 2, 'overdue'],
    ['none taken', [remind(1), remind(2)], '09:30', 3, 'pending'],
    ['a clock-in whose time was changed since', [remind(1, ['07:00'])], '09:00', 2, 'pending'],
    [
      'no dose left on the first day',
      [remind(1, [], { remindTime: today, remindTimeTime: '21:00' })],
      '22:00',
      1,
      'done',
    ],
  ])('%s', (_, reminds, time, dayStatus, weekMark) => {
    expect(evaluateDay(reminds, today, new Date(`${today}T${time}:00`))).toEqual({ dayStatus, weekMark })
  })

  it('marks past and future days', () => {
    // Only the current day moves here. Seen from the 6th the open doses are overdue whatever the
    // hour, seen from the 4th they are still ahead.
    const mark = (now: string) => evaluateDay([remind(1)], today, new Date(`${now}T08:00:00`)).weekMark
    expect([mark('2025-03-06'), mark('2025-03-04')]).toEqual(['overdue', 'future'])
  })

  it('agrees with the cards of a traveller', () => {
    // 420 minutes are seven hours, taken off the stored time: 03:00 goes back past midnight to
    // 20:00. At 10:00 that dose is still ahead, hence pending.
    const tz = { on: true, deltaMin: 420 }
    const moved = remind(1, ['09:00'], { takeTime: '03:00;16:00' })
    // 16:00 shows as 09:00 and was taken before the times moved; 03:00 shows as 20:00.
    expect(evaluateDay([moved], today, new Date(`${today}T10:00:00`), tz)).toEqual({
      dayStatus: 2,
      weekMark: 'pending',
    })
  })
})

it('the week of a Sunday begins six days before', () => {
  const week = buildWeekDates('2025-03-02', '2025-02-28')
  expect(week.map(({ value }) => value)).toEqual([24, 25, 26, 27, '今', 1, 2])
  // `index` is the weekday and not the place in the row, so the last day has 0.
  expect(week[6]).toMatchObject({ index: 0, week: '日', formatTime: '2025-03-02', timeObj: { y: 2025, m: 3, d: 2 } })
})

// March 2025 begins on a Saturday and ends on a Monday, so it needs six rows. February 2027 fills
// exactly four, from Monday to Sunday, and must get no extra row.
it.each([
  [2025, 3, '2025-02-24', '2025-04-06'],
  [2025, 9, '2025-09-01', '2025-10-05'],
  [2024, 12, '2024-11-25', '2025-01-05'],
  [2027, 2, '2027-02-01', '2027-02-28'],
])('the rows of %i-%i', (year, month, first, last) => {
  const cells = buildCalendarWeeks(year, month, today).flat()
  expect([cells[0]!.formatTime, cells.at(-1)!.formatTime]).toEqual([first, last])
  // Day 0 of the next month is the last day of this one, as `month` counts from 1.
  expect(cells.filter(({ inMonth }) => inMonth)).toHaveLength(new Date(year, month, 0).getDate())
})

describe('days in a row', () => {
  const streak = (statuses: DayStatus[], first: string) =>
    calcStreakFromDays(
      statuses.map((dayStatus, i) => ({ formatTime: addDays(first, i), dayStatus })),
      today,
    )
  // In the first case today, the 5th, has status 2 and is skipped; the 4th and 3rd count, the 2nd
  // ends the row. Days after today are left out. A month without today gets no such grace: its
  // missed last day gives 0.
  it.each<[string, DayStatus[], string, number]>([
    ['today is not done yet', [3, 1, 1, 2, 3], '2025-03-02', 2],
    ['today is done', [1, 2, 1, 1, 3], '2025-03-02', 2],
    ['a month gone by', [1, 1, 1], '2025-02-01', 3],
    ['its last day missed', [1, 1, 3], '2025-02-01', 0],
    ['the first day is today', [3], today, 0],
  ])('%s', (_, statuses, first, count) => expect(streak(statuses, first)).toBe(count))
})
