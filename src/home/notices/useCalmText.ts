import { onActivated, onBeforeUnmount, ref, watch } from 'vue'
import type { Ref } from 'vue'
import { aiming } from '@/widgets/doses/quietHand.ts'
import { framePainted } from '@/shell/screen/framePainted.ts'
import { onSeenAgain } from '@/shell/screen/onSeenAgain.ts'

/** Who has touched the screen within this time may be about to touch it again. */
const untouched = 10_000

/** Whether the first cards are still to come, or only just there: what moves them then is in nobody's way. */
export function useNewCards(builds: Readonly<Ref<number>>): () => boolean {
  let cameAt = Infinity
  watch(
    () => builds.value > 0,
    async (areThere) => {
      if (areThere) await framePainted()
      cameAt = builds.value > 0 ? performance.now() : Infinity
    },
    { flush: 'post' },
  )
  return () => performance.now() - cameAt < aiming
}

/**
 * A text whose banner pushes the cards down: under a finger that is on its way to a dose it comes only after a while without
 * any touch, or when the user comes to the screen, and finds it there, unless it `comesAtOnce`. It goes at once.
 */
export function useCalmText(wanted: Readonly<Ref<string>>, comesAtOnce = () => false): Readonly<Ref<string>> {
  const text = ref('')
  let timer = 0
  const show = () => void (text.value = wanted.value)
  function wait(): void {
    window.clearTimeout(timer)
    if (!wanted.value || comesAtOnce()) show()
    else if (text.value !== wanted.value) timer = window.setTimeout(show, untouched)
  }
  watch(wanted, wait)
  onActivated(show)
  onSeenAgain(show)
  document.addEventListener('pointerdown', wait, { capture: true, passive: true })
  onBeforeUnmount(() => {
    window.clearTimeout(timer)
    document.removeEventListener('pointerdown', wait, { capture: true })
  })
  return text
}
