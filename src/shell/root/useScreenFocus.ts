import { router } from '../navigation/router.ts'
import { focusInPlace, textFields } from '../screen/focusInPlace.ts'
import { framePainted } from '../screen/framePainted.ts'

const nameOf = (control: Element) => control.getAttribute('aria-label') ?? control.textContent

const placeNow = () => Number(history.state?.position) || 0

/**
 * Who goes through the application by keys or by ear begins at the heading of each new screen, and goes on where he was
 * on the way back. Call what it returns with each screen that has come.
 */
export function useScreenFocus(): (screen: Element) => void {
  /** what had the focus when a screen was left: itself, and its name by the screen's place in the history */
  const elements = new WeakMap<Element, HTMLElement>()
  const names = new Map<number, string | null>()
  let place = placeNow()
  let isBack = false
  /** Nobody has begun to read: the start itself chooses the first screen. */
  let isStart = true

  // The screen that is left still stands.
  router.afterEach((_to, from, failure) => {
    if (failure) return
    isStart = !from.name || from.name === 'translate'
    const { activeElement } = document
    const screen = !activeElement?.matches(textFields) && activeElement?.closest('.screen')
    if (screen && activeElement instanceof HTMLElement) elements.set(screen, activeElement)
    names.set(place, screen ? nameOf(activeElement!) : null)
    const before = place
    place = placeNow()
    isBack = place < before
  })

  /** Most screens are built anew: the same button is another one then. */
  function findLeft(screen: Element): HTMLElement | undefined {
    const element = elements.get(screen)
    if (element && screen.contains(element)) return element
    const name = names.get(place)
    if (!name) return undefined
    return [...screen.querySelectorAll<HTMLElement>('button, a')].find((control) => nameOf(control) === name)
  }

  return async (screen) => {
    if (isStart) return
    await framePainted()
    const { activeElement } = document
    const around = activeElement?.closest('.screen')
    // A field has it already, a sheet that came along, or the tab that was tapped.
    if (activeElement !== document.body && (!around || around === screen)) return
    const headings = [...screen.querySelectorAll<HTMLElement>('h1, h2')]
    // The title bar of some screens leaves the name to a picture below it.
    const heading = headings.find((each) => each.textContent.trim() && each.getClientRects().length) ?? headings[0]
    if (heading) heading.tabIndex = -1
    const target = (isBack && findLeft(screen)) || heading
    if (target) focusInPlace(target)
  }
}
