/*
 * Checks that mobile numbers are masked, over-long ids give way to the name, and other text stays.
 */
import { expect, test } from 'vitest'
import { shownPhone } from './shownPhone.ts'

test.each([
  ['13800138000', '138****8000'],
  ['admin', 'admin'],
  ['0a1b2c3d4e5f60718', '小安'],
  ['', ''],
  [null as never, ''],
])('"%s" shows as "%s"', (phone, shown) => {
  expect(shownPhone({ phone, userName: '小安' })).toBe(shown)
})
