/**
 * What fingers do on a chart. Places are parts of the time axis, from 0 to 1: it runs down the screen while the chart is
 * turned. What moves across it is left to the page.
 */
export interface TrendTouch {
  /** the first finger, or one more, is put down */
  start: () => void
  /** the window follows the finger, counted from its start; to the right is back in time */
  drag: (share: number) => void
  /** two fingers were spread or closed around a place: once, until all are lifted */
  pinch: (isCloser: boolean, place: number) => void
  tap: (place: number, length: number) => void
  end: () => void
}

/** px within which a finger may tremble */
const slop = 12
/** how far two fingers move apart or together before it counts */
const spread = 1.6

type Phase = 'waiting' | 'dragging' | 'pinching' | 'over'

export function trendTouch(isTurned: () => boolean, on: TrendTouch) {
  let phase: Phase = 'over'
  let start = { along: 0, across: 0 }
  let distance = 0

  function measure({ currentTarget }: TouchEvent, touch: Touch) {
    const { left, top, width, height } = (currentTarget as Element).getBoundingClientRect()
    const [x, y] = [touch.clientX - left, touch.clientY - top]
    return isTurned() ? { along: y, across: x, length: height } : { along: x, across: y, length: width }
  }
  const apart = ([a, b]: TouchList) => Math.hypot(a!.clientX - b!.clientX, a!.clientY - b!.clientY)

  function touchstart(event: TouchEvent) {
    const { touches, changedTouches } = event
    if (touches.length === 1) {
      phase = 'waiting'
      start = measure(event, touches[0]!)
    } else if (touches.length === 2 && (phase !== 'over' || changedTouches.length === 2)) {
      // One after the other, or, as iOS tells it, both at once.
      phase = 'pinching'
      distance = apart(touches)
    } else phase = 'over'
    on.start()
  }

  function touchmove(event: TouchEvent) {
    const [first, second] = event.touches
    const { along, across, length } = measure(event, first!)
    if (phase === 'waiting') {
      const [far, aside] = [Math.abs(along - start.along), Math.abs(across - start.across)]
      if (Math.max(far, aside) > slop) phase = far > aside ? 'dragging' : 'over'
    }
    if (phase === 'dragging') on.drag((along - start.along) / length)
    if (phase === 'pinching' && second) {
      const ratio = apart(event.touches) / distance
      if (ratio >= spread || ratio <= 1 / spread) {
        phase = 'over'
        on.pinch(ratio > 1, (along + measure(event, second).along) / 2 / length)
      }
    }
    if (event.cancelable && (phase === 'dragging' || second)) event.preventDefault()
  }

  /** The page took a cancelled touch over, to scroll: it was no tap. */
  function touchend(event: TouchEvent) {
    if (event.touches.length) return
    const { along, across, length } = measure(event, event.changedTouches[0]!)
    const isTap =
      phase === 'waiting' && event.type === 'touchend' && Math.hypot(along - start.along, across - start.across) <= slop
    phase = 'over'
    if (isTap) on.tap(Math.min(Math.max(along / length, 0), 1), length)
    on.end()
  }

  return { touchstart, touchmove, touchend, touchcancel: touchend }
}
