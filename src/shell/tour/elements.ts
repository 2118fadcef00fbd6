import type { Wanted } from './steps.ts'

/** The elements that the tour talks of, as they are on the screen at the moment. */

const smallest = 8

export function isSeen(element: Element): boolean {
  const { width, height } = element.getBoundingClientRect()
  return width >= smallest && height >= smallest
}

function isInView(element: Element): boolean {
  const { top, bottom } = element.getBoundingClientRect()
  return bottom >= 0 && top <= window.innerHeight
}

/** One in the window comes first. What is hidden or closed has no size. */
export function findElement(
  wanted: Wanted | undefined,
  fill: (text: string) => string = String,
): HTMLElement | undefined {
  if (!wanted) return undefined
  const [selector, text = ''] = typeof wanted === 'string' ? [wanted] : wanted
  const words = fill(text)
  const matching = [...document.querySelectorAll<HTMLElement>(selector)].filter(
    (element) => isSeen(element) && (!words || element.textContent?.includes(words)),
  )
  const found = matching.find(isInView) ?? matching[0]
  return found?.closest<HTMLElement>('button, fieldset, .box1') ?? found
}

/** Whether nothing lies over its edges: heads and bars stay while the rest of a screen scrolls. */
export function isWhole(element: HTMLElement, own: HTMLElement | null): boolean {
  const { top, bottom, left, width } = element.getBoundingClientRect()
  return [top + 2, bottom - 2].every((y) => {
    const there = document.elementsFromPoint(left + width / 2, y).find((found) => !own?.contains(found))
    return there !== undefined && element.contains(there)
  })
}

/** What is typed into the field that is lit. */
export const typedIn = (target: HTMLElement | undefined): string =>
  target instanceof HTMLInputElement ? target.value.trim() : ''

/** Whether something lies over the screen that has nothing to do with what is lit. */
export function isCovered(target: HTMLElement | undefined, own: HTMLElement | null): boolean {
  const dialogs = [...document.querySelectorAll<HTMLElement>('[role="dialog"]')].filter(
    (dialog) => !own?.contains(dialog) && dialog.getClientRects().length > 0,
  )
  return dialogs.some((dialog) => !target || !dialog.contains(target))
}
