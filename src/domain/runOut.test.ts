/*
 * Checks the stock forecast on fixed dates, then which reminders count as plans of a medicine, and
 * how near an expiry date is. Partial reminders are filled up by `remind`, turned into dose plans
 * together and walked from the same Wednesday, so no result depends on the clock. `endOf` gives
 * the last day covered in full, `traceOf` the day-by-day list behind it, which may end a day
 * later.
 */
import { describe, expect, test } from 'vitest'
import type { Remind } from '@/contract/remind.ts'
import { addDays } from './days.ts'
import { expiryClass, expiryState } from './expiry.ts'
import { arePaused, plansByMedicine, plansOf } from './plans.ts'
import { buildDosePlans, getMedicineEndDate, getMedicineEndDateTrace } from './runOut.ts'

/** A Wednesday. */
const today = '2025-03-05'
/**
 * By default 1.5 at each of two take times, so 3 a day, begun before today. A field given as
 * undefined replaces its default as well.
 */
const remind = (fields: Partial<Remind> = {}) =>
  ({ id: 1, medicineId: 7, takeTime: '08:00;20:00', dose: '1.5', remindTime: '2025-03-01', ...fields }) as Remind

/**
 * All reminders go in together, because whether one ends at its end date depends on the others.
 * `plansOf` is not asked here.
 */
const endOf = (stock: number | string, ...reminds: Partial<Remind>[]) =>
  getMedicineEndDate(today, stock, buildDosePlans(reminds.map(remind)))
const traceOf = (stock: number | string, ...reminds: Partial<Remind>[]) =>
  getMedicineEndDateTrace(today, stock, buildDosePlans(reminds.map(remind)))

describe('the last day that the stock covers', () => {
  // The cycle from 2 March rests on the 4th and 7th, so 3 tablets go on the 5th, 6th and 8th. The
  // 99,999 tablets outlast the forecast of 3650 days, whose last day is 3649 after today.
  test.each<[string, number | string, string, ...Partial<Remind>[]]>([
    ['two days at 3 a day', 6, '2025-03-06', {}],
    ['a rest does not do for a third day', 7, '2025-03-06', {}],
    ['0.4 a day, three days of 1.2', '1.2', '2025-03-07', { takeTime: '08:00', dose: '0.4' }],
    ['an amount for each take time', 6, '2025-03-06', { dose: '1;2' }],
    [
      'two reminders add up: 1 a day, and 2 more on Mondays',
      8,
      '2025-03-10',
      { takeTime: '08:00', dose: 1 },
      { takeTime: '08:00', dose: 2, repeatWeekFrequency: '["一"]' },
    ],
    [
      'a cycle of 2 days and 1 of rest, due on its fourth day',
      3,
      '2025-03-08',
      { takeTime: '08:00', dose: 1, executeFrequency: 2, repeatFrequency: 1, remindTime: '2025-03-02' },
    ],
    [
      'every third day from today',
      3,
      '2025-03-11',
      { takeTime: '08:00', dose: 1, repeatFrequency: 2, remindTime: today },
    ],
    [
      'empty weekdays and 0 rest days restrict nothing',
      6,
      '2025-03-06',
      { repeatWeekFrequency: '[]', repeatFrequency: 0, executeFrequency: 1 },
    ],
    ['begins next week', 3, '2025-03-12', { remindTime: '2025-03-12' }],
    ['a paused one uses up nothing', 6, '2025-03-06', {}, { isPause: '1' }],
    ['longer than anybody can tell', 99_999, addDays(today, 3649), { takeTime: '08:00', dose: 1 }],
  ])('%s', (_, stock, endDate, ...reminds) =>
    expect(endOf(stock, ...reminds)).toMatchObject({ endDate, endFailReason: '' }),
  )

  // By 12:00 only the first amount is due, so today takes 1. Of 4, the 3 left cover tomorrow; of
  // 3, the 2 left don't, and the end is no longer after the plan's.
  test('the last day of a plan counts the doses until its end time; then it goes on, and says so', () => {
    const plan = { dose: '1;2', remindTimeEnd: today, remindTimeEndTime: '12:00:00' }
    expect(endOf(4, plan)).toEqual({ endDate: '2025-03-06', planEndDate: today, endFailReason: '' })
    expect(endOf(3, plan)).toMatchObject({ endDate: today, planEndDate: '' })
  })

  // From today the stages need 3 × 6 = 18, 2 × 3 = 6 and then 1 a day. The last has no follower,
  // so its end on the 12th doesn't stop it.
  const taper: Partial<Remind>[] = [
    { takeTime: '08:00', dose: 6, remindTimeEnd: '2025-03-07' },
    { takeTime: '08:00', dose: 3, remindTime: '2025-03-08', remindTimeEnd: '2025-03-09 23:59:59' },
    { takeTime: '08:00', dose: 1, remindTime: '2025-03-10', remindTimeEnd: '2025-03-12' },
  ]
  // A stage beginning on the last day of the one before adds to it on that day: 6 + 6 + 9, then 3
  // on the 8th, makes 24. Without a follower the first stage still takes 6 on the 8th.
  test.each<[string, number, string, ...Partial<Remind>[]]>([
    ['each stage takes the place of the one before, and the last goes on', 18 + 6 + 5, '2025-03-14', ...taper],
    [
      'a day between two stages uses up nothing',
      18 + 2,
      '2025-03-10',
      taper[0]!,
      { ...taper[2], remindTime: '2025-03-09' },
    ],
    [
      'a stage that begins on the last day',
      18 + 3 + 3,
      '2025-03-08',
      taper[0]!,
      { ...taper[1], remindTime: '2025-03-07' },
    ],
    [
      'another person follows nobody',
      18 + 7,
      '2025-03-08',
      taper[0]!,
      { ...taper[2], remindTime: '2025-03-08', takeUser: 2 },
    ],
    ['a paused stage follows none', 18 + 6, '2025-03-08', taper[0]!, { ...taper[1], isPause: 1 }],
    ['a plan beside it does not follow it', 21 + 7, '2025-03-08', taper[0]!, { takeTime: '20:00', dose: 1 }],
  ])('a tapering course: %s', (_, stock, endDate, ...reminds) => expect(endOf(stock, ...reminds).endDate).toBe(endDate))

  // A dose that can't be read makes the need NaN, which ends the walk but isn't above 0, so no
  // reason is given. A dose of 0 walks through the whole forecast without a day of need.
  test.each([
    ['below zero', -2, '1', 'negative'],
    ['less than the next day needs', 1, '1', 'short'],
    ['nothing left', '', '1', 'short'],
    ['a dose that nobody can count', 30, '适量', ''],
    ['nothing is taken', 30, '0', ''],
  ])('no day is covered: %s', (_, stock, dose, endFailReason) =>
    expect(endOf(stock, { dose })).toEqual({ endDate: '', planEndDate: '', endFailReason }),
  )
})

describe('the calculation', () => {
  // For the same 7 tablets `endOf` stops at 6 March: the single one left is no full day, yet the
  // trace lists it.
  test('takes what is left on one more day', () => {
    expect(traceOf(7, {})).toEqual({
      endDate: '2025-03-07',
      planEndDate: '',
      days: 3,
      totalConsumed: 7,
      remainingStock: 0,
      dailyList: [
        { day: '2025-03-05', dose: 3, remain: 4 },
        { day: '2025-03-06', dose: 3, remain: 1 },
        { day: '2025-03-07', dose: 1, remain: 0 },
      ],
    })
  })

  // The 5th and 6th come before the first dose and are left out. The 10th is listed although
  // nothing remains, since a need of 0 is always covered; the walk stops at the 11th.
  test('lists days of rest after the first dose only', () => {
    const every = { takeTime: '08:00', dose: '1', repeatFrequency: 1, remindTime: '2025-03-07' }
    expect(traceOf(2, every).dailyList.map(({ day, dose }) => [day.slice(-2), dose])).toEqual([
      ['07', 1],
      ['08', 0],
      ['09', 1],
      ['10', 0],
    ])
  })

  test('is empty without stock', () => {
    expect(traceOf(0, {})).toMatchObject({ endDate: '', days: 0, totalConsumed: 0, remainingStock: 0, dailyList: [] })
    expect(traceOf(-2, {})).toMatchObject({ endDate: '', remainingStock: -2, dailyList: [] })
  })
})

// A paused reminder and one that ends today still belong to the plans; pausing is dealt with
// later, by `buildDosePlans`.
test('the plans of a medicine are its reminders that are neither over nor taken as needed', () => {
  const reminds = [
    remind({ id: 1 }),
    remind({ id: 2, medicineId: '7', isPause: 1, remindTimeEnd: today }),
    remind({ id: 3, isCutOff: '1' }),
    remind({ id: 4, remindTimeEnd: '2025-03-04' }),
    remind({ id: 5, isAsNeed: 1 }),
    remind({ id: 6, medicineId: 8, isPause: 1 }),
    remind({ id: 8, medicineId: undefined }),
  ]
  expect(plansOf(7, reminds, today).map(({ id }) => id)).toEqual([1, 2])
  // Ids 7 and '7' share one text key, and a reminder without a medicine gets none. One running
  // plan is enough for a medicine not to count as paused.
  const all = plansByMedicine(reminds, today)
  expect([...all].map(([id, plans]) => [id, plans.length, arePaused(plans)])).toEqual([
    ['7', 2, false],
    ['8', 1, true],
  ])
})

// Most rows sit at the edges of a class: 30 days is still within a month, 31 is beyond it. Day 0
// already counts as expired, and 90 is the last day with a state.
test.each([
  [0, '已过期', 'expired'],
  [1, '一个月内', 'near'],
  [30, '一个月内', 'near'],
  [31, '一个月+', 'near'],
  [90, '一个月+', 'near'],
  [91, '三个月+', undefined],
  [181, '半年+', undefined],
  [354, '半年+', undefined],
  [355, '一年+', undefined],
  [708, '一年+', undefined],
  [709, '两年+', undefined],
])('a medicine whose expiry date is %i days ahead: %s', (days, name, state) => {
  expect(expiryClass(addDays(today, days), today)).toBe(name)
  expect(expiryState(expiryClass(addDays(today, days), today))).toBe(state)
})

test('without an expiry date there is no class', () => {
  expect(expiryClass('', today)).toBeUndefined()
  expect(expiryState(undefined)).toBeUndefined()
})
