/*
 * Checks how setDepths changes the depths of the search and the detail, depending on which of them
 * is left and on the types in their queries. The routes are bare objects with the few fields that
 * it reads, and since it writes into their meta, each case builds its own.
 */
import { expect, test } from 'vitest'
import type { RouteRecordNormalized } from 'vue-router'
import { setDepths } from './depths.ts'

const route = (path: string, type = '', index: number) => ({
  path,
  query: { type },
  matched: [{ meta: { index } } as RouteRecordNormalized],
})

/** What is left, what opens, and the depths of the search and the detail after that. */
test.each([
  ['search', undefined, 'detail', '3', 4, 5],
  ['search', '1', 'detail', '1', 4, 5],
  ['search', '1', 'detail', '3', 5, 4],
  ['detail', '3', 'search', '1', 6, 5],
  ['detail', '3', 'search', undefined, 4, 5],
  ['detail', '1', 'search', '1', 7, 8],
])('from a %s (%s) to a %s (%s): %i and %i', (from, fromType, _to, toType, search, detail) => {
  const paths = { search: '/findSearch', detail: '/findDetail' }
  // The depths 7 and 8 are never set by setDepths, so the last row shows that leaving a herb's
  // detail changes nothing.
  const found = route(paths.search, from === 'search' ? fromType : toType, 7)
  const shown = route(paths.detail, from === 'search' ? toType : fromType, 8)
  if (from === 'search') setDepths(shown, found)
  else setDepths(found, shown)
  expect([found, shown].map(({ matched }) => matched[0]!.meta.index)).toEqual([search, detail])
})

test('other screens keep their depths, and the search lies over each', () => {
  const [home, search, detail] = [
    route('/findMedicine', undefined, 1),
    route('/findSearch', '1', 6),
    route('/findDetail', '3', 5),
  ]
  // Leaving the search for another screen turns its 6 into 5; leaving the detail that way keeps
  // its 5.
  setDepths(home, search)
  setDepths(home, detail)
  expect([home, search, detail].map(({ matched }) => matched[0]!.meta.index)).toEqual([1, 5, 5])
})
