import { getCurrentInstance, nextTick, onActivated, onBeforeUnmount, onDeactivated, watch } from 'vue'
import { addHistoryEntry, expectStep } from '../navigation/historyEntry.ts'
import { router } from '../navigation/router.ts'
import { focusInPlace, textFields } from '../screen/focusInPlace.ts'
import { framePainted } from '../screen/framePainted.ts'
import { closeOffBeside, openBeside } from './beside.ts'

type GoesAlong = () => boolean
/** The `close` of each thing that lies over the shown screen, in the order in which they were opened. */
const open = new Map<() => void, GoesAlong>()
let isBack = false
let isClosing = false

/** What closes the uppermost of them. */
export const lastOverlay = (): (() => void) | undefined => [...open.keys()].at(-1)

const closeLast = () => lastOverlay()?.()

/** Whether the screen is left together with the one thing that lies over it. */
const leavesWithScreen = () => open.size === 1 && [...open.values()][0]!()

// This module hears of a step back before the router does, and its guard is the first: see `main.ts`.
router.options.history.listen((_to, _from, { direction }) => {
  isBack = direction === 'back'
  isClosing = isBack && open.size > 0 && !leavesWithScreen()
  if (!isClosing) return
  // The router takes the step forward again. A screen that is opened by closing comes after that.
  expectStep()
  closeLast()
})
router.beforeEach(() => !isClosing)
router.afterEach(() => void (isBack = isClosing = false))

/** Whether the step back that is being taken closes what lies over the screen, which stays. */
export const closesByBack = (): boolean => isClosing

/** For the guard of a screen: whether it is being left by a step back, and not what lies over it. */
export const leavesByBack = (): boolean => isBack && !isClosing

let removeStep: (() => void) | undefined

/** On the first screen after a start Back has no step to take, and the phone closes the app: there, one is lent. */
function lendStep(): void {
  if (open.size === 0) {
    removeStep?.()
    removeStep = undefined
  } else if (!removeStep && router.currentRoute.value.matched.length > 0 && !history.state?.back) {
    removeStep = addHistoryEntry('overlay', () => {
      removeStep = undefined
      closeLast()
      void nextTick(lendStep)
    })
  }
}

/**
 * What lies over a screen. The phone's Back key closes it, and not the screen with everything typed there, and so does
 * Escape: `close` does what a tap on its cross would. What stays open after that keeps the user. While it `goesAlong`, the
 * key leaves the screen as well: then it has to see to its own end.
 */
export function useOverlay(isOpen: () => boolean, close: () => void, goesAlong: GoesAlong = () => false): void {
  let isShown = !isOnHiddenScreen()

  function update(): void {
    if (isShown && isOpen()) open.set(close, goesAlong)
    else open.delete(close)
    lendStep()
  }
  function show(shown: boolean): void {
    isShown = shown
    update()
  }

  useFocusReturn(isOpen)
  watch(isOpen, update, { immediate: true })
  onActivated(() => show(true))
  onDeactivated(() => show(false))
  onBeforeUnmount(() => show(false))
}

/** A sheet may be there only after its screen was left: Back is for the one that is shown. */
function isOnHiddenScreen(): boolean {
  let component = getCurrentInstance()
  while (component && !component.isDeactivated) component = component.parent
  return component !== null
}

// A field that suggests characters takes the key for itself.
const isEscape = (event: KeyboardEvent) => event.key === 'Escape' && !event.isComposing && !event.defaultPrevented
window.addEventListener('keydown', (event) => isEscape(event) && closeLast())

/** Escape for what has its own step in the history, and lies over all the others. */
export function useEscape(isOpen: () => boolean, close: () => void): void {
  function onKey(event: KeyboardEvent): void {
    if (!isEscape(event) || !isOpen()) return
    event.preventDefault()
    close()
  }
  window.addEventListener('keydown', onKey, { capture: true })
  onBeforeUnmount(() => window.removeEventListener('keydown', onKey, { capture: true }))
}

/** A dialog, and what it has taken in from elsewhere on the page by `aria-owns`. */
function partsOf(element: Element | null): Element[] {
  const place = element?.closest('[aria-modal="true"], [id]')
  const dialog =
    element?.closest('[aria-modal="true"]') ?? (place && document.querySelector(`[aria-owns="${place.id}"]`))
  const owned = document.getElementById(dialog?.getAttribute('aria-owns') ?? '')
  return [dialog, owned].filter((part) => part instanceof Element)
}

const controlsIn = (part: Element) =>
  [...part.querySelectorAll<HTMLElement>('button, a, input, textarea, select, [tabindex]')].filter(
    (control) => control.tabIndex >= 0 && !control.matches(':disabled') && control.getClientRects().length > 0,
  )

/** The key Tab goes round in the dialog: what lies under it takes no taps either. */
window.addEventListener('keydown', (event) => {
  if (event.key !== 'Tab') return
  const { activeElement } = document
  const parts = partsOf(activeElement).filter((part) => controlsIn(part).length > 0)
  const at = parts.findIndex((part) => part.contains(activeElement))
  if (at < 0) return
  const controls = controlsIn(parts[at]!)
  const edge = event.shiftKey ? controls[0] : controls.at(-1)
  const other = controlsIn(parts.at((at + (event.shiftKey ? -1 : 1)) % parts.length)!)
  const next = event.shiftKey ? other.at(-1) : other[0]
  const isAtEdge = activeElement === edge || (event.shiftKey && activeElement === parts[at])
  if (!isAtEdge || !next) return
  event.preventDefault()
  next.focus()
})

/** A screen reader goes on inside the dialog around this element, unless a field in there has the focus already. */
export function focusDialog(inside: Element | null | undefined): void {
  const dialog = inside?.closest<HTMLElement>('[role="dialog"]')
  if (!dialog?.contains(document.activeElement)) dialog?.focus({ preventScroll: true })
}

let lastFocused: Element | undefined
window.addEventListener('focusin', ({ target }) => (lastFocused = target as Element))

/** What has the focus. A button that is busy has lost it, and is meant all the same. */
function findFocused(): Element {
  const { activeElement, body } = document
  const isBusy = (!activeElement || activeElement === body) && lastFocused?.matches(':disabled')
  return (isBusy && lastFocused) || activeElement || body
}

/** What had the focus before each open box, in the order in which they were opened. */
const origins: { element: Element }[] = []

/** A button that was busy behind the box takes the focus only with the next frame. */
async function focusAgain(element: HTMLElement): Promise<void> {
  const { activeElement } = document
  focusInPlace(element)
  if (document.activeElement === element) return
  await framePainted()
  if ([activeElement, document.body].includes(document.activeElement)) focusInPlace(element)
}

/** Who goes through the screen by keys or by ear goes on where he was. A text field would call up the keyboard. */
export function useFocusReturn(isOpen: () => boolean): void {
  /** set while it is open */
  let origin: (typeof origins)[number] | undefined

  function start(): void {
    origin = { element: findFocused() }
    origins.push(origin)
    update()
  }
  function update(): void {
    if (origin) void nextTick(closeOffBeside)
  }
  function end(): void {
    if (!origin) return
    const before = origin.element
    const place = origins.indexOf(origin)
    origins.splice(place, 1)
    // A question that was asked from this box outlives it.
    const next = origins[place]
    const asking = next?.element.closest('[aria-modal]')
    if (next && asking && !asking.contains(before)) next.element = before
    // What is beside an open box takes no focus.
    openBeside()
    update()
    const { activeElement } = document
    const box = activeElement?.closest('[aria-modal]')
    // What dims the page takes the focus with the tap that closes a sheet, and goes with it.
    const isNowhere = !activeElement || activeElement.matches('body, .van-overlay')
    const isElsewhere = !isNowhere && (!box || box.contains(before))
    if (before instanceof HTMLElement && !before.matches(textFields) && !isElsewhere) void focusAgain(before)
    origin = undefined
  }

  watch(isOpen, (open) => (open ? start() : end()), { immediate: true })
  onActivated(update)
  onDeactivated(update)
  onBeforeUnmount(end)
}
