/** Shorter ways of a finger are trembling. */
const shortest = 30

/**
 * Turns pages by a finger that moves sideways: 1 to the next, -1 back. What lies around the element hears nothing of it.
 *
 *     <div v-on="swipe((step) => emit('shift', step))">
 */
export function swipe(turn: (step: 1 | -1) => void) {
  let start: Touch | undefined
  return {
    touchstartPassive(event: TouchEvent) {
      event.stopPropagation()
      start = event.touches.length === 1 ? event.changedTouches[0] : undefined
    },
    touchendPassive(event: TouchEvent) {
      event.stopPropagation()
      const [from, to] = [start, event.changedTouches[0]]
      start = undefined
      if (!from || !to) return
      const [x, y] = [to.clientX - from.clientX, to.clientY - from.clientY]
      if (Math.abs(x) > shortest && Math.abs(y) < Math.abs(x)) turn(x < 0 ? 1 : -1)
    },
  }
}
