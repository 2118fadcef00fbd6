/**
 * While a box is open, nothing beside it can be used, not by a screen reader either: it passes over what is `inert`.
 * Passing messages and the words of the tour lie over every box, and say so with `data-over-all`.
 */

/** Marks what this file has made inert: a form that is being saved is so by itself, and stays so. */
const mark = 'beside'

/** The boxes on show, in the order in which they were opened. */
let boxes: Element[] = []

const isShown = (box: Element) => box.getClientRects().length > 0 && !box.closest('[class*="-leave-active"]')
const isOverScreens = (box: Element) => !box.closest('.screen')

/** What dims the page takes the taps beside the box. */
const isMask = (element: Element, box: Element) =>
  element === box.previousElementSibling && !element.childElementCount && !element.textContent

function besideOf(box: Element): Element[] {
  const found: Element[] = []
  for (let inside = box; inside !== document.body && inside.parentElement; inside = inside.parentElement)
    found.push(...[...inside.parentElement.children].filter((other) => other !== inside && !isMask(other, box)))
  return found.filter(
    (element) => !element.matches('script, style, [data-over-all]') && !element.querySelector('[data-over-all]'),
  )
}

/** What is closed off now: a screen that is kept alive has left the page meanwhile. */
const closedOff = new Set<Element>()

export function openBeside(except?: ReadonlySet<Element>): void {
  for (const element of closedOff)
    if (!except?.has(element)) {
      if (element.getAttribute('inert') === mark) element.removeAttribute('inert')
      closedOff.delete(element)
    }
}

/** Call it once the page shows what was opened or closed. */
export function closeOffBeside(): void {
  const shown = [...document.querySelectorAll('[aria-modal="true"]')].filter(isShown)
  boxes = [...boxes.filter((box) => shown.includes(box)), ...shown.filter((box) => !boxes.includes(box))]
  const top = boxes.filter(isOverScreens).at(-1) ?? boxes.at(-1)
  const beside = new Set(top && besideOf(top))
  openBeside(beside)
  for (const element of beside)
    if (!element.hasAttribute('inert')) {
      element.setAttribute('inert', mark)
      closedOff.add(element)
    }
}

// What a tap or key in a box closes may put the focus on something beside it at once. And should a box ever go without a
// word, the next tap finds out: nobody must stand before a dead page.
for (const type of ['click', 'keydown'])
  window.addEventListener(
    type,
    (event) => {
      const isTyping = event instanceof KeyboardEvent && !['Enter', 'Escape'].includes(event.key)
      if (!boxes.length || isTyping) return
      const before = [...closedOff]
      openBeside()
      window.setTimeout(() => {
        // Most taps close nothing. Measured while it is open, a long list would get its style anew, twice for each tap.
        for (const element of before)
          if (!element.hasAttribute('inert') && !element.contains(document.activeElement)) {
            element.setAttribute('inert', mark)
            closedOff.add(element)
          }
        closeOffBeside()
      })
    },
    { capture: true },
  )
