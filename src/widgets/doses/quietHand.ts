import { onActivated, onMounted, readonly, ref } from 'vue'
import { onSeenAgain } from '@/shell/screen/onSeenAgain.ts'

/** Who has touched the screen within this time may be about to touch it again. */
const restless = 60_000
/** Nobody aims at a new place in less time. */
export const aiming = 350

const quiet = ref(true)
let timer = 0

/**
 * Whether the hand rests, so that open doses may move. A slow hand comes down many seconds after it has seen where a dose
 * stands. So whatever moves doses by itself (their order, a fold, a row or banner that comes or goes above them) waits until
 * nobody has touched the screen for a minute, or until its user comes back to it:
 *
 *     watch(isQuiet, (isNow) => isNow && sort())  // what changes while it is true may take its new place at once
 *     settle()                                    // he has pulled the list down, or chosen another day or view
 *
 * Only places wait: what was taken, stopped or added elsewhere shows at once. A screen with `useDoses` follows the hand by
 * that, any other by `useQuietHand`.
 */
export const isQuiet = readonly(quiet)

function wait(): void {
  window.clearTimeout(timer)
  quiet.value = false
  timer = window.setTimeout(() => (quiet.value = true), restless)
}

/** The user looks anew: for a moment everything may go where it belongs, then he may be on his way to a dose. */
export function settle(): void {
  window.clearTimeout(timer)
  quiet.value = true
  timer = window.setTimeout(wait, aiming)
}

export function useQuietHand(): void {
  // Once for all screens: the same listener is not added twice. A key or a screen reader taps without a finger.
  for (const touch of ['pointerdown', 'click']) document.addEventListener(touch, wait, { capture: true, passive: true })
  onMounted(settle)
  onActivated(settle)
  // The timers of a phone that sleeps stand still.
  onSeenAgain(settle)
}
