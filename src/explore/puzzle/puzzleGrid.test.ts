/*
 * Checks the arithmetic of cutPuzzle and progressOf against numbers worked out by hand, without a
 * page or a backend.
 */
import { expect, test } from 'vitest'
import type { PuzzleRoom } from '@/contract/puzzle.ts'
import { cutPuzzle, progressOf } from './puzzleGrid.ts'

// For 5 pieces the root, about 2.24, rounds up to 3 columns, and 5 / 3 rounds up to 2 rows; one
// cell stays empty.
test.each([
  [1, 1, 1],
  [2, 2, 1],
  [4, 2, 2],
  [5, 3, 2],
  [9, 3, 3],
  [10, 4, 3],
  [16, 4, 4],
])('%i pieces lie in %i columns and %i rows', (total, columns, rows) => {
  expect(cutPuzzle(total, 0)).toMatchObject({ columns, rows })
})

test('lit pieces come first, and each shows its own part of the picture', () => {
  const { pieces } = cutPuzzle(5, 4)
  expect(pieces.map(({ isLit }) => isLit)).toEqual([true, true, true, true, false])
  // The last piece, at 4, lies in column 1 of 3 and row 1 of 2: 1 / 2 gives 50%, 1 / 1 gives 100%.
  expect(pieces.map(({ position }) => position)).toEqual(['0% 0%', '50% 0%', '100% 0%', '0% 100%', '50% 100%'])
  expect(cutPuzzle(2, 2).pieces.map(({ size, position }) => `${size} at ${position}`)).toEqual([
    '200% 100% at 0% 0%',
    '200% 100% at 100% 0%',
  ])
})

test.each([
  [{ recordCount: 1, totalCount: 3 }, 33.33333333333333],
  [{ recordCount: 10, totalCount: 9 }, (10 / 9) * 100],
  [{ recordCount: 0, totalCount: 0 }, 0],
  [{ recordCount: 4 }, 0],
])('the progress of %o is %f %', (room, progress) => {
  // toBe forgives no rounding: 1 / 3 * 100 ends in ...33, while 100 / 3 would end in ...36. The
  // division has to come first.
  expect(progressOf(room as PuzzleRoom)).toBe(progress)
})
