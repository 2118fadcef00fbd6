/*
 * Checks with tables of cases how take times yield an interval, how it changes its unit and how it
 * yields take times again.
 */
import { expect, test } from 'vitest'
import { convertInterval, inferInterval, planTakeTimes } from './dosePlan.ts'
import type { IntervalUnit } from './dosePlan.ts'

// From 20:00 to 08:00 is -720 minutes, plus 1440 makes 12 hours. The 13 hours to 21:00 exceed the
// longest interval, so the standard 4 hours apply.
test.each<[times: string[], interval: number, unit: IntervalUnit]>([
  [['08:15', '12:15'], 4, 'hour'],
  [['08:00', '08:30'], 30, 'minute'],
  [['20:00', '08:00'], 12, 'hour'],
  [['08:00', '21:00'], 4, 'hour'],
  [['07:00'], 4, 'hour'],
  [['06:15', '-- : --'], 2, 'hour'],
])('the times %j lie %i %ss apart', (times, interval, intervalUnit) =>
  expect(inferInterval(times)).toEqual({ interval, intervalUnit }),
)

// 20 minutes round to 0 hours and are raised to 1.
test.each<[from: [number, IntervalUnit], to: [number, IntervalUnit]]>([
  [
    [4, 'hour'],
    [240, 'minute'],
  ],
  [
    [90, 'minute'],
    [2, 'hour'],
  ],
  [
    [20, 'minute'],
    [1, 'hour'],
  ],
  [
    [90, 'minute'],
    [90, 'minute'],
  ],
])('%j is %j', ([interval, intervalUnit], [value, unit]) =>
  expect(convertInterval({ interval, intervalUnit }, unit)).toEqual({ interval: value, intervalUnit: unit }),
)

// Every 5 hours, 1440 / 300 = 4.8 is rounded up to 5 times.
test.each<[start: string, interval: number, unit: IntervalUnit, count: number, times: string]>([
  ['08:15', 4, 'hour', 3, '08:15 12:15 16:15'],
  ['8:5', 30, 'minute', 2, '08:05 08:35'],
  ['-- : --', 4, 'hour', 1, '08:15'],
  // On the next day they would begin again.
  ['08:15', 4, 'hour', 7, '08:15 12:15 16:15 20:15 00:15 04:15'],
  ['08:00', 5, 'hour', 6, '08:00 13:00 18:00 23:00 04:00'],
  ['08:00', 10, 'minute', 12, '08:00 08:10 08:20 08:30 08:40 08:50 09:00 09:10 09:20'],
])('from %s every %i %ss, %i times', (start, interval, intervalUnit, count, times) =>
  expect(planTakeTimes(start, { interval, intervalUnit }, count)).toEqual(times.split(' ')),
)
