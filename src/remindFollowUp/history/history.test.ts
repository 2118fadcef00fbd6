/*
 * Covers the plain functions behind the history screen: since when a reminder is stopped, how
 * reminders are grouped by month, how they are filtered and sorted, and how the dots of three
 * months are marked. All of them get the present day as an argument or need none, so fixed dates
 * suffice.
 */
import { expect, test } from 'vitest'
import type { Remind } from '@/contract/remind.ts'
import { adherenceOf } from '@/domain/adherence.ts'
import { dotMonths } from './dotMonths.ts'
import { filterRecords, noChoices, rangeOf, readChoices, withEnd } from './recordFilter.ts'
import { groupedRecords, stoppedSince } from './recordRows.ts'

/**
 * The 31st is chosen on purpose for a hard case: the month before has no such day.
 */
const today = '2025-03-31'
const remind = (fields: Partial<Remind> = {}): Remind => ({
  id: 1,
  medicineName: '钙片',
  takeTime: '08:00',
  dose: '1',
  unit: '片',
  remindTime: '2025-03-01',
  createTime: '2025-03-01 07:00:00',
  takeUser: 1,
  nickName: '本人',
  ...fields,
})

// An open pause counts from its own beginning, not from an earlier one that has ended. A course
// whose last day is today has not stopped yet.
test.each<[Partial<Remind>, string | undefined]>([
  [{}, undefined],
  [{ isCutOff: '1', updateTime: '2025-3-5 9:05:03' }, '2025-03-05'],
  // It ran out, and was recorded as ended later.
  [{ isCutOff: '1', updateTime: '2025-03-30 09:05:03', remindTimeEnd: '2025-03-07' }, '2025-03-07'],
  [
    {
      isPause: 1,
      remindPauseRecordList: [
        { createTime: '2025-03-01 08:00:00', endTime: '2025-03-02 08:00:00' },
        { createTime: '2025-03-07 08:00:00' },
      ],
    },
    '2025-03-07',
  ],
  [{ remindTimeEnd: today }, undefined],
  [{ remindTimeEnd: '2025-03-30' }, '2025-03-30'],
])('%o was stopped on %s', (fields, day) => expect(stoppedSince(remind(fields), today)).toBe(day))

// Groups follow the list and not the calendar: reminder 4 joins reminder 1 in March, and those
// without a date form a group of their own.
test('the months stand in the order of their first reminders', () => {
  const reminds = [
    remind({ id: 1 }),
    remind({ id: 2, remindTime: '2025-02-01' }),
    remind({ id: 3, remindTime: '', createTime: '' }),
    remind({ id: 4 }),
  ]
  expect(groupedRecords(reminds).map(({ title, reminds: members }) => [title, members.map(({ id }) => id)])).toEqual([
    ['2025年3月', [1, 4]],
    ['2025年2月', [2]],
    ['未知时间', [3]],
  ])
})

test('ranges hold both of their ends, and what is new is never left out', () => {
  const created = (createTime: string, isCutOff?: Remind['isCutOff']) => remind({ createTime, isCutOff })
  const reminds = [
    created('2025-02-01 08:00:00', '1'),
    created('2025-03-03 23:59:00', ''),
    created('2025-04-01 02:00:00'),
  ]
  // One month back from 31 March would be 31 February, which rolls over to 3 March.
  const month = rangeOf(1, reminds, today)
  expect(month).toEqual({ startTime: '2025/3/3', endTime: '2025/3/31' })
  const kept = (choices: Partial<ReturnType<typeof noChoices>>) =>
    filterRecords(reminds, { ...noChoices(), timeDate: rangeOf(0, reminds, today), ...choices }, today).map((each) =>
      reminds.indexOf(each),
    )
  // The record of 3 March, 23:59, lies on the first day and is kept. So is the one of 1 April,
  // though it is later than the end, as the range reaches today. The newest comes first.
  expect(kept({ timeDate: month })).toEqual([2, 1])
  expect(kept({ isCreateTime: false })).toEqual([0, 1, 2])
  // Status 0 keeps the record with an empty `isCutOff`, but not the one where it is undefined.
  expect(kept({ isStatus: 0 })).toEqual([1])
  expect(kept({ isStatus: 1 })).toEqual([0])
  // A range that ends before today does leave out the April record.
  expect(kept({ timeDate: { startTime: '2025/2/1', endTime: '2025/3/2' } })).toEqual([0])

  // An end moved past the other one swaps places with it, so the start never lies after the end.
  expect(withEnd(month, 'startTime', '2025/4/2')).toEqual({ startTime: '2025/3/31', endTime: '2025/4/2' })
  expect(withEnd(month, 'endTime', '2025/2/2')).toEqual({ startTime: '2025/2/2', endTime: '2025/3/3' })
  // A malformed range falls back to the default, while the valid status beside it is kept.
  expect(readChoices({ isStatus: 1, timeDate: { startTime: 'x' } })).toEqual({ ...noChoices(), isStatus: 1 })
})

test('three months of dots end today', () => {
  const clockList = [
    { id: 1, remindId: 1, clockDate: '2025-03-01', clockTime: '08:00', createTime: '2025-03-01 08:10:00' },
  ]
  const months = dotMonths([adherenceOf(remind({ clockList }))], '2025-03-03')
  expect(months.map(({ label, days }) => [label, days.length])).toEqual([
    [1, 31],
    [2, 28],
    [3, 31],
  ])
  // 1 March was recorded, 2 March was not. The 3rd is today and its dose is still open, so it is
  // no miss; the 4th is yet to come.
  expect(months[2]!.days.slice(0, 4)).toEqual(['perfect', 'miss', 'none', 'none'])
})
