import { onBeforeUnmount, ref, watch } from 'vue'
import type { Ref } from 'vue'
import type { Dose } from './doseDay.ts'

/** In less time after a tick a second tap is still meant for it, or for the card that was seen below. */
export const restless = 3000

/** False from a tick on until the hand has come to rest: for so long no card may move under it. */
export function useQuietHand(clocking: Readonly<Ref<readonly Dose[]>>): Readonly<Ref<boolean>> {
  const isQuiet = ref(true)
  let timer = 0
  // Both when a request begins and when it ends: only then does the card show what it has done.
  watch(
    clocking,
    () => {
      window.clearTimeout(timer)
      isQuiet.value = false
      timer = window.setTimeout(() => (isQuiet.value = true), restless)
    },
    { flush: 'sync' },
  )
  onBeforeUnmount(() => window.clearTimeout(timer))
  return isQuiet
}
