/*
 * Fixes the wording of a reminder's state, course, plan and ways of reminding, as `planTexts.ts`
 * puts it together from a raw record. Each table row overrides a few fields of one base reminder,
 * so the row shows just what its text depends on. The day is passed in, which keeps the results
 * independent of the clock.
 */
import { expect, test } from 'vitest'
import type { Remind } from '@/contract/remind.ts'
import { courseRangeText, cyclePlanText, planParts, remindStatus, remindWayText } from './planTexts.ts'

const today = '2025-03-05'
const remind = (fields: Partial<Remind>) =>
  ({
    id: 1,
    takeTime: '08:00;20:00',
    dose: '1',
    unit: '片',
    remindTime: '2025-03-01',
    createTime: '2025-03-01 10:00:00',
    ...fields,
  }) as Remind

// The later rows also pin the precedence: pause wins over cut-off, cut-off over a last day gone
// by, and as-needed over all of them. The end day may lack leading zeros and carry a time.
test.each<[string, Partial<Remind>]>([
  ['正在服用', { remindTimeEnd: today }],
  ['待开始', { remindTime: '2025-03-06' }],
  ['已结束', { remindTimeEnd: '2025-3-4 23:59:59' }],
  ['已停服', { remindTimeEnd: '2025-03-04', isCutOff: 1 }],
  ['已暂停', { remindTimeEnd: '2025-03-04', isCutOff: 1, isPause: '1' }],
  ['按需用药', { remindTimeEnd: today, isAsNeed: '1' }],
])('a reminder is %s', (text, fields) => expect(remindStatus(remind(fields), today).text).toBe(text))

// A year is written when the start is not in this year, or when the two ends differ in year; then
// both get one. A course from 2023 to 2023 names it once, at the start.
test.each<[range: string, start: string, end: string]>([
  ['3月5日起', '2025-03-05', ''],
  ['24年3月5日起', '2024-03-05', ''],
  ['3月5日–6月1日', '2025-03-05', '2025-06-01 23:59:59'],
  ['23年3月5日–6月1日', '2023-03-05', '2023-06-01'],
  ['25年3月5日–36年3月5日', '2025-03-05', '2036-03-05'],
])('the course %s', (range, remindTime, remindTimeEnd) => {
  expect(courseRangeText(remind({ remindTime, remindTimeEnd }), today)).toBe(range)
})

test('a course without a first day begins when it was made', () => {
  expect(courseRangeText(remind({ remindTime: '' }), today)).toBe('3月1日起')
  expect(courseRangeText(remind({ remindTime: '', createTime: '' }), today)).toBe('')
})

// Lists are matched by position and then told by the clock: doses 2;1 at 20:00;08:00 become 08:00
// 1片, 20:00 2片. Equal doses shrink to one amount. Days on and off win over weekdays, and an
// unreadable weekday list counts as daily.
test.each<[cycle: string, main: string, Partial<Remind>]>([
  ['每天', '每日2次 · 每次1片', { repeatWeekFrequency: '[]', repeatFrequency: '0', executeFrequency: '' }],
  ['每天', '每日2次 · 08:00 1片、20:00 2片', { dose: '2;1', takeTime: '20:00;08:00;' }],
  ['每天', '每日2次 · 每次1片', { dose: '1;1' }],
  ['服3天停2天', '服3天停2天 · 每次1片', { executeFrequency: 3, repeatFrequency: 2, repeatWeekFrequency: '["一"]' }],
  ['每隔一天', '隔1天1次 · 每次1片', { repeatFrequency: '1' }],
  ['每隔2天', '隔2天1次 · 每次1片', { repeatFrequency: 2 }],
  ['每周一、周三', '每周一、周三 · 每次1片', { repeatWeekFrequency: '["一","三"]' }],
  ['每天', '每日2次 · 每次1片', { repeatWeekFrequency: '?' }],
  ['', '按需用药 · 每次1片', { takeTime: '10:20', isAsNeed: true }],
])('%s, %s', (cycle, main, fields) => {
  expect([cyclePlanText(remind(fields)), planParts(remind(fields)).main]).toEqual([cycle, main])
})

// Pause hides cut-off here too, and "长期服用" appears only without an end day.
test('the plan tells when it is taken and that it goes on, and nothing without take times', () => {
  expect(planParts(remind({ takeTimeName: '饭后' })).sub).toBe('饭后 · 长期服用')
  expect(planParts(remind({ isPause: 1, isCutOff: 1 })).sub).toBe('已暂停')
  expect(planParts(remind({ isAsNeed: 1, isCutOff: 1 })).sub).toBe('')
  expect(planParts(remind({ takeTime: '' }))).toEqual({ main: '', sub: '' })
})

// Way 3 reads as a local reminder only with a `localhostId` and without `isSmart`. Blanks and a
// trailing comma in the list do no harm.
test.each<[string, Partial<Remind>]>([
  ['闹钟、日历、App 推送', { remindWay: '1, 2,3,' }],
  ['本地提醒', { remindWay: '3', localhostId: '7' }],
  ['App 推送', { remindWay: '3', localhostId: '7', isSmart: 1 }],
  ['不设提醒', { remindWay: '0' }],
  ['不设提醒', {}],
])('%s', (text, fields) => expect(remindWayText(remind(fields))).toBe(text))
