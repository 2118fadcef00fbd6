/*
 * Drives the photo viewer in a real browser through openPhotos alone, finding the parts by their
 * labels, sending made-up touches and measuring where the picture ends up on screen. Each test
 * opens the viewer, acts on it and closes it again, by Back, button, tap or key. That last step is
 * needed because openPhotos mounts one viewer and uses it again for later calls. The promise of
 * openPhotos tells a test when the viewer has closed.
 */
import { afterEach, expect, test, vi } from 'vitest'
import { page, userEvent } from 'vitest/browser'
// The router gives the page its address before anything opens.
import '../navigation/router.ts'
import { openPhotos } from './index.ts'

/**
 * Each drawing is 40 by 30, so 4 to 3: the ratios in the size checks below rest on this.
 */
const pictures = ['red', 'green', 'blue'].map(
  (color) =>
    `data:image/svg+xml,<svg xmlns="http://www.w3.org/2000/svg" width="40" height="30"><rect width="40" height="30" fill="${color}"/></svg>`,
)
const closeButton = () => page.getByRole('button', { name: '关闭' })
const firstPicture = () => page.getByRole('img', { name: '第 1 张图片' })

// The wait covers closings that a test started without awaiting, such as by Escape; a viewer still
// open would answer the next test's queries.
afterEach(() => expect.element(closeButton()).not.toBeInTheDocument())

test('pictures turn by arrows and close by Back, which leaves the screen in place', async () => {
  const address = location.href
  // The start counts from 0 while the labels count from 1: 1 shows picture 2, and one turn reaches
  // the last of three, where the arrow onwards is gone.
  const closed = openPhotos(pictures, 1)
  await expect.element(closeButton()).toBeVisible()
  expect(location.href).toBe(`${address}&look`)

  await expect.element(page.getByRole('img', { name: '第 2 张图片' })).toBeVisible()
  await page.getByRole('button', { name: '下一张' }).click()
  await expect.element(page.getByRole('button', { name: '下一张' })).not.toBeInTheDocument()
  await expect.element(page.getByRole('button', { name: '上一张' })).toBeVisible()

  history.back()
  await closed
  expect(location.href).toBe(address)
})

test('closing them by hand takes their step out of the history', async () => {
  const address = location.href
  const closed = openPhotos(pictures)
  await closeButton().click()
  await closed
  // Going back in the history takes effect only later, so the address is polled here.
  await expect.poll(() => location.href).toBe(address)
})

type Point = [x: number, y: number]

/** Where the fingers are, step by step; then they are lifted. */
function touch(...steps: Point[][]): void {
  // Looked up once, since all touches of a gesture go to the element on which it began.
  const target = document.elementFromPoint(innerWidth / 2, innerHeight / 2)!
  const send = (type: string, points: Point[]) => {
    const touches = points.map(([clientX, clientY], identifier) => new Touch({ identifier, target, clientX, clientY }))
    target.dispatchEvent(new TouchEvent(type, { touches, bubbles: true, cancelable: true }))
  }
  // Step 0 is the touchstart and later steps are touchmoves; the empty list afterwards means that
  // no finger is left.
  for (const [at, points] of steps.entries()) send(at ? 'touchmove' : 'touchstart', points)
  send('touchend', [])
}

/** How far the first picture reaches to the left, right, top and bottom, without the room around it in its frame. */
function sidesOf(ratio: number): number[] {
  const { left, top, width, height } = firstPicture().element().getBoundingClientRect()
  // The picture fits whole into its frame, so the tighter direction sets its size. With a frame of
  // 400 by 800 and a ratio of 4/3, min(400, 1067) / 2 gives 200, and half the height is 150.
  const halfWidth = Math.min(width, height * ratio) / 2
  const [x, y] = [left + width / 2, top + height / 2]
  return [x - halfWidth, x + halfWidth, y - halfWidth / ratio, y + halfWidth / ratio]
}
/**
 * Retries until each side is within half a pixel, as sizes settle only after rendering.
 */
const shows = (ratio: number, sides: number[]) =>
  vi.waitFor(() => sidesOf(ratio).forEach((side, at) => expect(side).toBeCloseTo(sides[at]!, 0)))

test('a picture turns by a quarter with each tap; whole at first, it grows five times and moves as far as its edges', async () => {
  const [width, height] = [innerWidth, innerHeight]
  void openPhotos(pictures)
  for (const ratio of [4 / 3, 3 / 4]) {
    // This holds only in a view tall enough for the picture at full width, in both positions. At
    // 400 by 800 the margin is 250 upright and about 133 after a quarter turn.
    const margin = (height - width / ratio) / 2
    await shows(ratio, [0, width, margin, height - margin])

    const apart = (distance: number): Point[] => [
      [width / 2, height / 2 - distance],
      [width / 2, height / 2 + distance],
    ]
    // The fingers go from 20 to 200 apart, which asks for ten times; the expected size is five
    // times.
    touch(apart(10), apart(30), apart(100))
    const [large, tall] = [5 * width, (5 * width) / ratio]
    await shows(ratio, [(width - large) / 2, (width + large) / 2, (height - tall) / 2, (height + tall) / 2])
    // A drag far beyond the view stops where the picture's left and top edges meet those of the
    // view; the next one does the same for right and bottom.
    touch([[9, 9]], [[99, 99]], [[9999, 9999]])
    await shows(ratio, [0, large, 0, tall])
    touch([[9999, 9999]], [[9900, 9900]], [[9, 9]])
    await shows(ratio, [width - large, width, height - tall, height])
    // The next round expects the whole picture again, so a turn also has to undo enlargement and
    // movement.
    await page.getByRole('button', { name: '旋转' }).click()
  }
  // A third quarter leaves the picture on its side. After two it would cover the same area as
  // upright, and the check after reopening could not tell whether the turn was forgotten.
  await page.getByRole('button', { name: '旋转' }).click()
  await closeButton().click()

  void openPhotos(pictures)
  await shows(4 / 3, [0, width, (height - (width * 3) / 4) / 2, (height + (width * 3) / 4) / 2])
  await closeButton().click()
})

test('two fingers enlarge a picture one to five times, two taps twice, and one tap closes it', async () => {
  const closed = openPhotos(pictures)
  const picture = firstPicture()
  await expect.element(picture).toBeVisible()
  const isEnlarged = (times: number) =>
    expect.poll(() => picture.element().getBoundingClientRect().width / innerWidth).toBeCloseTo(times)
  // The fingers begin 100 apart, so the rows ask for 1.01, 1.5, 9 and 0.1 times. The first settles
  // at 1, and the last two are held at the limits 5 and 1.
  for (const [distance, times] of [
    [101, 1],
    [150, 1.5],
    [900, 5],
    [10, 1],
  ] as const) {
    touch(
      [
        [0, 0],
        [0, 100],
      ],
      [
        [0, 0],
        [0, distance],
      ],
    )
    await isEnlarged(times)
  }
  await picture.dblClick()
  await isEnlarged(2)
  await picture.dblClick()
  await isEnlarged(1)
  // A single tap comes last, because it ends the viewing; the double taps before it must not.
  await picture.click()
  await closed
})

test('a picture that does not come says so', async () => {
  void openPhotos(['data:image/png;base64,AA=='])
  await expect.element(page.getByText('图片加载失败')).toBeVisible()
  await userEvent.keyboard('{Escape}')
})
