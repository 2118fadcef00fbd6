/*
 * Checks which medicines pushedOnOtherDays picks out before a move, by way of the warnings that
 * otherDaysTexts makes of them. Each row changes a reminder that comes daily, by push alone, until
 * 2036, an end too far off to matter.
 */
import { expect, test } from 'vitest'
import type { Remind } from '@/contract/remind.ts'
import { otherDaysTexts, pushedOnOtherDays } from './moveWarnings.ts'

const today = '2025-03-05'
const remind = (changes: Partial<Remind>) =>
  ({ medicineName: '药', takeTime: '08:00;19:00', remindWay: '3', remindTimeEnd: '2036-03-05', ...changes }) as Remind

const [monday, both, calendar, none] = [
  { repeatWeekFrequency: '["一"]' },
  ['「药」的推送会差一天，建议改用日历提醒或本地提醒。'],
  ['「药」的推送会差一天，建议改用日历提醒。'],
  ['「药」的推送会差一天，请自己留意日期。'],
]

// What counts is whether a time crosses midnight: 19:00 plus 420 minutes is 26:00 and does, 08:00
// becomes 15:00 and does not, and 00:30 less 60 minutes falls on the day before.
test.each<[string, Partial<Remind>, minutes: number, texts: string[]]>([
  ['comes on Mondays', monday, 420, both],
  ['comes on Mondays, a little further east', monday, -60, []],
  ['comes on Mondays after midnight, a little further east', { ...monday, takeTime: '00:30' }, -60, both],
  ['comes on Mondays, in the morning', { ...monday, takeTime: '08:00' }, 420, []],
  ['comes every day', { repeatWeekFrequency: '["一","二","三","四","五","六","日"]' }, 420, []],
  ['comes every day for a week', { remindTimeEnd: '2025-03-12' }, 420, both],
  ['comes every other day', { repeatFrequency: 1 }, 420, calendar],
  ['comes for three days of five', { executeFrequency: 3, repeatFrequency: 2 }, 420, none],
  ['is in the calendar as well', { ...monday, remindWay: '2,3' }, 420, []],
  ['the phone itself reminds of', { ...monday, localhostId: '7' }, 420, []],
  ['is paused', { ...monday, isPause: 1 }, 420, []],
])('before a move the traveller hears of a medicine that %s', (_, changes, minutes, texts) => {
  const found = pushedOnOtherDays([remind(changes)], ({ takeTime }) => takeTime, minutes, today)
  expect(otherDaysTexts(found, 'IOS')).toEqual(texts)
})
