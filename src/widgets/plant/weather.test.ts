/*
 * A sign in the hint decides the scene whatever its case; otherwise the day's parity does.
 */
import { expect, test } from 'vitest'
import { weatherScene } from './weather.ts'

test.each([
  ['雷阵雨', 3, 'rain'],
  ['SUNNY', 3, 'sunny'],
  ['清晨', 3, 'sunny'],
  ['cloudy', 2, 'sunny'],
  ['cloudy', 3, 'rain'],
  ['', 2, undefined],
])('"%s" on day %i of the month: %s', (hint, day, scene) =>
  expect(weatherScene(hint, new Date(2026, 2, day))).toBe(scene),
)
