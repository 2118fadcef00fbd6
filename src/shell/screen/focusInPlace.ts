/** What calls up the keyboard when it gets the focus: nobody has asked for that on the way back. */
export const textFields = 'input, textarea, [contenteditable="true"]'

/** Nothing scrolls for the focus: iOS before 15 does all the same. */
export function focusInPlace(element: HTMLElement): void {
  const screen = element.closest('.screen')
  const before = screen?.scrollTop
  element.focus({ preventScroll: true })
  if (screen && before !== undefined && screen.scrollTop !== before) screen.scrollTop = before
}
