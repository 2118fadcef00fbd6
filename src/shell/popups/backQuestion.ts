import { onBeforeUnmount, onMounted } from 'vue'
import { onBeforeRouteLeave } from 'vue-router'
import { expectStep } from '../navigation/historyEntry.ts'
import { goBack, router } from '../navigation/router.ts'
import { knowsChanges } from '../navigation/typedInput.ts'
import { ToastSuccess } from '../toast/toast.ts'
import { askToDiscard } from './askToDiscard.ts'
import { leavesByBack } from './overlay.ts'

/**
 * Whether the user has changed something since he first touched a form: until then it fills itself in. `content` is what
 * he can change. Who only scrolls, or puts the cursor into a field, changes nothing yet.
 */
export function useFormChanges(content: () => unknown) {
  let untouched: string | undefined
  // A field that he has only looked at may hold a text where a number was.
  const asText = () =>
    JSON.stringify(content(), (_, value) => (value === null ? '' : typeof value === 'number' ? String(value) : value))

  function note({ type, target }: Event): void {
    const isCursor = type === 'click' && target instanceof Element && target.matches('input, textarea')
    if (!isCursor) untouched ??= asText()
  }
  const touches = ['click', 'input'] as const
  onMounted(() => touches.forEach((touch) => window.addEventListener(touch, note, { capture: true })))
  onBeforeUnmount(() => touches.forEach((touch) => window.removeEventListener(touch, note, { capture: true })))

  const isChanged = () => untouched !== undefined && untouched !== asText()
  return {
    isChanged,
    /** for what the form fills in by itself once it is there: that is no change of the user's */
    fillIn(fill: () => void): void {
      const isKept = isChanged()
      fill()
      if (untouched !== undefined && !isKept) untouched = asText()
    },
    /** what was changed is stored, or given up */
    forget: () => void (untouched = undefined),
  }
}
export type FormChanges = ReturnType<typeof useFormChanges>

/** Back from a form in which something was changed asks first. Whatever else leads away from it does not. */
export function useBackQuestion(changes: () => Pick<FormChanges, 'isChanged' | 'forget'> | null | undefined) {
  onBeforeUnmount(knowsChanges(() => changes()?.isChanged() ?? false))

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

/** For whoever wants to leave a form that is being saved. */
export const tellSaving = (): void => ToastSuccess('正在保存，请稍候')

/**
 * A form that is a page of its own:
 *
 *     const { back, forget } = useFormPage(() => form, () => isSaving.value)
 *     forget()        // it is stored: the way back is free, also before `isSaving` ends
 *
 *     <TitleBar left-arrow @click-left="back" />
 *
 * Saving may still fail: until then what was typed keeps its user.
 */
export function useFormPage(content: () => unknown, isSaving = () => false) {
  const changes = useFormChanges(content)
  const { leave, holdsBack } = useBackQuestion(() => changes)
  function waits(): boolean {
    const isHeld = isSaving() && changes.isChanged()
    if (isHeld) tellSaving()
    return isHeld
  }
  onBeforeRouteLeave(({ path }) => path === '/login' || !((leavesByBack() && waits()) || holdsBack()))
  return { back: () => void (waits() || leave(goBack)), forget: changes.forget }
}
