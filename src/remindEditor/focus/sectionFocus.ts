/** Which section of the editor the user is at, from where the sections stand on the screen. All lengths in px. */

export interface Box {
  top: number
  bottom: number
  height: number
  width: number
}

/** How far the content is scrolled, and how much of it is left below. */
export interface Scroll {
  top: number
  left: number
}

/** How far the content is scrolled, in per cent. */
export const scrollPercent = ({ top, left }: Scroll): number =>
  Math.min(100, Math.max(0, Math.round((top / Math.max(1, top + left)) * 100)))

/** The part of the window in which the content can be seen, the on-screen keyboard left out. */
export function visibleBand(
  content: Pick<Box, 'top' | 'bottom'>,
  windowHeight: number,
  viewport?: { offsetTop: number; height: number } | null,
): Pick<Box, 'top' | 'bottom'> {
  const bottom = Math.min(content.bottom, windowHeight)
  if (!viewport?.height) return { top: content.top, bottom }
  return {
    top: Math.max(content.top, viewport.offsetTop),
    bottom: Math.min(bottom, viewport.offsetTop + viewport.height),
  }
}

/** The section to focus: the last that begins above the upper third, or the very last once the content ends. */
export function sectionInFocus<Section extends Box>(
  sections: Section[],
  { top, bottom }: Pick<Box, 'top' | 'bottom'>,
  scroll: Scroll,
): Section | undefined {
  const band = Math.max(1, bottom - top)
  const at = (share: number) => top + share * band
  const candidates = sections.filter(({ height, width }) => height >= 8 && width >= 8)
  const last = candidates.at(-1)
  const isAtEnd =
    last !== undefined &&
    scroll.top > 8 &&
    ((last.top < at(0.55) && last.bottom > at(0.28)) ||
      (scroll.left <= 16 && last.top < at(0.74) && last.bottom > at(0.36)))
  if (isAtEnd) return last
  return candidates.filter((section) => section.top < at(0.28)).pop() ?? candidates[0]
}
