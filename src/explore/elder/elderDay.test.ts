/*
 * Checks the pure rules of the elder screen's day: which part a dose belongs to, how doses are
 * ordered and worded, what the stock says and which doses nothing calls for. `card` builds the
 * day's card from a reminder, entriesOf turns cards into entries, and the other rules are asked
 * about those with a given time.
 */
import { expect, test } from 'vitest'
import type { DayCard } from '@/domain/daySchedule.ts'
import { dayCard } from '@/domain/daySchedule.ts'
import { serverTime } from '@/domain/doseClock.ts'
import type { Remind } from '@/contract/remind.ts'
import { entriesOf, isDropped, isOfLastNight, levelOf, sortedAnew, stockHint, whenText } from './elderDay.ts'

const day = '2026-05-04'
/**
 * The plan is made at midnight, so no dose counts as earlier than the plan unless a test changes
 * createTime.
 */
const card = (fields: Partial<Remind>): DayCard =>
  dayCard(
    {
      id: 1,
      medicineName: '钙片',
      takeTime: '08:00',
      dose: '1',
      unit: '片',
      remindTime: day,
      createTime: `${day} 00:00:00`,
      ...fields,
    } as Remind,
    day,
  )!

test.each([
  ['02:59', 3],
  ['03:00', 1],
  ['09:59', 1],
  ['10:00', 2],
  ['14:59', 2],
  ['15:00', 3],
])('%s belongs to part %i', (time, level) => {
  const [hour, minute] = time.split(':').map(Number)
  expect(levelOf(hour! * 60 + minute!)).toBe(level)
})

test('doses come by their time with their own amounts; what is taken goes last', () => {
  const taken = card({
    id: 2,
    takeTime: '07:00',
    clockList: [{ id: 1, remindId: 2, clockDate: day, clockTime: '07:00', createTime: `${day} 07:00:00` }],
  })
  const entries = entriesOf([card({ takeTime: '12:00;08:00', dose: '2;1' }), taken])
  expect(entries.map(({ slot }) => [slot.newTime, slot.planDose])).toEqual([
    ['07:00', '1'],
    ['08:00', '1'],
    ['12:00', '2'],
  ])
  // At 09:00 the open doses keep their order by time, and the taken one of 07:00 follows.
  expect(sortedAnew(entries, new Date(2026, 4, 4, 9)).map(({ slot }) => slot.newTime)).toEqual([
    '08:00',
    '12:00',
    '07:00',
  ])
})

// Midnight is minute 0, below 180. Until 02:59 it is still tonight's; from 03:00 it sorts behind
// the evening.
test.each([
  ['02:59', false, '晚上 00:00', ['00:00', '16:00', '22:00']],
  ['03:00', true, '昨夜 00:00', ['16:00', '22:00', '00:00']],
  ['15:10', true, '昨夜 00:00', ['16:00', '22:00', '00:00']],
])('at %s a dose of midnight is one of last night: %s', (time, isOver, text, order) => {
  const now = new Date(`${day}T${time}`)
  const entries = entriesOf([card({ takeTime: '00:00;16:00;22:00' })])
  expect([isOfLastNight(entries[0]!, now), whenText(entries[0]!, now)]).toEqual([isOver, text])
  expect(sortedAnew(entries, now).map(({ slot }) => slot.newTime)).toEqual(order)
})

// Days are rounded down: 10 / 3 gives 3, 5 / 3 gives 1, 2 / 3 less than one. Zero with threshold 0
// counts as never entered.
test.each([
  [10, '还剩约 3 天', false],
  [5, '还剩约 1 天', true],
  [2, '还剩约 不足 1 天', true],
  [0, '药已用完', true],
  [0, undefined, undefined, 0],
  [null, undefined, undefined],
])('a stock of %s at 3 a day: %s', (medicineCount, text, isLow, medicineThreshold = 3) => {
  const hint = stockHint(card({ takeTime: '08:00;12:00;20:00', medicineCount, medicineThreshold } as Partial<Remind>))
  expect([hint?.text, hint?.isLow]).toEqual([text, isLow])
})

// The limit is three hours: made at 21:10, the plan drops 08:00 but keeps 19:00; made at 10:59, it
// is 2:59 late and keeps both.
test.each([
  ['21:10', day, ['08:00']],
  ['10:59', day, []],
  // It was taken before.
  ['21:10', '2026-05-03', []],
  // The phone's clock is behind.
  ['23:00', day, []],
])('a plan made at %s, which begins on %s, calls for no dose long before', (made, remindTime, dropped) => {
  const createTime = serverTime(new Date(`${day}T${made}`))
  const entries = entriesOf([card({ takeTime: '08:00;19:00', createTime, remindTime })])
  const now = new Date(`${day}T21:15`)
  expect(entries.filter((entry) => isDropped(entry, now)).map(({ slot }) => slot.newTime)).toEqual(dropped)
})
