/*
 * Checks that only whole days count: 23:59:59 on the first day still gives 0, midnight gives 1.
 */
import { expect, test } from 'vitest'
import { operateDays } from './scenes.ts'

test.each([
  [new Date(2022, 3, 15, 9), 0],
  [new Date(2022, 3, 15, 23, 59, 59), 0],
  [new Date(2022, 3, 16), 1],
  [new Date(2023, 3, 15), 365],
])('on %s the service has run %i days', (now, days) => {
  expect(operateDays(now)).toBe(days)
})
