import { watch } from 'vue'

const burst = 500
/** Nobody aims at a new place in less time. */
const aiming = 350

/**
 * Tells whether a tap on a dose was meant: not the second one of a double tap, nor one that comes just after the cards
 * have moved by themselves. They did so when their order changes while `view`, what the user has chosen to see, does not.
 */
export function useMeantTaps(view: () => unknown, order: () => string): (target: string) => boolean {
  const taps = new Map<string, number>()
  let movedAt = -Infinity
  watch([view, order], ([now], [before]) => {
    if (now === before) movedAt = performance.now()
  })
  return (target) => {
    const now = performance.now()
    if (now - movedAt < aiming || now - (taps.get(target) ?? -Infinity) < burst) return false
    taps.set(target, now)
    return true
  }
}
