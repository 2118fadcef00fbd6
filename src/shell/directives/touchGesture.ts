/*
 * Recognises a horizontal swipe from where a touch starts and where it ends, with nothing tracked
 * in between. Both directives come from one factory: each measures the touch with `swipeOf` and
 * calls its value only for its own direction.
 */
import type { Directive } from 'vue'

export type SwipeKind = 'swipeleft' | 'swiperight'
type SwipeCallback = (value: SwipeValue, event: TouchEvent) => void
export interface SwipeOptions {
  fn: SwipeCallback
  /** of the element's width, that the finger has to go at least */
  share?: number
}
export type SwipeValue = SwipeCallback | SwipeOptions

const shortest = 30

/** The swipe that a finger made by moving this far, if it made one. */
export function swipeOf(dx: number, dy: number, least = shortest): SwipeKind | undefined {
  const moved = Math.abs(dx) > 10 || Math.abs(dy) > 100
  if (!moved || Math.abs(dx) <= Math.abs(dy) || Math.abs(dx) <= least) return undefined
  return dx > 0 ? 'swiperight' : 'swipeleft'
}

function touchGesture(kind: SwipeKind): Directive<HTMLElement, SwipeValue> {
  // One map per direction, so an element that carries both directives keeps both values.
  const values = new WeakMap<HTMLElement, SwipeValue>()
  return {
    beforeMount(element, { value }) {
      values.set(element, value)
      let start: Touch | undefined
      element.addEventListener('touchstart', (event) => (start = event.touches[0]), { passive: true })
      element.addEventListener('touchend', (event) => {
        const end = event.changedTouches[0]
        if (!start || !end || end.clientX < 0) return
        const current = values.get(element)
        const { fn, share = 0 }: Partial<SwipeOptions> =
          typeof current === 'function' ? { fn: current } : (current ?? {})
        // On an element 200 px wide, a `share` of 0.5 asks for more than 100 px; without one, more
        // than 30.
        const least = Math.max(shortest, share * element.clientWidth)
        // `fn` gets the whole bound value, so an options object arrives with all its fields.
        if (swipeOf(end.clientX - start.clientX, end.clientY - start.clientY, least) === kind && current)
          fn?.(current, event)
      })
    },
    updated(element, { value }) {
      values.set(element, value)
    },
  }
}

export const zswipeleft = touchGesture('swipeleft')
export const zswiperight = touchGesture('swiperight')
