/*
 * Mounts the clipper in a browser with a photo drawn on the spot and works it through its buttons,
 * as a user would. The photo is half red and half blue, so a result tells by its size and by two
 * pixels how it was turned and cut. openClipper() gives back the photo and the two callback spies,
 * and cropBox() waits until the cropper has drawn its box. Tests that crop read the picture handed
 * to onConfirm back through look().
 */
import { expect, test, vi } from 'vitest'
import { page } from 'vitest/browser'
import { render } from 'vitest-browser-vue'
import ImgClipper from './ImgClipper.vue'

const button = (name: string) => page.getByRole('button', { name, exact: true })

/** 400 × 200 pixels, red on the left, blue on the right. */
function drawPhoto(): string {
  const canvas = Object.assign(document.createElement('canvas'), { width: 400, height: 200 })
  const surface = canvas.getContext('2d')!
  // entries() gives the pairs [0, 'red'] and [1, 'blue'], so red fills x from 0 to 200 and blue
  // from 200 to 400.
  for (const [at, colour] of ['red', 'blue'].entries()) {
    surface.fillStyle = colour
    surface.fillRect(at * 200, 0, 200, 200)
  }
  return canvas.toDataURL('image/jpeg', 1)
}

async function look(picture: string) {
  const image = Object.assign(new Image(), { src: picture })
  await image.decode()
  const { naturalWidth: width, naturalHeight: height } = image
  const surface = Object.assign(document.createElement('canvas'), { width, height }).getContext('2d')!
  surface.drawImage(image, 0, 0)
  const colour = (x: number, y: number) => {
    // JPEG does not keep colours exactly, so the stronger of red and blue decides. Green is
    // skipped.
    const [red = 0, , blue = 0] = surface.getImageData(x, y, 1, 1).data
    return red > blue ? 'red' : 'blue'
  }
  // Both samples lie three pixels inside the corners, away from edges that scaling may have
  // blended.
  return { width, height, first: colour(3, 3), last: colour(width - 4, height - 4) }
}

async function openClipper(props: { type?: string } = {}) {
  const photo = drawPhoto()
  const onConfirm = vi.fn<(picture: string, cropped: boolean) => void>()
  const onCancel = vi.fn()
  const screen = await render(ImgClipper, { props: { imgBlob: photo, ...props, onConfirm, onCancel } })
  return { photo, onConfirm, onCancel, screen }
}

const cropBox = async () => {
  const find = () => document.querySelector('.cropper-crop-box')?.getBoundingClientRect()
  // Until the box exists its width is undefined; the assertion then throws, and waitFor tries
  // again.
  await vi.waitFor(() => expect(find()?.width).toBeGreaterThan(0))
  return find()!
}

test('an untouched photo is returned as it was, and nothing reacts while it is uploaded', async () => {
  const { photo, onConfirm, onCancel } = await openClipper()
  await button('编辑').click()
  await cropBox()
  await button('旋转').click()
  await button('返回').click()
  await button('确定').click()
  // The very string that went in must come out, not a new encoding of it: going back has dropped
  // the turn.
  expect(onConfirm).toHaveBeenCalledExactlyOnceWith(photo, false)
  await expect.element(button('上传中')).toBeDisabled()
  await button('取消').click()
  expect(onCancel).not.toHaveBeenCalled()
})

test('a turned photo is cropped as it is shown', async () => {
  const { onConfirm } = await openClipper()
  await button('编辑').click()
  const before = await cropBox()
  expect(before.width / before.height).toBeCloseTo(2, 1)
  await button('旋转').click()
  const after = await cropBox()
  expect(after.height / after.width).toBeCloseTo(2, 1)
  // Turned at the same scale, the box would be as high as it was wide, about twice its old height.
  // More than that shows that the picture was fitted in anew.
  expect(after.height).toBeGreaterThan(before.height * 2)

  await button('确定').click()
  await vi.waitFor(() => expect(onConfirm).toHaveBeenCalledOnce())
  const [picture, cropped] = onConfirm.mock.calls[0]!
  expect([picture.slice(0, 22), cropped]).toEqual(['data:image/png;base64,', true])
  const { width, height, ...colours } = await look(picture)
  // The box covers 0.9 of each side: 360 × 180 of the photo's 400 × 200, so 180 × 360 once turned.
  // Rounding the ratios leaves room for a few pixels.
  expect([width / 180, height / 360].map(Math.round)).toEqual([1, 1])
  // A turn to the right brings the left side to the top, so red comes first.
  expect(colours).toEqual({ first: 'red', last: 'blue' })
})

test('an avatar is square, the next photo free again', async () => {
  const { screen } = await openClipper({ type: 'avatar' })
  await button('编辑').click()
  const square = await cropBox()
  expect(square.width).toBeCloseTo(square.height, 0)
  await screen.unmount()
  await openClipper()
  await button('编辑').click()
  const free = await cropBox()
  expect(free.width).toBeGreaterThan(free.height * 1.5)
})

test('who confirms while the cropper still opens gets the square that he asked for', async () => {
  const { onConfirm } = await openClipper({ type: 'avatar' })
  // Both clicks are sent in one go, with no await between them, so the cropper can't have finished
  // loading when the second arrives.
  for (const name of ['编辑', '确定']) button(name).element().dispatchEvent(new MouseEvent('click'))
  await vi.waitFor(() => expect(onConfirm).toHaveBeenCalledOnce())
  const { width, height } = await look(onConfirm.mock.calls[0]![0])
  expect(width).toBe(height)
})

test('a photo that cannot be read is said, and not edited', async () => {
  await render(ImgClipper, { props: { imgBlob: 'data:image/png;base64,AAAA' } })
  await button('编辑').click()
  await expect.element(page.getByText('暂时无法编辑图片，请稍后重试')).toBeVisible()
  await expect.element(button('编辑')).toBeVisible()
})

test('cancelling reports itself; the explanation hides again', async () => {
  // The timers are replaced before the clipper is mounted, so that the one that hides the
  // explanation runs on the fake clock.
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] })
  const { onCancel } = await openClipper()
  await button('说明').click()
  expect(page.getByText('不影响识别区域').query()).not.toBeNull()
  await vi.advanceTimersByTimeAsync(3000)
  expect(page.getByText('不影响识别区域').query()).toBeNull()
  vi.useRealTimers()
  await button('取消').click()
  expect(onCancel).toHaveBeenCalledOnce()
})
