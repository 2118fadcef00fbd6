/*
 * Checks the numbers of the medication report and the sentences made from them. Reminders first go
 * through reportMedicines with the days of the report; figuresOf then counts the due, taken and
 * punctual doses of chosen days, and lowStockMeds finds what is running out. Unless a test says
 * otherwise, the week is 3 to 9 March 2025.
 */
import { expect, test } from 'vitest'
import type { Remind } from '@/contract/remind.ts'
import { figuresOf, lowStockMeds, rateText, reportMedicines } from './medication.ts'
import { encouragement, stockHint } from './reportTexts.ts'
import { firstWeek, pastWeekDays } from './weeks.ts'

// Monday to Sunday
const week = pastWeekDays('2025-03-05', '2025-03-20')
/**
 * Two doses a day since January: without other fields, each day of the week has 2 due, and any
 * other number comes from the field under test.
 */
const remind = (fields: Partial<Remind>): Remind => ({
  id: 1,
  medicineName: '华法林',
  takeTime: '08:00;20:00',
  dose: '1',
  unit: '片',
  remindTime: '2025-01-06',
  createTime: '2025-01-06 07:00:00',
  takeUser: 1,
  nickName: '本人',
  ...fields,
})
const stop = (takePeriodEnd: string) => [
  {
    id: 1,
    remindId: 1,
    effectDesc: '',
    recordStatus: '0' as const,
    effectStatus: '1',
    takePeriodEnd,
    createTime: takePeriodEnd,
  },
]
/**
 * A short time is an hour of the day itself, a longer one a full stamp, for a dose recorded on
 * another day. clockTime stays at 08:00 throughout, so the cases differ in createTime alone.
 */
const clocks = (day: string, ...times: string[]) =>
  times.map((time, id) => ({
    id,
    remindId: 1,
    clockDate: day,
    clockTime: '08:00',
    createTime: time.length > 5 ? time : `${day} ${time}:00`,
  }))

// The numbers run from Monday to Sunday. Ended on Thursday at noon, a plan still owes its 08:00
// dose but not that of 20:00, hence 1. A pause takes away the whole day on which it begins, and
// the day of resumption counts in full. A repeatFrequency of 2 leaves two days between doses: the
// 3rd, 6th and 9th. In the last case Tuesday was no day of the new plan, yet the dose taken then
// makes both of its doses count as due.
test.each<[string, Partial<Remind>, number[]]>([
  [
    'begins after the last dose of its first day',
    { remindTime: '2025-03-05', remindTimeTime: '21:00' },
    [0, 0, 0, 2, 2, 2, 2],
  ],
  ['is ended at noon', { isCutOff: 1, remindFeedbackList: stop('2025-03-06 12:00:00') }, [2, 2, 2, 1, 0, 0, 0]],
  [
    'is paused, and taken again on the day of its resumption',
    { remindPauseRecordList: [{ createTime: '2025-03-04 09:00:00', endTime: '2025-03-06 09:00:00' }] },
    [2, 0, 0, 2, 2, 2, 2],
  ],
  ['is paused for good', { remindPauseRecordList: [{ createTime: '2025-03-04 09:00:00' }] }, [2, 0, 0, 0, 0, 0, 0]],
  ['comes on weekdays', { repeatWeekFrequency: '["一","三"]', executeFrequency: 1 }, [2, 0, 2, 0, 0, 0, 0]],
  ['comes every third day', { repeatFrequency: '2', remindTime: '2025-03-03' }, [2, 0, 0, 2, 0, 0, 2]],
  [
    'got its second dose in the middle of the week',
    {
      remindTakeTimeList: [
        { takeTime: '08:00', createTime: '2025-01-06 07:00:00' },
        { takeTime: '08:00;20:00', createTime: '2025-03-06 07:00:00' },
      ],
    },
    [1, 1, 1, 2, 2, 2, 2],
  ],
  [
    'got other days on Thursday, and had one dose taken before',
    {
      repeatWeekFrequency: '["四","日"]',
      updateTime: '2025-03-06 07:00:00',
      clockList: clocks('2025-03-04', '08:05'),
    },
    [0, 2, 0, 2, 0, 0, 2],
  ],
])('the doses that were due of a reminder that %s', (_, fields, planned) => {
  const medicines = reportMedicines([remind(fields)], week)
  // Compared day by day, because a dose counted on the wrong day would not show in the sum of the
  // week.
  expect(week.map((day) => figuresOf(medicines, [day]).planned)).toEqual(planned)
})

// Half an hour is the limit, itself included: 08:30 is in time, 08:31 is not. One due dose accepts
// one record, so 08:05 and 08:10 cannot both serve 08:00 while 20:00 stays open. 00:10 belongs to
// the same date as 23:50 and is therefore almost a day early, not twenty minutes late.
test.each([
  { takeTime: '08:00;08:20', taken: ['08:10', '08:15'], punctual: 2 },
  { takeTime: '08:00;20:00', taken: ['08:05', '08:10'], punctual: 1 },
  { takeTime: '08:00', taken: ['08:30'], punctual: 1 },
  { takeTime: '08:00', taken: ['08:31'], punctual: 0 },
  { takeTime: '23:50', taken: ['00:10'], punctual: 0 },
  // Made up on the next morning, at the right hour
  { takeTime: '08:00', taken: ['2025-03-06 08:00:00'], punctual: 0 },
])('of $takeTime, $taken are $punctual in time', ({ takeTime, taken, punctual }) => {
  const medicines = reportMedicines([remind({ takeTime, clockList: clocks('2025-03-05', ...taken) })], ['2025-03-05'])
  // A late dose still counts as taken; lateness lowers the punctual figure alone.
  expect(figuresOf(medicines, ['2025-03-05'])).toEqual({
    planned: takeTime.split(';').length,
    taken: taken.length,
    punctual,
  })
})

test('a medicine that was paused after its doses hides no missed dose of another one', () => {
  const paused = remind({
    takeTime: '08:00',
    remindPauseRecordList: [{ createTime: '2025-03-04 09:00:00' }],
    clockList: [
      ...clocks('2025-03-03', '08:00', '08:05', '08:10'),
      ...clocks('2025-03-04', '08:00'),
      ...clocks('2025-03-05', '08:00'),
    ],
  })
  const missed = remind({ id: 2, takeTime: '09:00' })
  // The paused plan owes one dose, on the 3rd, and its three records of that day count as one;
  // those of the 4th and 5th count for nothing. With seven missed doses of the other plan that
  // makes 1 of 8, where adding up all records would give 5.
  const figures = figuresOf(reportMedicines([paused, missed], week), week)
  expect(figures).toEqual({ planned: 8, taken: 1, punctual: 1 })
})

// Doses of 1 and 2 use 3 a day, so 5 last one full day. 8 at 2 a day last four days, which is
// enough.
test.each<[Partial<Remind>, number | undefined]>([
  [{ medicineCount: 5, dose: '1;2' }, 1],
  [{ medicineCount: 8 }, undefined],
  [{ medicineCount: 0 }, 0],
  [{ medicineCount: -2, medicineThreshold: 1 }, 0],
  [{ medicineCount: -2, medicineThreshold: 0 }, undefined],
  [{}, undefined],
  [{ medicineCount: 0, isCutOff: 1 }, undefined],
  [{ medicineCount: 0, remindTimeEnd: '2025-03-07' }, undefined],
])('with %o, a medicine lasts for %s days: undefined is enough, or no longer needed', (fields, days) => {
  // A medicine that isn't running low has no entry at all, whereas one that is used up has an
  // entry with 0: the two must stay apart.
  expect(lowStockMeds(reportMedicines([remind(fields)], week), '2025-03-10')[0]?.remainingDays).toBe(days)
})

test('two who take the same medicine read once how long it lasts for both', () => {
  const plan = { medicineId: 7, medicineCount: 12, medicineThreshold: 2 }
  const ended = remind({ ...plan, id: 3, isCutOff: 1 })
  // The two active plans share medicineId 7 and use 4 a day together, so 12 last 3 days. The ended
  // plan uses nothing: without the first taker 12 last 6 days, and the list is empty.
  const both = [remind(plan), remind({ ...plan, id: 2, takeUser: 2 }), ended]
  expect(lowStockMeds(reportMedicines(both, week), '2025-03-10')).toEqual([{ name: '华法林', remainingDays: 3 }])
  expect(lowStockMeds(reportMedicines(both.slice(1), week), '2025-03-10')).toEqual([])
})

test('the report opens on the last week first, then on the present one up to yesterday', () => {
  const spanOf = (days: string[]) => [days[0], days.at(-1)]
  expect(spanOf(firstWeek('2025-03-12', '2025-03-03'))).toEqual(['2025-03-03', '2025-03-09'])
  expect(spanOf(firstWeek('2025-03-12', '2025-03-10'))).toEqual(['2025-03-10', '2025-03-11'])
  // On a Monday the present week has no yesterday yet, so the last week is shown even though the
  // second argument is already that Monday.
  expect(spanOf(firstWeek('2025-03-10', '2025-03-10'))).toEqual(['2025-03-03', '2025-03-09'])
})

test('what the figures say', () => {
  const figures = (taken: number, punctual: number, planned = 20) => ({ planned, taken, punctual })
  expect(encouragement(figures(0, 0, 0))).toBeUndefined()
  // The order of the cases matters: 17 of 20 taken is praised although few were in time, and a
  // gain in taken doses, 10 against 9, comes before the loss in punctuality.
  expect(encouragement(figures(17, 3))).toBe('按时服药做得很稳，继续保持')
  expect(encouragement(figures(10, 5), figures(9, 9))).toBe('比上周更规律了，进步看得见')
  expect(encouragement(figures(9, 5), figures(9, 4))).toBe('准时率比上周提升了，节奏越来越好')
  expect(encouragement(figures(8, 4), figures(9, 4))).toBe('这周打卡比上周少些，坚持记，身体有数')
  expect(encouragement(figures(0, 0))).toBe('新的一周，从今天的第一笔记录开始吧')
  // Two results joined: "0" where nothing was due, in place of a division by zero, and "33.3" for
  // one third.
  expect(rateText(0, 0) + rateText(1, 3)).toBe('033.3')
  const low = (name: string, remainingDays: number) => ({ name, remainingDays })
  expect(stockHint([low('钙片', 0)])).toBe('「钙片」已用完，记得及时补充')
  expect(stockHint([low('钙片', 2)])).toBe('「钙片」余量约剩 2 天，记得及时补充')
  // From three medicines on, the first two are named and the number covers them all.
  expect(stockHint([low('钙片', 2), low('鱼油', 0), low('铁剂', 1)])).toBe(
    '「钙片、鱼油」等 3 个药余量不足，记得及时补充',
  )
})
