import { onBeforeUnmount, ref, watch } from 'vue'
import type { Ref } from 'vue'
import { onSeenAgain } from '@/shell/screen/onSeenAgain.ts'
import type { Dose } from './doseDay.ts'

/** In less time after a tick a slow hand comes down again, for the card that was seen there. */
export const restless = 8000
/** Where nothing is left to tick off, only a second tap on the last dose can still come. */
const restlessAtEnd = 3000

/**
 * False from a tick on until the hand has come to rest: for so long no card may move under it. `isComplete`: nothing on the
 * screen is left to tick off.
 */
export function useQuietHand(
  clocking: Readonly<Ref<readonly Dose[]>>,
  isComplete: () => boolean = () => false,
): Readonly<Ref<boolean>> {
  const isQuiet = ref(true)
  let timer = 0
  // Both when a request begins and when it ends: only then does the card show what it has done.
  watch(
    clocking,
    () => {
      window.clearTimeout(timer)
      isQuiet.value = false
      timer = window.setTimeout(() => (isQuiet.value = true), isComplete() ? restlessAtEnd : restless)
    },
    { flush: 'sync' },
  )
  // The timers of a phone that sleeps stand still: who comes back hours later finds everything where it belongs.
  onSeenAgain((away) => {
    if (away < restless) return
    window.clearTimeout(timer)
    isQuiet.value = true
  })
  onBeforeUnmount(() => window.clearTimeout(timer))
  return isQuiet
}
