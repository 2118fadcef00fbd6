/*
 * Checks the lunar date, the cycle names and the countdown, in which a festival replaces the next
 * term.
 */
import { expect, test } from 'vitest'
import { lunarDayOf } from './lunarDay.ts'

test.each([
  ['2027-01-02T09:00', '冬月廿五', '小寒', 3],
  // The term begins at 22:09.
  ['2027-01-05T21:00', '冬月廿八', '小寒', 0],
  ['2027-01-05T23:00', '冬月廿八', '大寒', 15],
  ['2027-02-06T00:00', '正月初一', '春节', 0],
  ['2026-12-22T12:00', '冬月十四', '小寒', 14],
])('%s', (time, yinMonthDay, getName, timeNum) => {
  expect(lunarDayOf(new Date(time))).toMatchObject({ yinMonthDay, next: { getName, timeNum } })
})

test('the day in the sexagenary cycle', () => {
  // The day's own name is left open; the year is still 丙午 because the lunar year turns in
  // February.
  expect(lunarDayOf(new Date('2026-12-31T10:00')).seriesTime).toMatch(/^丙午\(马\)年庚子\(鼠\)月..\(.\)日$/)
})
