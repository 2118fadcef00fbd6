/*
 * Pins down the texts and stored values derived from a reminder's frequency, dates and stock. Each
 * frequency record is read once, then both named and written back, so reading and storing are
 * checked as one round trip. The days are fixed strings, which keeps the results independent of
 * the clock.
 */
import { expect, test } from 'vitest'
import { isLongTerm, longTermEnd } from '@/domain/remindTerms.ts'
import { usualThreshold } from '@/domain/stockTip.ts'
import { everyWeekday } from '@/domain/repeat.ts'
import { readFrequency, readFrequencyChoice, repeatName, storedFrequency, toggleWeekday } from './frequency.ts'
import { dayCount, formatExpiration, formatPeriodClock } from './period.ts'

// Weekdays given as "五","一" are stored in week order, "一","五". An interval of 2 has one take day,
// which `storedFrequency` leaves out, while 3 take days are kept.
test.each<[Parameters<typeof readFrequency>[0], string, ReturnType<typeof storedFrequency>]>([
  [{}, '每天', { repeatFrequency: '' }],
  [{ repeatFrequency: 0, repeatWeekFrequency: '[]' }, '每天', { repeatFrequency: '' }],
  [{ repeatWeekFrequency: '["五","一"]' }, '每周2次', { repeatFrequency: '', repeatWeekFrequency: '["一","五"]' }],
  [{ repeatWeekFrequency: '一三五' }, '每周3次', { repeatFrequency: '', repeatWeekFrequency: '["一","三","五"]' }],
  [
    { repeatWeekFrequency: '["一"]', executeFrequency: 1 },
    '每周1次',
    { repeatFrequency: '', repeatWeekFrequency: '["一"]' },
  ],
  [{ repeatFrequency: '2' }, '间隔2天', { repeatFrequency: 2 }],
  [{ repeatFrequency: 1, executeFrequency: '3' }, '间隔1天', { repeatFrequency: 1, executeFrequency: 3 }],
  [{ repeatFrequency: 120 }, '间隔120天', { repeatFrequency: 120 }],
  [{ repeatFrequency: 'x', executeFrequency: -1 }, '每天', { repeatFrequency: '' }],
])('the frequency %j reads "%s"', (record, name, stored) => {
  const frequency = readFrequency(record)
  expect(repeatName(frequency)).toBe(name)
  expect(storedFrequency(frequency)).toEqual(stored)
})

test('weekdays are dropped and taken again, none of them meaning every day', () => {
  const daily = readFrequencyChoice({ mode: 'daily' })
  const six = toggleWeekday(daily, '三')
  expect([repeatName(six), repeatName(toggleWeekday(six, '三'))]).toEqual(['每周6次', '每天'])
  // Seven toggles empty the list. An empty list names no weekdays, just like a full one, so no
  // `repeatWeekFrequency` is stored.
  const none = everyWeekday.reduce(toggleWeekday, daily)
  expect([repeatName(none), storedFrequency(none)]).toEqual(['每天', { repeatFrequency: '' }])
})

// A month counts only once its day is reached: for 04-04, 4 < 5 takes the one month back and 30
// days are shown.
test.each([
  ['2026-03-05', '26-03-05 (0天)'],
  ['2026-04-04', '26-04-04 (30天)'],
  ['2026-04-05', '26-04-05 (1个月)'],
  ['2027-03-04', '27-03-04 (11个月)'],
  ['2026-03-04', '26-03-04 (已过期)'],
  ['', ''],
])('the expiry %s reads "%s" on 2026-03-05', (date, text) => expect(formatExpiration(date, '2026-03-05')).toBe(text))

test('dates and spans', () => {
  expect(formatPeriodClock('2026-03-05', '08:30:00')).toBe('26-03-05 08:30')
  expect(formatPeriodClock('2026-03-05')).toBe('26-03-05 00:00')
  expect([
    dayCount('2026-03-05', '2026-03-05'),
    dayCount('2026-02-27', '2026-03-01'),
    dayCount('2026-03-05', ''),
  ]).toEqual([1, 3, 0])
})

test('"长期有效" lies eleven years ahead', () => {
  // 2039 has no 29 February, so that end falls on the 28th.
  expect([longTermEnd('2026-12-20'), longTermEnd('2028-02-29')]).toEqual(['2037-12-20', '2039-02-28'])
  expect([
    isLongTerm('2037-12-20', '2026-12-20'),
    isLongTerm('2036-12-31', '2026-01-01'),
    isLongTerm('', '2026-01-01'),
  ]).toEqual([true, false, false])
})

test('a new medicine warns at a tenth of its stock', () => {
  // Tenths round up, 2.5 to 3 and 0.05 to 1; what is no number gives 0.
  expect(['', 25, '30', 70, 'x', 0.5].map(usualThreshold)).toEqual([0, 3, 3, 7, 0, 1])
})
