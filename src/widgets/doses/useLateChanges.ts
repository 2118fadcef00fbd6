import { onActivated, onBeforeUnmount, onDeactivated, ref, watch } from 'vue'

/** rises when something was stored whose screen had been left by then */
const late = ref(0)

/**
 * Who ticks off a dose and goes on at once may be quicker than the answer: the next screen has read its reminders before,
 * and the dose looks open there, as if it were still to be taken. So that screen reads them again. `tellLate` is to be
 * called with each change that is stored.
 */
export function useLateChanges(readAgain: () => unknown) {
  let isShown = true
  onActivated(() => (isShown = true))
  const leave = () => (isShown = false)
  onDeactivated(leave)
  onBeforeUnmount(leave)
  watch(late, () => void (isShown && readAgain()))

  return { tellLate: () => void (isShown || late.value++) }
}
