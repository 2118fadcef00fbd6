import { describe, expect, it } from 'vitest'
import type { Remind, RemindTakeTime } from '@/contract/remind.ts'
import { adherenceOf } from './adherence.ts'
import { daySchedule, type DayRules } from './daySchedule.ts'
import { evaluateDay } from './dayStatus.ts'
import { makeupSlots } from './doseClock.ts'
import { takenBackDose } from './dueDays.ts'
import { remindStatuses } from './monthStatus.ts'
import { calendarRules, memberDayRules } from './screenRules.ts'
import type { TzAdapter } from './tzAdapter.ts'

/** A plan is changed on Monday the 10th at 10:00. On Wednesday the 5th and that morning its first dose was taken. */
const today = '2025-03-10'
const taken = ['2025-03-05', today]
const days = Array.from({ length: 16 }, (_, at) => `2025-03-${String(at + 1).padStart(2, '0')}`)
const entry = (takeTime: string, dose: string, createTime: string): RemindTakeTime => ({ takeTime, dose, createTime })
const first = entry('08:00;20:00', '1', '2025-03-01 00:00:00')
const again = [first, entry('08:00;20:00', '1', `${today} 10:00:00`)]

const remind = (fields: Partial<Remind>) =>
  ({
    id: 1,
    takeTime: '08:00;20:00',
    dose: '1',
    remindTime: '2025-03-01',
    remindTimeEnd: '2036-03-01',
    takeUser: 5,
    createTime: '2025-03-01 07:00:00',
    remindTakeTimeList: [first],
    clockList: taken.map((clockDate, at) => ({
      id: at + 1,
      remindId: 1,
      clockDate,
      clockTime: '08:00',
      createTime: `${clockDate} 08:05:12`,
    })),
    ...fields,
  }) as Remind

const screens: Record<string, DayRules> = {
  home: {},
  member: memberDayRules,
  month: calendarRules,
}
const slotsOn = (record: Remind, day: string, rules: DayRules = {}, tz?: TzAdapter) =>
  daySchedule([record], day, tz, rules).cards.flatMap(({ takeTimeList }) => takeTimeList)

const kinds: [string, Partial<Remind>][] = [
  ['every day', {}],
  ['on Saturdays', { repeatWeekFrequency: '["六"]' }],
  ['every third day', { repeatFrequency: 2 }],
  ['in a cycle', { executeFrequency: 2, repeatFrequency: 5 }],
  ['from a later day on', { remindTime: '2025-03-12' }],
  ['from an earlier day on', { remindTime: '2025-02-01' }],
]

describe.each(kinds)('a plan that is due %s since today', (_, fields) => {
  const changed = remind({ ...fields, remindTakeTimeList: again })

  it.each(Object.entries(screens))('shows what was taken, and nothing as missed before: %s', (_name, rules) => {
    for (const day of days.filter((each) => each < today)) {
      const slots = slotsOn(changed, day, rules).map(({ newTime, isSelect }) => [newTime, isSelect])
      expect(slots, day).toEqual(taken.includes(day) ? [['08:00', true]] : [])
    }
    expect(slotsOn(changed, today, rules).find(({ newTime }) => newTime === '08:00')?.isSelect).toBe(true)
  })

  it('counts nothing as missed in marks and figures', () => {
    const [statuses, on] = [remindStatuses(changed, days), adherenceOf(changed)]
    for (const [at, day] of days.entries()) {
      if (day >= today) break
      const isTaken = taken.includes(day)
      expect(evaluateDay([changed], day, new Date(`${today}T12:00`)).dayStatus, day).toBe(isTaken ? 1 : -1)
      expect(statuses[at], day).toBe(isTaken ? 1 : undefined)
      expect(on(day), day).toEqual(isTaken ? { planned: 1, taken: 1, punctual: 1 } : undefined)
    }
  })
})

it.each<[string, Partial<Remind>]>([
  [
    'other times',
    { takeTime: '09:00;21:00', remindTakeTimeList: [first, entry('09:00;21:00', '1', `${today} 10:00:00`)] },
  ],
  ['fewer times', { takeTime: '20:00', remindTakeTimeList: [first, entry('20:00', '1', `${today} 10:00:00`)] }],
  ['another dose', { dose: '2', remindTakeTimeList: [first, entry('08:00;20:00', '2', `${today} 10:00:00`)] }],
  ['an end before it', { remindTimeEnd: '2025-03-04' }],
  ['an hour at which it begins', { remindTime: '2025-03-05', remindTimeTime: '12:00' }],
  ['another repeat that nobody has dated', { repeatWeekFrequency: '["六"]' }],
  ['other times that nobody has dated', { takeTime: '10:00', remindTakeTimeList: [] }],
])('what was taken stays after %s', (_, fields) => {
  for (const rules of Object.values(screens)) {
    for (const day of taken)
      expect(
        slotsOn(remind(fields), day, rules).filter(({ isSelect }) => isSelect),
        day,
      ).toHaveLength(1)
  }
})

it.each([
  ['three when only two are left', ['08:00', '12:00', '20:00'], '08:00;20:00'],
  ['two when only the later one is left', ['07:30', '08:00'], '08:00'],
])('doses that were taken stay %s', (_, times, takeTime) => {
  const clockList = times.map((clockTime, at) => ({
    id: at + 1,
    remindId: 1,
    clockDate: today,
    clockTime,
    createTime: `${today} 09:00:1${at}`,
  }))
  const remindTakeTimeList = [
    entry(times.join(';'), '1', '2025-03-01 00:00:00'),
    entry(takeTime, '2', `${today} 10:00:00`),
  ]
  const slots = slotsOn(remind({ takeTime, dose: '2', clockList, remindTakeTimeList }), today)
  expect(slots.map(({ newTime, isSelect, dose }) => [newTime, isSelect, dose])).toEqual(
    times.map((time) => [time, true, '1']),
  )
})

it('other changes of times and doses date no repeat, wherever the times have travelled', () => {
  const remindTakeTimeList = [
    { takeTime: '08:00;20:00', createTime: '2025-03-01 00:00:00' },
    entry('08:00;20:00', '1', '2025-03-02 10:00:00'),
    entry('08:00;20:00', '2', '2025-03-02 10:00:01'),
    entry('20:00;08:00', '2', '2025-03-06 10:00:00'),
    entry('08:00;20:00', '2', '2025-03-08 10:00:00'),
  ]
  const missed = days.flatMap((day) =>
    day < today ? makeupSlots(daySchedule([remind({ remindTakeTimeList })], day).cards) : [],
  )
  expect(missed).toHaveLength(17)
})

describe('a change of days that was taken back on the same day', () => {
  const same = (createTime: string, dose = '1') => entry('08:00;20:00', dose, createTime)
  const undone = [...again, same(`${today} 10:01:00`, takenBackDose('1')), same(`${today} 10:01:01`)]
  const missedUntil = (history: RemindTakeTime[]) =>
    days.filter(
      (day) => day < today && makeupSlots(daySchedule([remind({ remindTakeTimeList: history })], day).cards).length > 0,
    )

  it('leaves the past as it was', () => {
    expect(missedUntil(undone)).toEqual(missedUntil([first]))
    const changed = remind({ remindTakeTimeList: undone })
    expect(slotsOn(changed, today)).toEqual(slotsOn(remind({}), today))
    expect(days.map(adherenceOf(changed))).toEqual(days.map(adherenceOf(remind({}))))
    expect(remindStatuses(changed, days)).toEqual(remindStatuses(remind({}), days))
  })

  it('takes back neither an earlier change nor the next one', () => {
    expect(missedUntil([...undone, same(`${today} 10:02:00`)])).toEqual([])
    const earlier = same('2025-03-07 10:00:00')
    expect(missedUntil([first, earlier, ...undone.slice(1)])).toEqual(['2025-03-07', '2025-03-08', '2025-03-09'])
  })
})

it('a change on the evening before, by the clock of a phone in New York, leaves its day alone', () => {
  process.env.TZ = 'America/New_York'
  const changed = remind({
    remindTakeTimeList: again.map((each) => ({ ...each, createTime: each.createTime.replace('10 10', '11 10') })),
  })
  expect(slotsOn(changed, today).map(({ isSelect }) => isSelect)).toEqual([true, false])
})
