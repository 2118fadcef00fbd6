/** How a picture in the viewer lies: around its centre, then moved by whole screen pixels. */
export interface View {
  scale: number
  x: number
  y: number
  /** degrees, not wrapped */
  rotation: number
}

export interface Finger {
  clientX: number
  clientY: number
}

const distance = ([a, b]: readonly Finger[]) =>
  a && b ? Math.max(1, Math.hypot(a.clientX - b.clientX, a.clientY - b.clientY)) : 1

/** Two fingers zoom, one finger moves a zoomed picture. Each call answers how the picture lies after it. */
export class PreviewGestures {
  private pinch: { distance: number; scale: number } | undefined
  private drag: { x: number; y: number } | undefined

  start(view: View, fingers: readonly Finger[]): void {
    const [finger] = fingers
    if (fingers.length > 1) {
      this.pinch = { distance: distance(fingers), scale: view.scale }
      this.drag = undefined
    } else if (finger && view.scale > 1) {
      this.drag = { x: finger.clientX - view.x, y: finger.clientY - view.y }
    }
  }

  move(view: View, fingers: readonly Finger[]): View {
    const [finger] = fingers
    if (fingers.length > 1 && this.pinch) {
      const scale = (this.pinch.scale * distance(fingers)) / this.pinch.distance
      return { ...view, scale: Math.min(5, Math.max(1, scale)) }
    }
    if (fingers.length === 1 && finger && this.drag && view.scale > 1) {
      return { ...view, x: finger.clientX - this.drag.x, y: finger.clientY - this.drag.y }
    }
    return view
  }

  /** `fingers`: those still on the screen. */
  end(view: View, fingers: readonly Finger[]): View {
    if (fingers.length < 2) this.pinch = undefined
    if (fingers.length) return view
    this.drag = undefined
    return view.scale <= 1.02 ? { ...view, scale: 1, x: 0, y: 0 } : view
  }
}
