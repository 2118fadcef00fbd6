import type { Directive } from 'vue'

export type SwipeKind = 'swipeleft' | 'swiperight'
type SwipeCallback = (value: SwipeValue, event: TouchEvent) => void
export type SwipeValue = SwipeCallback | { fn: SwipeCallback }

/** The swipe that a finger made by moving this far, if it made one. */
export function swipeOf(dx: number, dy: number): SwipeKind | undefined {
  const moved = Math.abs(dx) > 10 || Math.abs(dy) > 100
  if (!moved || Math.abs(dx) <= Math.abs(dy) || Math.abs(dx) <= 30) return undefined
  return dx > 0 ? 'swiperight' : 'swipeleft'
}

function touchGesture(kind: SwipeKind): Directive<HTMLElement, SwipeValue> {
  const values = new WeakMap<HTMLElement, SwipeValue>()
  return {
    beforeMount(element, { value }) {
      values.set(element, value)
      let start: Touch | undefined
      element.addEventListener('touchstart', (event) => (start = event.touches[0]), { passive: true })
      element.addEventListener('touchend', (event) => {
        const end = event.changedTouches[0]
        if (!start || !end || end.clientX < 0) return
        if (swipeOf(end.clientX - start.clientX, end.clientY - start.clientY) !== kind) return
        const current = values.get(element)
        const callback = typeof current === 'function' ? current : current?.fn
        if (current) callback?.(current, event)
      })
    },
    updated(element, { value }) {
      values.set(element, value)
    },
  }
}

export const zswipeleft = touchGesture('swipeleft')
export const zswiperight = touchGesture('swiperight')
