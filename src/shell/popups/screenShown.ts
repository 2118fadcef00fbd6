import { onActivated, onDeactivated, ref } from 'vue'
import type { Ref } from 'vue'

/**
 * What hangs at the end of the page does not go away with a kept-alive screen: false while the screen that placed it
 * is not shown.
 */
export function useScreenShown(): Readonly<Ref<boolean>> {
  const isShown = ref(true)
  onActivated(() => (isShown.value = true))
  onDeactivated(() => (isShown.value = false))
  return isShown
}
