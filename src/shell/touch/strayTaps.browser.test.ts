/*
 * Sends made-up mouse events to whatever lies at a point and records which controls receive a
 * click once the window's listeners have sorted out the stray ones.
 */
import { beforeEach, expect, test } from 'vitest'
import { dropStrayTaps } from './strayTaps.ts'

// Registered once for the whole page: the last accepted tap is remembered from one test to the
// next.
dropStrayTaps()

function button(name: string, left: number, onClick: () => void): HTMLButtonElement {
  const element = document.createElement('button')
  element.textContent = name
  element.style.cssText = `position: fixed; left: ${left}px; top: 100px; width: 60px; height: 40px`
  element.addEventListener('click', onClick)
  return element
}

/** A finger on what lies at this place. */
function tap(x: number): void {
  // `detail` must not be 0, or the click passes as one from a key and is never checked.
  const place = { bubbles: true, cancelable: true, detail: 1, clientX: x, clientY: 110 }
  const target = document.elementFromPoint(x, 110)!
  for (const type of ['mousedown', 'mouseup', 'click']) target.dispatchEvent(new MouseEvent(type, place))
}

/**
 * Longer than the 350 ms in which a tap can be stray, so no test inherits the tap of the one
 * before.
 */
const pause = () => new Promise((resolve) => setTimeout(resolve, 400))
beforeEach(pause)

test('a second tap does not strike what the first has brought under the finger', async () => {
  const taps: string[] = []
  const below = button('下一屏', 100, () => taps.push('下一屏'))
  const above = button('打开', 100, () => {
    taps.push('打开')
    above.remove()
  })
  document.body.append(below, above)
  tap(110)
  // Only 5 px away, within the reach of 24, but on another control: dropped.
  tap(115)
  expect(taps).toEqual(['打开'])
  await pause()
  tap(115)
  expect(taps).toEqual(['打开', '下一屏'])
  below.remove()
})

test('quick taps on one control all count, and so do those on its neighbour', () => {
  const taps: string[] = []
  const keys = [button('1', 100, () => taps.push('1')), button('2', 165, () => taps.push('2'))]
  document.body.append(...keys)
  // From 122 to 190 is 68 px, beyond the reach, so the change of control is allowed.
  for (const x of [120, 122, 190, 120]) tap(x)
  expect(taps).toEqual(['1', '1', '2', '1'])
  for (const key of keys) key.remove()
})

test('a label and its field are one control', () => {
  const label = document.createElement('label')
  label.style.cssText = 'position: fixed; left: 100px; top: 100px'
  const field = Object.assign(document.createElement('input'), { type: 'checkbox' })
  label.append(field, '不再提醒')
  document.body.append(label)
  // A click on the label's words makes the browser click the field as well; both count as the
  // field, so the second is not dropped.
  tap(130)
  expect(field.checked).toBe(true)
  tap(131)
  expect(field.checked).toBe(false)
  label.remove()
})
