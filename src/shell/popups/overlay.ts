import { nextTick, onActivated, onBeforeUnmount, watch } from 'vue'
import { addHistoryEntry } from '../historyEntry.ts'

/**
 * What lies over a screen. The phone's Back key closes it, and not the screen with everything typed there: `close` does
 * what a tap on its cross would. What stays open after that keeps the user.
 */
export function useOverlay(name: string, isOpen: () => boolean, close: () => void): void {
  let leaveHistory: (() => void) | undefined
  let isThere = true

  function release(): void {
    leaveHistory?.()
    leaveHistory = undefined
  }

  function hold(): void {
    leaveHistory = addHistoryEntry(name, async () => {
      leaveHistory = undefined
      close()
      await nextTick()
      if (isThere && isOpen() && !leaveHistory) hold()
    })
  }

  useFocusReturn(isOpen)
  watch(isOpen, (open) => (open ? hold() : release()), { immediate: true })
  // The screen was left with this open, and came back by another way than Back: its step lies further down.
  onActivated(() => {
    if (!isOpen() || history.state?.overlay) return
    release()
    hold()
  })
  onBeforeUnmount(() => {
    isThere = false
    release()
  })
}

/** The key Tab goes round in the dialog: what lies under it takes no taps either. */
window.addEventListener('keydown', (event) => {
  const dialog = event.key === 'Tab' && document.activeElement?.closest('[aria-modal="true"]')
  if (!dialog) return
  const controls = [...dialog.querySelectorAll<HTMLElement>('button, a, input, textarea, select, [tabindex]')].filter(
    (control) => control.tabIndex >= 0 && !control.matches(':disabled') && control.getClientRects().length > 0,
  )
  const [edge, next] = event.shiftKey ? [controls[0], controls.at(-1)] : [controls.at(-1), controls[0]]
  const isAtEdge = document.activeElement === edge || (event.shiftKey && document.activeElement === dialog)
  if (!isAtEdge || !next) return
  event.preventDefault()
  next.focus()
})

/** A screen reader goes on inside the dialog around this element, unless a field in there has the focus already. */
export function focusDialog(inside: Element | null | undefined): void {
  const dialog = inside?.closest<HTMLElement>('[role="dialog"]')
  if (!dialog?.contains(document.activeElement)) dialog?.focus({ preventScroll: true })
}

/** Who goes through the screen by keys or by ear goes on where he was. A text field would call up the keyboard. */
export function useFocusReturn(isOpen: () => boolean): void {
  let before: Element | null = null

  function giveBack(): void {
    const { activeElement } = document
    const isElsewhere = activeElement && activeElement !== document.body && !activeElement.closest('[aria-modal]')
    if (before instanceof HTMLElement && !before.matches('input, textarea') && !isElsewhere) before.focus({ preventScroll: true })
    before = null
  }

  watch(isOpen, (open) => (open ? (before = document.activeElement) : giveBack()), { immediate: true })
  onBeforeUnmount(giveBack)
}
