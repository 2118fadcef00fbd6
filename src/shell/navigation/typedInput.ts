import { computed, shallowReactive } from 'vue'
import { router } from './router.ts'

/**
 * Forms that the user has begun to fill in. What comes from outside and would open another screen, or load the page anew,
 * waits or asks first:
 *
 *     if (holdsTypedInput.value) ...
 *     await typedInputLeft()
 *
 * No form needs to register: it holds something once its user has typed, or tapped any control on a screen that has
 * fields, until he goes back from there. A screen that he opens from it, to look after something, keeps it. On the tabs
 * one searches, and fills in nothing but sheets (`isSheetFilled`), which stay with their tab. A note looks after itself, and
 * so does a field that is stored as soon as it is left: `data-autosave`.
 */
const depths = shallowReactive(new Map<string, number>())
/** Those of them with fields of their own: what was typed on a sheet has gone with it. */
const forms = new Set<string>()

const fields =
  'textarea, input:not([readonly]):not([data-autosave]):not([type="search"]):not([type="checkbox"]):not([type="radio"]):not([type="file"])'

const isOnSheet = (field: Element) => field.closest('[role="dialog"]') !== null

const controls = 'button, label, [role]'

/** Fields in which the user has typed, and not only found something. */
const typed = new WeakSet<EventTarget>()

function follow({ type, target }: Event): void {
  if (type === 'input' && target) typed.add(target)
  const { path, meta } = router.currentRoute.value
  if (meta.showFooter || forms.has(path) || !(target instanceof Element)) return
  const isInput = type === 'input' ? target.matches(fields) : target.closest(controls) && document.querySelector(fields)
  if (!isInput) return
  depths.set(path, meta.index ?? 0)
  if (![...document.querySelectorAll(fields)].every(isOnSheet)) forms.add(path)
}
for (const type of ['input', 'click']) window.addEventListener(type, follow, { capture: true })

router.afterEach(({ path, meta }, _from, failure) => {
  // An expired login comes over a form and leads back to it.
  if (failure || path === '/login') return
  for (const [typedAt, depth] of depths) {
    if (typedAt === path || depth <= (meta.index ?? 0)) continue
    depths.delete(typedAt)
    forms.delete(typedAt)
  }
})

export const holdsTypedInput = computed(() => depths.size > 0)

/** What a form knows itself: who has only tapped something there loses nothing. */
const knows = new Map<string, () => boolean>()

/** For the set-up of a form on the shown screen. It counts until the returned function is called. */
export function knowsChanges(isChanged: () => boolean): () => void {
  const { path } = router.currentRoute.value
  knows.set(path, isChanged)
  return () => {
    // Another one may stand in its place by now.
    if (knows.get(path) !== isChanged) return
    knows.delete(path)
    forms.delete(path)
  }
}

/** Whether another screen in its place would take something from the user. */
export const isFormBegun = (): boolean => [...forms].some((path) => knows.get(path)?.() ?? true)

/** A sheet that was given up, or saved, fades out with what is filled in there. */
const openSheet = '[role="dialog"]:not([class*="-leave-active"])'

const filledInSheets = () =>
  [...document.querySelectorAll<HTMLInputElement>(fields)].filter(
    (field) => field.closest(openSheet) && field.value.trim() && field.getClientRects().length,
  )

/** Whether something is filled in on a sheet that lies over the screen. */
export const isSheetFilled = (): boolean => filledInSheets().length > 0

/** Whether the user himself has typed something there. */
export const isSheetTyped = (): boolean => filledInSheets().some((field) => typed.has(field))

/** Resolves when no form holds anything, at once or later. */
export function typedInputLeft(): Promise<void> {
  if (!holdsTypedInput.value) return Promise.resolve()
  return new Promise((resolve) => {
    const stop = router.afterEach(() => {
      if (holdsTypedInput.value) return
      stop()
      resolve()
    })
  })
}
