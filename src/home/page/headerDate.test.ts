/*
 * Checks the header's two parts, lead and phrase, for days inside and outside the current week.
 */
import { expect, it } from 'vitest'
import { buildWeekDates } from '@/domain/dayStatus.ts'
import { headerDateText } from './headerDate.ts'

// A Wednesday; the solar term 惊蛰 fell on the 5th of that month.
const today = '2026-03-11'
const now = new Date(2026, 2, 11, 9)

// Weeks begin on Monday, and their fourth day decides the month: for 1 April that is Thursday the
// 2nd, so the week from 30 March is April's first.
it.each([
  ['today', '2026-03-11', '', '周三 · 食饮有节'],
  ['another day of this week', '2026-03-15', '', '3月15日 · 从容自在'],
  ['the user’s own words', '2026-03-11', '慢慢来', '周三 · 慢慢来'],
  ['another week', '2026-03-05', '慢慢来', '3月 · 第2周'],
  ['a week that begins in the month before', '2026-04-01', '', '4月 · 第1周'],
])('%s', (_, day, ownText, expected) => {
  const week = buildWeekDates(day, today).map(({ formatTime }) => formatTime)
  const { lead, phrase } = headerDateText(day, week, now, today, ownText)
  expect(`${lead} · ${phrase}`).toBe(expected)
})

// The user's own words are empty here, as they would win over the term.
it('a solar term names its day', () => {
  const week = buildWeekDates('2026-03-05', '2026-03-04').map(({ formatTime }) => formatTime)
  expect(headerDateText('2026-03-05', week, new Date(2026, 2, 4), '2026-03-04', '').phrase).toBe('惊蛰')
})
