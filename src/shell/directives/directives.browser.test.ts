/*
 * Runs the directives on real elements in a browser, driven by made-up touch, click and connection
 * events. `mount` renders one element with one directive, and writing to its `current` renders
 * anew, which reaches the directive's `updated` hook. The press tests replace the timers after
 * mounting, so that a hold has an exact length; the real ones return after each test.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { render } from 'vitest-browser-vue'
import { h, nextTick, ref, withDirectives } from 'vue'
import type { Directive } from 'vue'
import { useAppStore } from '../state/store.ts'
import { btnPermission } from './btnPermission.ts'
import { LongTouch } from './LongTouch.ts'
import { network } from './network.ts'
import { swipeOf, zswipeleft, zswiperight } from './touchGesture.ts'

/** Renders an element that carries the directive and answers it. */
async function mount(directive: Directive<any, any>, value: unknown) {
  // A ref, read inside the render function: a new value patches the same element instead of
  // mounting another one.
  const current = ref(value)
  const screen = await render({
    render: () => h('section', withDirectives(h('div', { 'data-testid': 'it' }, '里'), [[directive, current.value]])),
  })
  return { screen, current, element: screen.getByTestId('it').element() as HTMLElement }
}

const touch = (element: HTMLElement, x: number, y: number) =>
  new Touch({ identifier: 1, target: element, clientX: x, clientY: y })
/**
 * A finger that lifts is no longer among `touches`, only in `changedTouches`, where the swipe
 * directives look for the end point.
 */
const fire = (element: HTMLElement, type: string, x = 0, y = 0) =>
  element.dispatchEvent(
    new TouchEvent(type, {
      bubbles: true,
      touches: type === 'touchend' ? [] : [touch(element, x, y)],
      changedTouches: [touch(element, x, y)],
    }),
  )

/** A press lasts exactly as long as a test says. */
const holdClock = () => vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] })
const pass = (ms: number) => vi.advanceTimersByTimeAsync(ms)

// Must be set before the element is mounted, as `btnPermission` reads the phone model only then.
beforeEach(() => useAppStore().setPhoneModel('Android'))
afterEach(() => void vi.useRealTimers())

test.each([
  { shells: ['HOM', 'OpenHarmony'], shown: false },
  { shells: ['Android'], shown: true },
  { shells: [], shown: true },
  { shells: undefined, shown: true },
])('a control for $shells on the Android shell: shown $shown', async ({ shells, shown }) => {
  const { element } = await mount(btnPermission, shells)
  expect(element.checkVisibility()).toBe(shown)
})

test('a short press only ends; a long one fires with its data, once, and then ends', async () => {
  const calls: string[] = []
  const options = {
    time: 200,
    touchmove: true,
    data: '钙片',
    handleLongTouch: (_: Event, data: string, element: HTMLElement) => calls.push(`long ${data} ${element.tagName}`),
    handleLongTouchEnd: (_: Event, data: string) => calls.push(`end ${data}`),
  }
  const { element, current } = await mount(LongTouch, options)
  holdClock()
  fire(element, 'touchstart')
  // One millisecond short of `time`: the timer is still pending, so the touch end clears it and
  // only the end is reported.
  await pass(199)
  fire(element, 'touchend')
  expect(calls).toEqual(['end 钙片'])

  // The row was drawn anew for another record in the meantime.
  current.value = { ...options, data: '维生素' }
  // The new value reaches the press only once Vue has patched the element; the next touch would
  // otherwise still report the old record.
  await nextTick()
  fire(element, 'touchstart')
  await pass(200)
  fire(element, 'touchend')
  // A click is an ending too, but the touch end has already cleared the press, so no second end is
  // reported.
  element.click()
  expect(calls).toEqual(['end 钙片', 'long 维生素 DIV', 'end 维生素'])

  fire(element, 'touchstart')
  await pass(60)
  // With `touchmove` set, the move at 60 ms cancels the press: the 200 ms that follow bring no
  // long touch.
  fire(element, 'touchmove')
  await pass(200)
  expect(calls.slice(3)).toEqual(['end 维生素'])
})

test('a press that was held as its row went away fires nothing', async () => {
  const handleLongTouch = vi.fn()
  const { element, screen } = await mount(LongTouch, { handleLongTouch })
  holdClock()
  fire(element, 'touchstart')
  screen.unmount()
  // Longer than the default 100 ms, so the timer would have fired if unmounting had not cleared
  // it.
  await pass(160)
  expect(handleLongTouch).not.toHaveBeenCalled()
})

test('a screen hears of the connection until it is left', async () => {
  const heard = vi.fn()
  const { screen } = await mount(network, heard)
  window.dispatchEvent(new Event('offline'))
  window.dispatchEvent(new Event('online'))
  screen.unmount()
  window.dispatchEvent(new Event('online'))
  // The last "online" comes after unmounting and must leave no third call.
  expect(heard.mock.calls).toEqual([['notWork'], ['link']])
})

// In turn: far enough to the left; too short, as 30 px must be exceeded; more down than sideways;
// and sideways enough despite a long way down.
test.each([
  [-40, 20, 'swipeleft'],
  [-25, 0, undefined],
  [35, 50, undefined],
  [150, 120, 'swiperight'],
])('a finger that moves %i, %i px: %s', (dx, dy, kind) => {
  expect(swipeOf(dx, dy)).toBe(kind)
})

test('a swipe calls the directive of its direction with its value', async () => {
  const seen: unknown[] = []
  const left = { fn: (value: unknown) => seen.push(value) }
  const right = () => seen.push('right')
  const screen = await render({
    render: () =>
      withDirectives(h('div', { 'data-testid': 'it' }, '里'), [
        [zswipeleft, left],
        [zswiperight, right],
      ]),
  })
  const element = screen.getByTestId('it').element() as HTMLElement
  // From x = 200 these are moves of -100, +100 and +10 px: left, right, and too short for either.
  for (const to of [100, 300, 210]) {
    fire(element, 'touchstart', 200, 100)
    fire(element, 'touchend', to, 110)
  }
  // The left callback receives the whole options object that was bound, not just a part of it.
  expect(seen).toEqual([left, 'right'])
})
