/*
 * Checks how the doses recorded for a calendar day are counted against the plan and summed into
 * one mark. Small helpers build clock-ins and a reminder with two daily doses; adherenceOf turns
 * the reminder, with an optional time zone state, into a function that judges a date, and dayMark
 * combines such results. The first table covers the counting, the later tests which plan, period
 * and clock apply to a day.
 */
import { afterEach, describe, expect, it, test } from 'vitest'
import type { Remind } from '@/contract/remind.ts'
import { adherenceOf, countPunctualPairs, dayMark } from './adherence.ts'

const zone = process.env.TZ
afterEach(() => void (process.env.TZ = zone))

const day = '2025-03-05'
/** "08:00@08:20": the dose of 08:00 was taken at 08:20, by default on its day */
const clocks = (names: string, clockDate = day) =>
  names
    .split(' ')
    .filter(Boolean)
    .map((name, id) => {
      // A short time gets the day and ten seconds, so "08:30" becomes 08:30:10 and still has to
      // count as 30 minutes late. A full date is written with "T" because spaces separate the
      // doses.
      const [clockTime = '', taken = ''] = name.split('@')
      return {
        id,
        remindId: 1,
        clockDate,
        clockTime,
        createTime: taken.length > 8 ? taken.replace('T', ' ') : `${clockDate} ${taken}:10`,
      }
    })
const remind = (fields: Partial<Remind> = {}) =>
  ({
    id: 1,
    takeTime: '08:00;20:00',
    createTime: '2025-03-01 07:00:00',
    remindTime: '2025-03-01',
    takeUser: 5,
    ...fields,
  }) as Remind
const judge = (fields: Partial<Remind>, date = day) => adherenceOf(remind(fields))(date)

// The numbers are planned, taken and punctual. "ontime" means that all doses were taken but not
// all punctually, "late" that some are missing. With 08:00 and 08:30 due, a clock-in at 08:10 is
// near both but serves one, hence 2 1 1.
test.each<[string, takeTime: string, taken: string, numbers: string, mark: string]>([
  ['late in the evening', '08:00;20:00', '08:00@08:20 20:00@21:00', '2 2 1', 'ontime'],
  ['exactly 30 minutes', '08:00', '08:00@08:30', '1 1 1', 'perfect'],
  ['31 minutes', '08:00', '08:00@08:31', '1 1 0', 'ontime'],
  ['one clock-in serves one take time', '08:00;08:30', '08:00@08:10', '2 1 1', 'late'],
  ['the second take time gets the next one', '08:00;08:20', '08:00@08:10 08:20@08:40', '2 2 2', 'perfect'],
  ['the same dose twice', '08:00;20:00', '08:00@08:00 08:00@08:05', '2 1 1', 'late'],
  ['more than was due', '08:00', '08:00@08:00 09:00@09:00', '1 1 1', 'perfect'],
  ['midnight is a border', '23:50', '23:50@00:10', '1 1 0', 'ontime'],
  ['made up the next morning at the same hour', '08:00', '08:00@2025-03-06T08:05:00', '1 1 0', 'ontime'],
  ['taken soon, but after midnight', '23:45', '23:45@2025-03-06T00:05:00', '1 1 1', 'perfect'],
  ['nothing', '08:00;20:00', '', '2 0 0', 'miss'],
])('%s', (_, takeTime, taken, numbers, mark) => {
  const on = judge({ takeTime, clockList: clocks(taken) })!
  expect([on.planned, on.taken, on.punctual].join(' ')).toBe(numbers)
  expect(dayMark([on], false)).toBe(mark)
})

test('on equal distances the earlier clock-in is used up', () => {
  // 480 is 10 away from both 470 and 490. Pairing it with 470 leaves 490 for 505, 15 apart;
  // pairing it with 490 would leave 470, which is 35 from 505 and beyond the limit.
  expect(countPunctualPairs([470, 490], [480, 505])).toBe(2)
})

describe('a day', () => {
  it('is judged by the take times that were valid then', () => {
    // An entry applies from its createTime on: 5 March has one dose, while 7 March has two, of
    // which one was taken.
    const remindTakeTimeList = [
      { takeTime: '08:00', createTime: '2025-03-01 07:00:00' },
      { takeTime: '08:00;20:00', createTime: '2025-03-06 12:00:00' },
    ]
    const clockList = [...clocks('08:00@08:00'), ...clocks('08:00@08:00', '2025-03-07')]
    const on = adherenceOf(remind({ remindTakeTimeList, clockList }))
    expect(['2025-03-05', '2025-03-07'].map((date) => dayMark([on(date)], false))).toEqual(['perfect', 'late'])
  })

  it('keeps a dose in time whose time was edited after it was taken', () => {
    const remindTakeTimeList = [
      { takeTime: '08:00', createTime: '2025-03-01 07:00:00' },
      { takeTime: '10:00', createTime: `${day} 09:00:05` },
    ]
    // Measured against the new time of 10:00, the clock-in at 08:05 would be 115 minutes early.
    expect(judge({ takeTime: '10:00', remindTakeTimeList, clockList: clocks('08:00@08:05') })).toMatchObject({
      planned: 1,
      taken: 1,
      punctual: 1,
    })
  })

  it('counts no dose from before the first one or after the end', () => {
    // The start at 12:00 leaves only the 20:00 dose on 1 March. The end at 9:30 on 6 March,
    // written without leading zeros, leaves only 08:00 there and overrides the planned end in
    // 2036.
    const stopped = {
      isCutOff: 1,
      remindTimeTime: '12:00',
      remindTimeEnd: '2036-03-01',
      remindFeedbackList: [{ effectStatus: '1', recordStatus: '0', takePeriodEnd: '2025-3-6 9:30:00' }],
    } as Partial<Remind>
    const planned = ['2025-02-28', '2025-03-01', '2025-03-05', '2025-03-06', '2025-03-07'].map(
      (date) => judge(stopped, date)?.planned,
    )
    expect(planned).toEqual([undefined, 1, 2, 1, undefined])
  })

  it('of a pause counts like any other', () => {
    expect(judge({ isPause: 1, remindPauseRecordList: [{ createTime: '2025-03-03 10:00:00' }] })).toMatchObject({
      planned: 2,
      taken: 0,
    })
  })

  it('that asks for nothing has no mark, and today none before its first dose', () => {
    expect(judge({ repeatFrequency: 2 })).toBeUndefined()
    expect(dayMark([undefined], false)).toBe('none')
    // While the day still runs, untaken doses give no mark instead of "miss"; one clock-in is
    // enough to bring a mark.
    expect(dayMark([judge({})], true)).toBe('none')
    expect(dayMark([judge({ clockList: clocks('08:00@08:00') })], true)).toBe('late')
  })

  it('is marked by the doses of all its reminders together', () => {
    const done = judge({ clockList: clocks('08:00@08:00 20:00@20:00') })
    expect(dayMark([done, undefined, judge({})], false)).toBe('late')
  })

  // lastDeltaMin is how many minutes the home clock was ahead of the place visited. Plans and
  // clock-ins are kept in home time: with 780, the 20:00 dose in New York falls at 09:00 the next
  // morning, yet belongs to the day before.
  const tokyo = { on: false, deltaMin: 0, lastDeltaMin: -60 }
  const newYork = { on: false, deltaMin: 0, lastDeltaMin: 780 }
  const newYorkInSummer = { on: false, deltaMin: 0, lastDeltaMin: 720 }
  it.each([
    ['in New York', newYork, '21:00;09:00', '21:00@21:05 09:00@2025-03-06T09:05:00', 2],
    ['there in summer', newYorkInSummer, '20:00;08:00', '20:00@20:05 08:00@2025-03-06T08:05:00', 2],
    ['an hour late there', newYork, '21:00;09:00', '21:00@22:05 09:00@2025-03-06T10:05:00', 0],
    ['in Tokyo', tokyo, '07:00;19:00', '07:00@07:05 19:00@19:05', 2],
    ['where nothing tells of the moved times', newYork, '', '21:00@21:05 09:00@2025-03-06T09:05:00', 2],
    ['at home, the next morning', newYork, '08:00;20:00', '08:00@2025-03-06T08:05:00 20:00@20:05', 1],
  ])('after a journey is judged by the clock that it had: %s', (_, tz, takeTime, taken, punctual) => {
    const remindTakeTimeList = takeTime
      ? [
          { takeTime, createTime: '2025-03-03 07:00:00' },
          { takeTime: '08:00;20:00', createTime: '2025-03-10 07:00:00' },
        ]
      : []
    const on = adherenceOf(remind({ remindTakeTimeList, clockList: clocks(taken) }), tz)
    expect(on(day)).toEqual({ planned: 2, taken: 2, punctual })
  })

  it('of a zone that the traveller has left since is judged by its clock', () => {
    const at = (day: string) => ({ applyDate: day, applyTime: Date.parse(`${day}T08:00+08:00`) })
    const newYorkBefore = { deltaMin: 780, lastDeltaMin: 0, ...at('2025-03-03') }
    // 5 March lies between the two changes, so the 780 of the past stay must apply, not the
    // current 960.
    const tz = { on: true, deltaMin: 960, lastDeltaMin: 780, ...at('2025-03-10'), pastStays: [newYorkBefore] }
    const remindTakeTimeList = [
      { takeTime: '08:00;20:00', createTime: '2025-03-01 07:00:00' },
      { takeTime: '21:00;09:00', createTime: '2025-03-03 08:00:00' },
      { takeTime: '00:00;12:00', createTime: '2025-03-10 08:00:00' },
    ]
    const clockList = clocks('21:00@21:05 09:00@2025-03-06T09:05:00')
    const on = adherenceOf(remind({ takeTime: '00:00;12:00', remindTakeTimeList, clockList }), tz)
    expect(on(day)).toEqual({ planned: 2, taken: 2, punctual: 2 })
  })

  it('abroad compares by the clock of the phone', () => {
    process.env.TZ = 'America/Los_Angeles'
    // 8:00 there is midnight for the server: ten minutes early is still the day before.
    const tz = { on: true, deltaMin: 960, lastDeltaMin: 0, applyDate: '2025-03-01' }
    // In server time 23:50 and 00:00 of 5 March are almost a day apart. Moved back by 960 minutes,
    // the clock-in is at 07:50 and the dose at 08:00, both on 5 March.
    const on = adherenceOf(remind({ takeTime: '00:00', clockList: clocks('00:00@2025-03-05T23:50:00') }), tz)
    expect(on(day)).toEqual({ planned: 1, taken: 1, punctual: 1 })
  })
})
