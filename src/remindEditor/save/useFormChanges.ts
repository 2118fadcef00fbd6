import { onBeforeUnmount, onMounted } from 'vue'
import { expectStep } from '@/shell/navigation/historyEntry.ts'
import { goBack, router } from '@/shell/navigation/router.ts'
import { askToDiscard } from '@/shell/popups/askToDiscard.ts'
import { leavesByBack } from '@/shell/popups/overlay.ts'
import type { RemindForm } from '../form/remindForm.ts'

/** What the user can change, as text. A field that he has only looked at may hold a text where a number was. */
function contentOf(form: RemindForm): string {
  const { reminderData, takeTimeList, takeDoseList, isSameDose, repeatTime, checkVal, remindWay3Channel } = form
  const { isIntelligentReminder, isCriticalReminder, isAuto } = form
  const ways = [checkVal, remindWay3Channel, isIntelligentReminder, isCriticalReminder, isAuto]
  return JSON.stringify([reminderData, takeTimeList, takeDoseList, isSameDose, repeatTime, ways], (_, value) =>
    value === null ? '' : typeof value === 'number' ? String(value) : value,
  )
}

const touches = ['pointerdown', 'click', 'keydown', 'input'] as const

/** Whether the user has changed something since he first touched the form: until then it fills itself in. */
export function useFormChanges(form: RemindForm) {
  let untouched: string | undefined
  const note = () => void (untouched ??= contentOf(form))
  onMounted(() => touches.forEach((touch) => window.addEventListener(touch, note, { capture: true })))
  onBeforeUnmount(() => touches.forEach((touch) => window.removeEventListener(touch, note, { capture: true })))

  return {
    isChanged: () => untouched !== undefined && untouched !== contentOf(form),
    /** what was changed is stored, or given up */
    forget: () => void (untouched = undefined),
  }
}
export type FormChanges = ReturnType<typeof useFormChanges>

/** Back from a form in which something was changed asks first. Whatever else leads away from it does not. */
export function useBackQuestion(changes: () => FormChanges | null | undefined) {
  async function leave(go: () => void): Promise<void> {
    const { path } = router.currentRoute.value
    if (changes()?.isChanged() && !(await askToDiscard())) return
    // An expired login may have come over the question: the form waits for its user.
    if (router.currentRoute.value.path !== path) return
    changes()?.forget()
    go()
  }

  /** For the guard of the screen: whether the phone's Back key has to wait for an answer. */
  function holdsBack(): boolean {
    if (!leavesByBack() || !changes()?.isChanged()) return false
    expectStep()
    void leave(goBack)
    return true
  }

  return { leave, holdsBack }
}
