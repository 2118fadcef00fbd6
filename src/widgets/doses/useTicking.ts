import { onBeforeUnmount, readonly, ref, watch } from 'vue'
import type { Ref } from 'vue'
import { onSeenAgain } from '@/shell/screen/onSeenAgain.ts'
import type { Dose } from './doseDay.ts'

/** Who ticks off one dose after the other does so at this pace. */
const pace = 8000
/** Where nothing is left to tick off, only a second tap on the last dose can still come. */
const paceAtEnd = 3000

/** Whether doses are being ticked off. `isComplete`: nothing on the screen is left to tick off. */
export function useTicking(
  clocking: Readonly<Ref<readonly Dose[]>>,
  isComplete: () => boolean,
): Readonly<Ref<boolean>> {
  const isTicking = ref(false)
  let timer = 0
  const end = () => void (isTicking.value = false)
  // Both when a request begins and when it ends: only then does the card show what it has done.
  watch(
    clocking,
    () => {
      window.clearTimeout(timer)
      isTicking.value = true
      timer = window.setTimeout(end, isComplete() ? paceAtEnd : pace)
    },
    { flush: 'sync' },
  )
  // The timers of a phone that sleeps stand still.
  onSeenAgain((away) => away >= pace && end())
  onBeforeUnmount(() => window.clearTimeout(timer))
  return readonly(isTicking)
}
