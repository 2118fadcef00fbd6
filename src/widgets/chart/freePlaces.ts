interface Label {
  /** its middle */
  x: number
  y: number
  text: number | string
}

/** Half the width of a text in px, roughly: a Chinese character is as wide as two others. */
export const halfWidth = (text: number | string, rem: number): number =>
  String(text).replace(/[^ -~]/g, '..').length * 0.22 * rem

/** Tells of one text after the other whether it has room. One that lies on another is left out: what is left of that would pass for a value. */
export function freePlaces(rem: number): (label: Label) => boolean {
  const taken: { x: number; y: number; half: number }[] = []
  return ({ x, y, text }) => {
    const half = halfWidth(text, rem)
    const isFree = taken.every(
      (other) => Math.abs(other.x - x) > other.half + half || Math.abs(other.y - y) > 0.75 * rem,
    )
    if (isFree) taken.push({ x, y, half })
    return isFree
  }
}
