/*
 * Checks how the take times of a day are added, moved, removed, counted and read from records,
 * with the doses staying beside them. Two builders make the forms, one with a single dose and one
 * with a dose for each time, and the cases pass these through the rules and compare the returned
 * lists. Order matters throughout: doses are matched by place first, and only then are the times
 * sorted.
 */
import { expect, test } from 'vitest'
import * as rules from './takeTimes.ts'
import type { TakeTimes } from './takeTimes.ts'

const one = (takeTimeList: string[], dose = '1'): TakeTimes => ({
  takeTimeList,
  isSameDose: true,
  takeDoseList: [],
  dose,
})
/**
 * The object's keys keep the order in which they are written, so a case has to name its times in
 * the order it expects.
 */
const each = (doses: Record<string, number>): TakeTimes => ({
  takeTimeList: Object.keys(doses),
  isSameDose: false,
  takeDoseList: Object.entries(doses).map(([time, value]) => ({ time, value })),
  dose: '',
})
const { unsetTime } = rules

// Usual times are tried in turn and need two hours to each neighbour. With 06:30, 13:00 and 21:00,
// 08:15 is 105 minutes from the first, 12:15 is 45 from the second and 19:15 is 105 from the
// third, so the time stays unset and goes last.
test.each([
  ['the next usual time takes its place in the day', ['08:15', '19:15'], ['08:15', '12:15', '19:15'], '12:15'],
  [
    'with none left the user has to choose',
    ['08:15', '12:15', '19:15'],
    ['08:15', '12:15', '19:15', unsetTime],
    unsetTime,
  ],
  ['none comes close to one that is there', ['08:00', '18:00'], ['08:00', '12:15', '18:00'], '12:15'],
  ['nor do they where the day ends', ['06:30', '13:00', '21:00'], ['06:30', '13:00', '21:00', unsetTime], unsetTime],
])('adding a time: %s', (_, before, after, added) => {
  expect(rules.addTakeTime(one(before))).toMatchObject({ takeTimeList: after, added })
})

// Runs through all pairs of half hours, for both kinds, because a stored reminder fills its places
// from other usual times.
test.each([undefined, 'stored'] as const)('whatever the times are, an added one is two hours from each: %s', (kind) => {
  const minute = (time: string) => Number(time.slice(0, 2)) * 60 + Number(time.slice(3))
  const isNear = (time: string) => (other: string) => {
    const gap = Math.abs(minute(time) - minute(other))
    // Measures the shorter way round the clock: 23:30 and 00:30 differ by 1380 minutes, yet lie
    // only 60 apart.
    return other !== time && other !== unsetTime && Math.min(gap, 1440 - gap) < 120
  }
  const near: string[] = []
  const halfHours = Array.from({ length: 48 }, (_, at) => `${String(at >> 1).padStart(2, '0')}:${at % 2 ? '30' : '00'}`)
  for (const first of halfHours) {
    for (const second of halfHours) {
      // Two equal half hours collapse into one time, so lists with a single given time are covered
      // as well.
      const given = [...new Set([first, second])]
      const { takeTimeList } = rules.takeCountConfirm({ ...one(given), kind }, { count: 4 })
      // Given times may lie close together, since the user chose them; only the filled-in ones
      // must keep the distance.
      const added = takeTimeList.filter((time) => time !== unsetTime && !given.includes(time))
      // Places without a free usual time must still be there as unset ones, hence the check for
      // four entries.
      if (takeTimeList.length !== 4 || added.some((time) => takeTimeList.some(isNear(time))))
        near.push(takeTimeList.join())
    }
  }
  expect(near).toEqual([])
})

test('each dose stays beside its time', () => {
  const form = each({ '08:00': 1, '12:00': 2, '20:00': 3 })
  // The dose 1 moves with its time from the first place to the second.
  expect(rules.changeTakeTime(form, 0, '13:00')?.takeDoseList).toEqual(
    each({ '12:00': 2, '13:00': 1, '20:00': 3 }).takeDoseList,
  )
  expect(rules.removeTakeTime(form, 1).takeDoseList).toEqual(each({ '08:00': 1, '20:00': 3 }).takeDoseList)
  expect(rules.addTakeTime(form).takeDoseList.at(-1)).toEqual({ time: unsetTime, value: 0 })
  expect(rules.changeTakeTime(form, 0, '20:00')).toBeNull()
  // An entry's own time is no duplicate, so confirming it unchanged is accepted.
  expect(rules.changeTakeTime(form, 0, '08:00')).not.toBeNull()
})

// Known times win over the count: seven with a repeated 08:15 leave six. A count that is no number
// becomes 0 and keeps the whole list. For the take after midnight the doses "1;2" are paired
// before sorting, so 06:15 gets 0 and 08:15 keeps 1.
test.each<[string, TakeTimes, rules.TakeCount, Partial<TakeTimes>]>([
  ['fewer keep the first', one(['08:00', '12:00', '20:00']), { count: 2 }, { takeTimeList: ['08:00', '12:00'] }],
  ['more are the usual ones', one(['08:00']), { count: 3 }, { takeTimeList: ['08:00', '12:15', '19:15'] }],
  ['the same number changes nothing', one(['08:00', unsetTime]), { count: 2 }, { takeTimeList: ['08:00', unsetTime] }],
  ['no number changes nothing', one(['08:00']), { count: 'x' }, { takeTimeList: ['08:00'] }],
  [
    'a time that comes back after a day is there once',
    one([]),
    { count: 7, times: ['08:15', '12:15', '16:15', '20:15', '00:15', '04:15', '08:15'] },
    { takeTimeList: ['00:15', '04:15', '08:15', '12:15', '16:15', '20:15'], dose: '1' },
  ],
  [
    'nine at most',
    one([]),
    { count: 12, times: Array.from({ length: 12 }, (_, hour) => `${hour + 10}:00`) },
    { takeTimeList: Array.from({ length: 9 }, (_, hour) => `${hour + 10}:00`) },
  ],
  [
    'of one dose only the first time is sure',
    one(['08:00', '20:00'], '2'),
    { count: 2, isSame: false },
    {
      isSameDose: false,
      dose: '',
      takeDoseList: [
        { time: '08:00', value: 2 },
        { time: '20:00', value: 0 },
      ],
    },
  ],
  [
    'a take after midnight is the last one, not the first',
    each({ '08:15': 1, '19:15': 2 }),
    { count: 3, times: ['08:15', '19:15', '06:15'] },
    {
      takeDoseList: [
        { time: '06:15', value: 0 },
        { time: '08:15', value: 1 },
        { time: '19:15', value: 2 },
      ],
    },
  ],
  [
    'several doses are no one dose',
    each({ '08:00': 1, '20:00': 2 }),
    { count: 2, isSame: true },
    { dose: '', takeDoseList: [] },
  ],
])('changing the count: %s', (_, form, wanted, expected) => {
  expect(rules.takeCountConfirm(form, wanted)).toMatchObject(expected)
})

// Doses beyond the two times are dropped, and an empty place after ";" counts as 0.
test.each<[string | number | undefined, string, boolean, (number | string)[]]>([
  ['1.5', '1.5', true, []],
  [2, '2', true, []],
  [undefined, '', true, []],
  ['1;0.5;2', '', false, [1, 0.5]],
  ['1;', '', false, [1, 0]],
])('a dose %j from a record', (dose, text, isSameDose, values) => {
  const read = rules.readDose(['08:00', '20:00'], dose)
  expect([read.dose, read.isSameDose, read.takeDoseList.map(({ value }) => value)]).toEqual([text, isSameDose, values])
})

test('times from records come in one form', () => {
  // Seconds are cut and hours padded before duplicates are sought, so "8:05" and "08:05" become
  // one entry; blank and unreadable parts drop out.
  expect(rules.readTakeTimes('19:15:00;8:05;;08:05;-- : --;x')).toEqual(['08:05', '19:15'])
})
