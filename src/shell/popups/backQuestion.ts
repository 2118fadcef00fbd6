import { nextTick, onActivated, onBeforeUnmount, onMounted, watch } from 'vue'
import { onBeforeRouteLeave } from 'vue-router'
import { expectStep } from '../navigation/historyEntry.ts'
import { goBack, router } from '../navigation/router.ts'
import { knowsChanges } from '../navigation/typedInput.ts'
import { useShown } from '../screen/whileShown.ts'
import { ToastSuccess } from '../toast/toast.ts'
import { askToDiscard } from './askToDiscard.ts'
import { leftPages } from './leftPages.ts'
import { followSave } from './leftSaves.ts'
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
    /** What stands there counts as changed until it is stored, also where the user has found it filled in. */
    claim: () => void (untouched = ''),
    /** what was changed is stored, or given up */
    forget: () => void (untouched = undefined),
  }
}
export type FormChanges = ReturnType<typeof useFormChanges>

/** A form, for whoever leads away from it. */
export interface Form {
  isChanged: () => boolean
  forget: () => void
  claim?: () => void
  /** it is on its way, and not stored yet */
  isSaving?: () => boolean
  /** what it is about, where its heading does not say so */
  subject?: () => string
}

/** For whoever wants to leave a form that is being saved. */
export const tellSaving = (): void => ToastSuccess('正在保存，请稍候')

/** A save keeps its user no longer than this. */
const longestHold = 10_000

/**
 * Closing a form in which something was changed asks first. While it is being saved it stays open: that may fail. After ten
 * seconds its user may go, and the save goes on. When he opens the form again while it `isWaiting`, it is to be as it was.
 *
 *     const { leave, isWaiting } = useWayOut(() => form.value?.changes, () => isOpen)
 *     leave(() => emit('close'))
 */
export function useWayOut(form: () => Form | null | undefined, isOpen = () => true) {
  const isSaving = () => form()?.isSaving?.() ?? false
  let savedSince = 0
  onMounted(() => watch(isSaving, () => (savedSince = performance.now()), { flush: 'sync' }))
  const isShown = useShown()
  // Who comes back to it reads why it takes no taps. On the way to another record it goes first.
  const greet = () => void nextTick(() => isShown() && isSaving() && tellSaving())
  onActivated(greet)
  watch(isOpen, (isBack) => isBack && greet())

  function isHeld(): boolean {
    const holds = isSaving() && performance.now() - savedSince < longestHold
    if (holds) tellSaving()
    return holds
  }

  let left: Form | undefined
  /** The form was left while it was being saved, and is not stored yet: it has to be there as it was. */
  const isWaiting = () => left !== undefined && left === form() && (isSaving() || left.isChanged())

  function letGo(): void {
    const mine = (left = form()!)
    mine.claim?.()
    void followSave(mine, () => isShown() && isOpen() && form() === mine)
  }

  async function leave(go: () => void): Promise<void> {
    if (isHeld()) return
    if (isSaving()) letGo()
    else {
      const { path } = router.currentRoute.value
      if (form()?.isChanged() && !(await askToDiscard())) return
      // An expired login may have come over the question: the form waits for its user.
      if (router.currentRoute.value.path !== path) return
      form()?.forget()
      left = undefined
    }
    go()
  }

  /** For the guard of a page: whether its user has to wait for the save. Only Back does: a card or a tag opens at once. */
  function holdsUser(): boolean {
    const { path } = router.currentRoute.value
    leftPages.delete(path)
    if (!isSaving()) return false
    if (leavesByBack() && isHeld()) return true
    const mine = form()!
    leftPages.set(path, () => mine.isSaving!() || mine.isChanged())
    letGo()
    return false
  }

  return { isSaving, isWaiting, leave, holdsUser }
}

/** Back from a form in which something was changed asks first. Whatever else leads away from it does not. */
export function useBackQuestion(form: () => Form | null | undefined) {
  const { isSaving, leave, holdsUser } = useWayOut(form)
  onBeforeUnmount(knowsChanges(() => !isSaving() && (form()?.isChanged() ?? false)))

  /** For the guard of the screen: whether the phone's Back key has to wait, for a save or for an answer. */
  function holdsBack(): boolean {
    if (holdsUser()) return true
    if (isSaving() || !leavesByBack() || !form()?.isChanged()) return false
    expectStep()
    void leave(goBack)
    return true
  }

  return { leave, holdsBack }
}

/**
 * A form that is a page of its own:
 *
 *     const { back, forget } = useFormPage(() => form, () => isSaving.value)
 *     forget()        // it is stored: the way back is free, also before `isSaving` ends
 *
 *     <TitleBar left-arrow @click-left="back" />
 */
export function useFormPage(content: () => unknown, isSaving = () => false) {
  const changes = useFormChanges(content)
  const form = { ...changes, isSaving: () => isSaving() && changes.isChanged() }
  const { leave, holdsBack } = useBackQuestion(() => form)
  onBeforeRouteLeave(({ path }) => path === '/login' || !holdsBack())
  return { back: () => void leave(goBack), forget: changes.forget }
}
