import { onActivated, onBeforeUnmount, onMounted } from 'vue'
import type { Ref } from 'vue'
import { addHistoryEntry } from '@/shell/navigation/historyEntry.ts'
import { useEscape, useFocusReturn } from '@/shell/popups/overlay.ts'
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

  function enterHistory() {
    leaveHistory = addHistoryEntry(name, () => end(cancel))
  }

  function end(report?: () => void) {
    if (isFinished) return
    isFinished = true
    report?.()
    leaveHistory?.()
  }

  function requestClose() {
    if (performance.now() - openedAt >= guardTime) end(cancel)
  }

  useEscape(() => isShown.value && !isFinished, requestClose)

  onMounted(() => {
    openedAt = performance.now()
    enterHistory()
  })
  // The screen was left with this open, and came back by another way than Back: its step lies further down.
  onActivated(() => {
    if (isFinished || !leaveHistory || history.state?.overlay) return
    leaveHistory()
    enterHistory()
  })
  onBeforeUnmount(() => end())

  return { isShown, finish: end, requestClose }
}
