/** The root font size follows the width of the view, so that every size in rem does. */
export function rootFontSizeFor(width: number): number {
  return width < 667 ? (width / 375) * 16 : 16
}

export function installRootFontSize(): void {
  const apply = () => {
    const width = document.documentElement.clientWidth
    if (width) document.documentElement.style.fontSize = `${rootFontSizeFor(width)}px`
  }
  apply()
  // Some web views tell of a turn before the page has its new width: the resize that follows settles it.
  window.addEventListener('orientationchange', apply)
  window.addEventListener('resize', apply)
}
