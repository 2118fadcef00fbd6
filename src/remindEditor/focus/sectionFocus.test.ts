/*
 * Checks the choice of section, the visible band and the scroll percentage on plain numbers,
 * without a page.
 */
import { expect, test } from 'vitest'
import { scrollPercent, sectionInFocus, visibleBand } from './sectionFocus.ts'

/** Sections one under the other, of these heights. */
function stack(start: number, ...heights: number[]) {
  let top = start
  // Properties are evaluated in order, so top is read before bottom moves it on: stack(100, 200,
  // 300) gives 100 to 300, then 300 to 600.
  return heights.map((height, id) => ({ id, height, width: 300, top, bottom: (top += height) }))
}
/**
 * 700 px high, so the share 0.28 lies at 296 and 0.74 at 618: a section that begins at 300 is not
 * yet reached.
 */
const band = { top: 100, bottom: 800 }

// In the last row the final section begins at 600, above 618, and nothing is left to scroll; only
// the unscrolled top keeps it from being chosen.
test.each([
  ['nothing scrolled: the first', stack(100, 200, 200, 400), { top: 0, left: 500 }, 0],
  ['the one that has reached the upper third', stack(-100, 200, 200, 200, 400), { top: 200, left: 500 }, 1],
  ['too small to see', stack(100, 5, 400, 200), { top: 0, left: 500 }, 1],
  ['the last at the end of the content', stack(-700, 400, 900, 200), { top: 800, left: 0 }, 2],
  [
    'a short last one is reached while there is no more to scroll',
    stack(-500, 400, 650, 250),
    { top: 600, left: 10 },
    2,
  ],
  ['but not when nothing was scrolled', stack(100, 200, 300, 200), { top: 0, left: 0 }, 0],
])('the section in focus: %s', (_, sections, scroll, id) => {
  expect(sectionInFocus(sections, band, scroll)?.id).toBe(id)
})

test('no section, no focus', () => expect(sectionInFocus(stack(0, 4, 4), band, { top: 0, left: 0 })).toBeUndefined())

test('the keyboard covers a part of the content', () => {
  expect(visibleBand({ top: 100, bottom: 900 }, 812, { offsetTop: 0, height: 500 })).toEqual({ top: 100, bottom: 500 })
  expect(visibleBand({ top: 100, bottom: 900 }, 812)).toEqual({ top: 100, bottom: 812 })
})

test('how far the content is scrolled', () => {
  // Pairs of top and left. For 0 and 0 the divisor is raised to 1, which gives 0 instead of NaN.
  const cases = [
    [0, 0],
    [0, 500],
    [250, 250],
    [500, 0],
  ] as const
  expect(cases.map(([top, left]) => scrollPercent({ top, left }))).toEqual([0, 0, 50, 100])
})
