import { watch } from 'vue'

/** Nobody aims at a new place in less time. */
const aiming = 350

/**
 * Tells whether a tap on a dose was meant: not when it comes just after the cards have moved by themselves. They did so
 * when their order changes while `view`, what the user has chosen to see, does not.
 */
export function useMeantTaps(view: () => unknown, order: () => string): () => boolean {
  let movedAt = -Infinity
  watch([view, order], ([now], [before]) => {
    if (now === before) movedAt = performance.now()
  })
  return () => performance.now() - movedAt >= aiming
}
