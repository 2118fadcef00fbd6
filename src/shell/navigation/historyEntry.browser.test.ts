/*
 * Drives the real router and browser history to check the extra step that an overlay adds. Each
 * test starts on `/second` with `/first` below it, opens or releases overlays, then goes back and
 * looks at the callbacks and the path.
 */
import { beforeAll, beforeEach, expect, test, vi } from 'vitest'
import { back } from '../../../tests/setup/back.ts'
import { addHistoryEntry, historySettled } from './historyEntry.ts'
import { installRoutes, router } from './router.ts'

const path = () => router.currentRoute.value.path

beforeAll(() => {
  const screen = { template: '<p />' }
  // Routes without `meta` count as first screens, so they are added at once and the pushes below
  // find them.
  installRoutes(['/first', '/second', '/third'].map((path) => ({ path, component: screen })))
})
beforeEach(async () => {
  await router.push('/first')
  await router.push('/second')
})

test('Back closes what lies over the screen, and only then leaves the screen', async () => {
  const onBack = vi.fn()
  addHistoryEntry('sheet', onBack, '&look')
  expect(location.hash).toBe('#/second&look')
  await back()
  expect(onBack).toHaveBeenCalledOnce()
  expect(path()).toBe('/second')
  await back()
  expect(path()).toBe('/first')
})

test('Back closes the upper of two', async () => {
  const [lower, upper] = [vi.fn(), vi.fn()]
  addHistoryEntry('sheet', lower)
  addHistoryEntry('sheet', upper)
  await back()
  expect([lower, upper].map((fn) => fn.mock.calls.length)).toEqual([0, 1])
  await back()
  expect(lower).toHaveBeenCalledOnce()
})

test('a sheet that opens as another one closes stays open, and Back closes it', async () => {
  const [first, second] = [vi.fn(), vi.fn()]
  // Released in the same breath, the first sheet has its step still on the way out. The second
  // must wait for that before adding its own, or it would be taken along.
  addHistoryEntry('sheet', first)()
  addHistoryEntry('sheet', second)
  await historySettled()
  expect([first, second].map((fn) => fn.mock.calls.length)).toEqual([0, 0])
  await back()
  expect(second).toHaveBeenCalledOnce()
  expect(path()).toBe('/second')
  await back()
  expect(path()).toBe('/first')
})

test("a result that opens a screen leaves the sheet's step out of the history", async () => {
  const onBack = vi.fn()
  const release = addHistoryEntry('sheet', onBack)
  const opening = router.push('/third')
  // The push is already waiting for the history to settle, so the release still gets its step out
  // before `/third` goes in.
  release()
  await opening
  expect(path()).toBe('/third')
  await back()
  expect(path()).toBe('/second')
  await back()
  expect(path()).toBe('/first')
  expect(onBack).not.toHaveBeenCalled()
})

test('a sheet that was left open under another screen is still there on return, and its closed step is skipped', async () => {
  const onBack = vi.fn()
  const release = addHistoryEntry('sheet', onBack)
  await router.push('/third')
  await router.push('/first')
  await back()
  expect(path()).toBe('/third')
  expect(onBack).not.toHaveBeenCalled()

  // The sheet's step lies further down, so releasing only forgets it. The next Back lands on that
  // step, finds it closed and goes one further, which takes a moment.
  release()
  await back()
  await vi.waitFor(() => expect(path()).toBe('/second'))
  await back()
  expect(path()).toBe('/first')
})
