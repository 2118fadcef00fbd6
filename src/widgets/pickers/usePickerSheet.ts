import { onBeforeUnmount, onMounted } from 'vue'
import type { Ref } from 'vue'
import { addHistoryEntry } from '@/shell/historyEntry.ts'
import { useFocusReturn } from '@/shell/popups/overlay.ts'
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
  useFocusReturn(() => true)
  let openedAt = 0
  let isFinished = false
  let leaveHistory: (() => void) | undefined

  function end(report?: () => void) {
    if (isFinished) return
    isFinished = true
    window.removeEventListener('keydown', onKey)
    report?.()
    leaveHistory?.()
  }

  function requestClose() {
    if (performance.now() - openedAt >= guardTime) end(cancel)
  }

  function onKey(event: KeyboardEvent) {
    if (event.key === 'Escape' && isShown.value) requestClose()
  }

  onMounted(() => {
    openedAt = performance.now()
    leaveHistory = addHistoryEntry(name, () => end(cancel))
    window.addEventListener('keydown', onKey)
  })
  onBeforeUnmount(() => end())

  return { isShown, finish: end, requestClose }
}
