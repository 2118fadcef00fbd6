/** Where light and words stand. All lengths are pixels of the window. */

export interface Box {
  top: number
  left: number
  width: number
  height: number
}

export interface Light extends Box {
  radius: number
}

export interface Bubble {
  top: number
  left: number
  width: number
  /** which way its tail points, and how far from its left edge */
  tail?: 'up' | 'down'
  tailX: number
}

const edge = 16
const nearestToWindow = 12
const fromTarget = 18
const widest = 300
const tailFromCorner = 22
const aroundButton = 6
const usualRadius = 24

const within = (value: number, least: number, most: number) => Math.max(least, Math.min(most, value))

export function lightOn({ top, left, width, height }: Box, corner: number, isRound: boolean): Light {
  if (!isRound) return { top, left, width, height, radius: corner || usualRadius }
  const wide = width + 2 * aroundButton
  return {
    top: top - aroundButton,
    left: left - aroundButton,
    width: wide,
    height: height + 2 * aroundButton,
    radius: wide / 2,
  }
}

/** The words stand where there is more room beside the target; without one they rest at the lower edge. */
export function placeBubble(
  target: Box | undefined,
  window: { width: number; height: number },
  height: number,
): Bubble {
  if (!target) {
    return { top: Math.max(edge, window.height - height - 24), left: edge, width: window.width - 2 * edge, tailX: 0 }
  }
  const width = Math.min(window.width - 2 * edge, widest)
  const bottom = target.top + target.height
  const isAbove = target.top >= window.height - bottom
  const top = isAbove ? target.top - fromTarget - height : bottom + fromTarget
  const centre = target.left + target.width / 2
  const left = within(centre - width / 2, edge, window.width - edge - width)
  return {
    top: Math.max(nearestToWindow, Math.min(top, window.height - nearestToWindow - height)),
    left,
    width,
    tail: isAbove ? 'down' : 'up',
    tailX: within(centre - left, tailFromCorner, width - tailFromCorner),
  }
}

/**
 * How far to scroll an area so that an element stands in the part of it that the words leave free: a low one at the end of
 * it, a higher one in its middle, or from its start on, below the words.
 */
export function scrollIntoRoom(element: Box, area: Box, scrolled: number, bubbleHeight: number): number {
  const taken = bubbleHeight ? bubbleHeight + 28 : 0
  const room = taken ? Math.max(120, area.height - taken) : area.height
  const from = element.top - area.top + scrolled
  if (element.height < 80) return Math.max(0, from + element.height + 8 - room)
  const belowWords = Math.max(12, nearestToWindow + bubbleHeight + fromTarget - area.top)
  const above = element.height < room - 24 ? Math.max(12, (room - element.height) / 2) : belowWords
  return Math.max(0, from - above)
}

/** Everything but the light, as a shape that can be cut out of a layer. */
export function around({ top, left, width, height }: Box): string {
  const [right, bottom] = [left + width, top + height]
  const corners = [
    [left, top],
    [right, top],
    [right, bottom],
    [left, bottom],
    [left, top],
  ]
  return `polygon(evenodd, 0 0, 100% 0, 100% 100%, 0 100%, 0 0, ${corners.map(([x, y]) => `${x}px ${y}px`).join(', ')})`
}
