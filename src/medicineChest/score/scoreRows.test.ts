/*
 * Fixes how points and counts turn into progress texts, order, steps and colours.
 */
import { expect, test } from 'vitest'
import { bandOf, commonRows, progressText, stepsOf } from './scoreRows.ts'

// Five points read "（1/2）" with one medicine but "（0/2）" with two; four medicines with five points
// fit no case and give no text.
test.each([
  [0, 0, '（0/2）'],
  [3, 10, '（2/2）'],
  [2, 7.5, '（1/2）'],
  [1, 5, '（1/2）'],
  [2, 5, '（0/2）'],
  [4, 5, ''],
  [1, 2.5, '（0/2）'],
  [2, 0, '（0/2）'],
])('%i medicines with %f points read "%s"', (medicineCount, categotrScore, text) => {
  expect(progressText({ medicineCount, categotrScore })).toBe(text)
})

test('finished categories stand last', () => {
  const entry = (id: number, categotrScore: number) => ({ id, categoryName: '', categotrScore, medicineCount: 2 })
  // Both groups keep their order: 2 before 4, then 1 before 3.
  expect(commonRows([entry(1, 10), entry(2, 5), entry(3, 10), entry(4, 0)]).map(({ id }) => id)).toEqual([2, 4, 1, 3])
})

test('points become steps, and a score its colour', () => {
  expect([stepsOf(7, 2), stepsOf(10, 2), stepsOf(undefined, 5), stepsOf(10, 5)]).toEqual([1.4, 2, 0, 5])
  expect([33.3, 33.4, 66.6, 66.7].map(bandOf)).toEqual(['red', 'orange', 'orange', 'green'])
})
