/*
 * Checks that dotted versions compare part by part as numbers, with a missing part equal to 0.
 */
import { expect, test } from 'vitest'
import { compareVersions } from './versions.ts'

test.each([
  ['1.10.0', '1.9.0', 1],
  ['5.1.9', '5.1.18', -1],
  ['1.2', '1.2.0', 0],
  ['1.2.4', '1.2', 1],
  ['', '1.0.0', -1],
])('%s against %s', (a, b, order) => {
  expect(Math.sign(compareVersions(a, b))).toBe(order)
  // For equal versions `-order` is -0, which `toBe` tells apart from 0.
  expect(Math.sign(compareVersions(b, a))).toBe(-order || 0)
})
