/*
 * Holds the water rules to a fixed day, 5 March 2026, and a record of three drink times created
 * two days earlier. The clock is passed in as an argument, so no timer has to be faked. The tables
 * cover the fill level, the next reminder, and the status and mark of a day.
 */
import { expect, test } from 'vitest'
import type { DrinkClock } from '@/contract/drink.ts'
import { evaluateWaterDay, nextDrinkTime, waterProgress } from './water.ts'

const drink = { drinkTime: '07:00;12:30;21:00', drinkTimeCheckList: '1;1;1', createTime: '2026-03-03 08:00:00' }
/**
 * The cups share one clock time because evaluating a day counts them and doesn't look at when they
 * were drunk.
 */
const cups = (count: number) => Array.from({ length: count }, (_, id) => ({ id, clockTime: '10:00:00' }) as DrinkClock)
const at = (time: string) => new Date(`2026-03-05T${time}:00`)

// The level isn't capped: 7 of 8 cups give 87.5 + 20 = 107.5.
test.each([
  [0, 8, 0],
  [1, 8, 32.5],
  [4, 8, 70],
  [7, 8, 107.5],
])('%i of %i cups fill the figure to %f percent', (count, target, level) => {
  expect(waterProgress(count, target)).toBe(level)
})

// A time equal to the present minute is already past: at 07:00 the next one is 12:30, and at 21:00
// it is tomorrow's first.
test.each<[at: string, checks: string, next: string | undefined]>([
  ['06:00', '1;1;1', '下次 07:00'],
  ['07:00', '1;1;1', '下次 12:30'],
  ['21:00', '1;1;1', '明天 07:00'],
  ['13:00', '1;1;0', '明天 07:00'],
  ['06:00', '0;0;0', undefined],
])('at %s, with the times %s, the next reminder is %s', (time, drinkTimeCheckList, next) => {
  const found = nextDrinkTime({ ...drink, drinkTimeCheckList }, at(time))
  expect(found && `${found.day} ${found.time}`).toBe(next)
})

// A target of 0 falls back to the three times in use. A time is late after more than 30 minutes,
// so 07:30 is still pending and 07:31 overdue.
test.each<[what: string, day: string, time: string, count: number | undefined, target: number, expected: string]>([
  ['before the record began', '2026-03-02', '12:00', 3, 3, '0 none'],
  ['a past day that reached its own target', '2026-03-04', '12:00', 2, 2, '1 done'],
  ['a past day without one of its own', '2026-03-04', '12:00', 2, 0, '2 overdue'],
  ['a past day without a cup', '2026-03-03', '12:00', 0, 3, '3 overdue'],
  ['a past day that is not known yet', '2026-03-04', '12:00', undefined, 0, '0 none'],
  ['a day to come', '2026-03-06', '12:00', 0, 0, '0 future'],
  ['today within half an hour of the first time', '2026-03-05', '07:30', 0, 0, '3 pending'],
  ['today with one time past and no cup', '2026-03-05', '07:31', 0, 0, '3 overdue'],
  ['today with one time past and a cup at any time', '2026-03-05', '12:00', 1, 0, '2 pending'],
  ['today with two times past and one cup', '2026-03-05', '13:01', 1, 0, '2 overdue'],
  ['today when the target is reached early', '2026-03-05', '07:00', 3, 0, '1 done'],
])('%s', (_, day, time, count, drinkTarget, expected) => {
  // Undefined stands for a day that isn't known, which differs from a known day with 0 cups:
  // status 0 against 3.
  const known = count === undefined ? undefined : { clockList: cups(count), drinkTarget }
  const { dayStatus, weekMark } = evaluateWaterDay(drink, known, day, at(time))
  expect(`${dayStatus} ${weekMark}`).toBe(expected)
})

test('without a time in use an empty day asks for nothing', () => {
  const off = { ...drink, drinkTimeCheckList: '0;0;0' }
  expect(evaluateWaterDay(off, undefined, '2026-03-05', at('22:00')).weekMark).toBe('none')
})
