import { onBeforeUnmount, onMounted, ref } from 'vue'
import type { Ref } from 'vue'
import { useOverlay } from '@/shell/popups/overlay.ts'
import { useScreenShown } from '@/shell/popups/screenShown.ts'

const guardTime = 400

/**
 * The protocol of the full-screen pickers. The screen creates a picker when its flag turns on and removes it when the
 * flag turns off. Meanwhile the phone's Back key cancels it; so do Escape, the mask and the close cross, unless they
 * come so soon after the opening that they belong to the tap before. It reports once.
 */
export function usePickerSheet(
  name: string,
  cancel: () => void,
): {
  /** false while its kept-alive screen is away */
  isShown: Readonly<Ref<boolean>>
  finish: (report: () => void) => void
  requestClose: () => void
} {
  const isShown = useScreenShown()
  const isFinished = ref(false)
  useOverlay(name, () => !isFinished.value, () => end(cancel))
  let openedAt = 0

  function end(report?: () => void) {
    if (isFinished.value) return
    isFinished.value = true
    window.removeEventListener('keydown', onKey)
    report?.()
  }

  function requestClose() {
    if (performance.now() - openedAt >= guardTime) end(cancel)
  }

  function onKey(event: KeyboardEvent) {
    if (event.key === 'Escape' && isShown.value) requestClose()
  }

  onMounted(() => {
    openedAt = performance.now()
    window.addEventListener('keydown', onKey)
  })
  onBeforeUnmount(() => end())

  return { isShown, finish: end, requestClose }
}
