/*
 * Checks fitHeight() at its limits: 770.5 is above 95 % of 800, so 720 holds; 200 rises to 240.
 */
import { expect, it } from 'vitest'
import { fitHeight } from './chatHeight.ts'

it.each([
  ['no keyboard', 800, 800, 720],
  ['a keyboard over 40 %', 480, 800, 480],
  ['browser bars that come and go', 770.5, 800, 720],
  ['hardly any room', 200, 800, 240],
])('%s: %d px of %d give %d', (_, visible, base, height) => expect(fitHeight(visible, base)).toBe(height))
