import { onActivated, onMounted, readonly, ref, shallowRef, watch } from 'vue'
import type { Ref } from 'vue'
import { onSeenAgain } from '@/shell/screen/onSeenAgain.ts'

/** Who has touched the screen within this time may be about to touch it again. */
const restless = 60_000
/** Nobody aims at a new place in less time. */
export const aiming = 350

const quiet = ref(true)
let timer = 0
let touches = 0
/** touches until the user last looked anew */
let touchesBefore = 0

/**
 * Whether the hand rests, so that open doses may move. A slow hand comes down many seconds after it has seen where a dose
 * stands. So whatever moves doses by itself (their order, a fold, a row or banner that comes or goes above them) waits until
 * nobody has touched the screen for a minute, or until its user comes back to it:
 *
 *     watch(isQuiet, (isNow) => isNow && sort())  // what changes while it is true may take its new place at once
 *     const text = whenQuiet(() => newest.value)  // what stands above the doses comes and goes with it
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
  touchesBefore = touches
  quiet.value = true
  timer = window.setTimeout(wait, aiming)
}

/** The same once something is there for which the user waits, unless he has gone on meanwhile, or it took `longest` ms. */
export async function settleAfter(reading: Promise<unknown>, longest = Infinity): Promise<void> {
  const [before, began] = [touches, performance.now()]
  await reading
  if (touches === before && performance.now() - began < longest) settle()
}

/** The user is busy with what he sees: he has touched the screen since he came to it, and not long ago. */
export const isAtWork = (): boolean => !quiet.value && touches > touchesBefore

function touch(): void {
  touches++
  wait()
}

/** A value by whose changes doses move: it follows when they may. `isFree`: where that is told by more than the hand. */
export function whenQuiet<Value>(wanted: () => Value, isFree: Readonly<Ref<boolean>> = isQuiet): Readonly<Ref<Value>> {
  const value = shallowRef(wanted())
  watch([wanted, isFree], ([next, isNow]) => void (isNow && (value.value = next)))
  return value
}

export function useQuietHand(): void {
  // Once for all screens: the same listener is not added twice. A key or a screen reader taps without a finger.
  for (const event of ['pointerdown', 'click'])
    document.addEventListener(event, touch, { capture: true, passive: true })
  onMounted(settle)
  onActivated(settle)
  // The timers of a phone that sleeps stand still.
  onSeenAgain(settle)
}
