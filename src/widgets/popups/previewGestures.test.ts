/*
 * Feeds finger positions to the gestures by hand and checks the view that each step returns, which
 * the caller has to pass into the next.
 */
import { expect, test } from 'vitest'
import { PreviewGestures } from './previewGestures.ts'
import type { Finger, View } from './previewGestures.ts'

const whole: View = { scale: 1, x: 0, y: 0, rotation: 0 }
const at = (clientX: number, clientY = 0): Finger => ({ clientX, clientY })

/** Two fingers 100 px apart open to `width`, then all are lifted. */
function pinch(gestures: PreviewGestures, view: View, width: number) {
  gestures.start(view, [at(0), at(100)])
  return gestures.end(gestures.move(view, [at(0), at(width)]), [])
}

// 101 px gives 1.01, which is within 1.02 and snaps back to 1 on lifting; 900 px gives 9, held to
// 5.
test.each([
  [101, 1],
  [150, 1.5],
  [900, 5],
  [10, 1],
])('a pinch from 100 to %i px leaves the picture at %f times its size', (width, scale) => {
  expect(pinch(new PreviewGestures(), whole, width)).toEqual({ ...whole, scale })
})

test('one finger moves the picture only while it is zoomed', () => {
  const gestures = new PreviewGestures()
  gestures.start(whole, [at(10, 10)])
  expect(gestures.move(whole, [at(60, 10)])).toEqual(whole)
  gestures.end(whole, [])

  const zoomed = pinch(gestures, whole, 200)
  gestures.start(zoomed, [at(10, 10)])
  const moved = gestures.move(zoomed, [at(60, 40)])
  expect(moved).toMatchObject({ x: 50, y: 30 })

  // A second drag goes on from there; a second finger ends it.
  gestures.end(moved, [])
  // The drag keeps the offset 0 - 50 = -50, so a finger at 1 puts the picture at 51.
  gestures.start(moved, [at(0, 0)])
  expect(gestures.move(moved, [at(1, 1)])).toMatchObject({ x: 51, y: 31 })
  gestures.start(moved, [at(0, 0), at(100, 0)])
  gestures.end(moved, [at(0, 0)])
  // The second finger cleared the drag, and lifting it starts no new one.
  expect(gestures.move(moved, [at(90, 90)])).toEqual(moved)
})
