import { onMounted, watch } from 'vue'
import type { Ref } from 'vue'
import { aiming } from '../doses/quietHand.ts'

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

/**
 * The same for everything in an element; what it returns lets all taps there rest for some ms. It listens by itself: of
 * two listeners of Vue's, one inside the other, the inner one goes deaf when the device's clock is set back.
 */
export function useMeantTapsIn(
  element: Readonly<Ref<HTMLElement | null>>,
  ...moves: Parameters<typeof useMeantTaps>
): (time: number) => void {
  const isMeant = useMeantTaps(...moves)
  let restsUntil = -Infinity
  const follow = (tap: Event) => (isMeant() && performance.now() >= restsUntil) || tap.stopPropagation()
  onMounted(() => element.value?.addEventListener('click', follow, { capture: true }))
  return (time) => void (restsUntil = performance.now() + time)
}
