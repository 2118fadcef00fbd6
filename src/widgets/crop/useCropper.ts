import type Cropper from 'cropperjs'
import { onBeforeUnmount } from 'vue'
import type { Ref } from 'vue'

/** Part of the picture that the crop box covers at first. */
const firstCover = 0.9
/** Longest side of a cropped picture, in pixels: enough to read a label by, and light to send. */
const longestSide = 2048

interface Box {
  left: number
  top: number
  width: number
  height: number
}

/** The cropper on a shown picture. It loads when it is first opened; closing it leaves the picture as it was. */
export function useCropper(image: Ref<HTMLImageElement | undefined>) {
  let cropper: Cropper | undefined
  let destroy: (() => void) | undefined
  let opened: Promise<void> | undefined
  /** What opened before the last close comes too late. */
  let opening = 0

  async function create(isSquare: boolean): Promise<void> {
    const turn = ++opening
    const [{ default: CropperClass }] = await Promise.all([
      import('cropperjs'),
      import('cropperjs/dist/cropper.css'),
      // The cropper says nothing about a picture that can't be read.
      image.value?.decode(),
    ])
    if (turn !== opening || !image.value) return
    const shown = image.value
    await new Promise<void>((resolve) => {
      const created: Cropper = new CropperClass(shown, {
        autoCropArea: firstCover,
        viewMode: 1,
        dragMode: 'move',
        cropBoxMovable: true,
        cropBoxResizable: true,
        aspectRatio: isSquare ? 1 : Number.NaN,
        toggleDragModeOnDblclick: false,
        background: false,
        ready: () => {
          if (turn === opening) cropper = created
          resolve()
        },
      })
      destroy = () => created.destroy()
    })
  }

  /** Rejects when the cropper could not be loaded, or the picture not be read. */
  const open = (isSquare: boolean): Promise<void> => (opened = create(isSquare))

  function close() {
    opening++
    destroy?.()
    destroy = undefined
    cropper = undefined
  }
  onBeforeUnmount(close)

  /** Turns the picture by 90 degrees to the right, fits it in again and keeps the chosen part of it. */
  function turn() {
    const current = cropper
    if (!current) return
    const old = current.getCanvasData()
    const box = current.getCropBoxData()
    const [x, y] = [(box.left - old.left) / old.width, (box.top - old.top) / old.height]
    const [width, height] = [box.width / old.width, box.height / old.height]

    // Without the crop box, which would hold the picture to its own size.
    current.clear()
    current.rotate(90)
    const page = current.getContainerData()
    const turned = current.getCanvasData()
    const scale = Math.min(page.width / turned.width, page.height / turned.height)
    const fit: Box = { left: 0, top: 0, width: turned.width * scale, height: turned.height * scale }
    fit.left = (page.width - fit.width) / 2
    fit.top = (page.height - fit.height) / 2
    current.setCanvasData(fit)
    current.crop()
    current.setCropBoxData({
      left: fit.left + (1 - y - height) * fit.width,
      top: fit.top + x * fit.height,
      width: height * fit.width,
      height: width * fit.height,
    })
  }

  /** The chosen part as a PNG picture, a data address. Waits for a cropper that is still opening. */
  async function result(): Promise<string> {
    await opened
    const canvas = cropper!.getCroppedCanvas({ maxWidth: longestSide, maxHeight: longestSide })
    const picture = await new Promise<Blob | null>((resolve) => canvas.toBlob(resolve, 'image/png'))
    if (!picture) throw new Error('the picture could not be drawn')
    return new Promise((resolve, reject) => {
      const reader = new FileReader()
      reader.addEventListener('load', () => resolve(String(reader.result)))
      reader.addEventListener('error', () => reject(reader.error))
      reader.readAsDataURL(picture)
    })
  }

  return { open, close, turn, result }
}
