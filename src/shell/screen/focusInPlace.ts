/** Nothing scrolls for the focus: iOS before 15 does all the same. */
export function focusInPlace(element: HTMLElement): void {
  const screen = element.closest('.screen')
  const before = screen?.scrollTop
  element.focus({ preventScroll: true })
  if (screen && before !== undefined && screen.scrollTop !== before) screen.scrollTop = before
}
