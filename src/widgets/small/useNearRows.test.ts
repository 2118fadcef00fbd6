/*
 * Keeps the callback given to a stubbed IntersectionObserver and calls it by hand, so the growth
 * of the list is tested without layout or scrolling.
 */
import { effectScope, nextTick, shallowRef } from 'vue'
import { afterEach, expect, test, vi } from 'vitest'
import { useNearRows } from './useNearRows.ts'

afterEach(() => vi.unstubAllGlobals())

test('a list goes on when its end has come near, also when that is told together with what was before', async () => {
  let tell: (entries: { isIntersecting: boolean }[]) => void = () => {}
  vi.stubGlobal(
    'IntersectionObserver',
    class {
      observe = () => {}
      disconnect = () => {}
      constructor(callback: typeof tell) {
        tell = callback
      }
    },
  )
  const end = shallowRef<Element | null>(null)
  const rows = effectScope().run(() =>
    useNearRows(
      () => Array.from({ length: 30 }),
      () => 'day',
      end,
    ),
  )!
  end.value = { closest: () => null } as unknown as Element
  // The observer is made in a watcher that runs after the flush; until then `tell` does nothing.
  await nextTick()
  // Only the last entry counts: here 8 rows stay 8, below they become 8 + 12 = 20.
  tell([{ isIntersecting: true }, { isIntersecting: false }])
  expect(rows.value).toHaveLength(8)
  tell([{ isIntersecting: false }, { isIntersecting: true }])
  expect(rows.value).toHaveLength(20)
})
