/*
 * Checks that the root font size shrinks with a view narrower than 375 px (360 / 375 × 16 = 15.36)
 * and stops growing above it.
 */
import { afterEach, expect, test } from 'vitest'
import { page } from 'vitest/browser'

afterEach(() => page.viewport(375, 812))

test.each([
  [375, '16px'],
  [360, '15.36px'],
  [700, '16px'],
])('on a view of %d px a rem is %s', async (width, size) => {
  await page.viewport(width, 812)
  expect(getComputedStyle(document.documentElement).fontSize).toBe(size)
})
