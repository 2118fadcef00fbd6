import { computed, ref } from 'vue'
import type { Ref } from 'vue'

/**
 * Lets a finger turn the pages of a stack: the page on show follows it, stiffly beyond the first and the last one,
 * and gives way to its neighbour when the finger has gone far enough. Moves up and down are left to the page.
 */
export function usePager(page: Ref<number>, count: number) {
  const shift = ref(0)
  let start: { x: number; y: number } | undefined
  let turning = false

  const isEdge = (dx: number) => (dx > 0 ? page.value === 0 : page.value === count - 1)

  function touchstart({ touches }: TouchEvent) {
    const [finger] = touches
    start = touches.length === 1 && finger ? { x: finger.clientX, y: finger.clientY } : undefined
    turning = false
  }

  function touchmove({ touches }: TouchEvent) {
    const [finger] = touches
    if (!start || !finger) return
    const dx = finger.clientX - start.x
    const dy = finger.clientY - start.y
    if (!turning && Math.abs(dy) > Math.abs(dx) && Math.abs(dy) > 8) start = undefined
    turning = turning || Math.abs(dx) > 8
    if (start && turning) shift.value = isEdge(dx) ? Math.sign(dx) * Math.abs(dx) ** 0.6 : dx
  }

  function touchend() {
    const dx = shift.value
    start = undefined
    shift.value = 0
    if (Math.abs(dx) > 50 && !isEdge(dx)) page.value += dx < 0 ? 1 : -1
  }

  return {
    listeners: { touchstart, touchmove, touchend, touchcancel: touchend },
    /** for the page on show */
    style: computed(() =>
      shift.value
        ? {
            transform: `translateX(${shift.value / 3}px)`,
            opacity: Math.max(0.3, 1 - Math.abs(shift.value) / 300),
            transition: 'none',
          }
        : undefined,
    ),
  }
}
