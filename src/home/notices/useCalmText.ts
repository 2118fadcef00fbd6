import { onActivated, onBeforeUnmount, ref, watch } from 'vue'
import type { Ref } from 'vue'
import { onSeenAgain } from '@/shell/screen/onSeenAgain.ts'

/** Who has touched the screen within this time may be about to touch it again. */
const untouched = 10_000

/**
 * A text whose banner pushes the cards down: under a finger that is on its way to a dose it comes only after a while without
 * any touch, or when the user comes to the screen, and finds it there. It goes at once.
 */
export function useCalmText(wanted: Readonly<Ref<string>>): Readonly<Ref<string>> {
  const text = ref('')
  let timer = 0
  const show = () => void (text.value = wanted.value)
  function wait(): void {
    window.clearTimeout(timer)
    if (!wanted.value) show()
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
