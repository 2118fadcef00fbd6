import { readBitmap, readPicture } from './readPicture.ts'

/** The middle of a picture as a square. */
function middleOf(picture: HTMLImageElement | ImageBitmap, side: number): HTMLCanvasElement {
  const [width, height] =
    picture instanceof HTMLImageElement
      ? [picture.naturalWidth, picture.naturalHeight]
      : [picture.width, picture.height]
  const cut = Math.min(width, height)
  const canvas = Object.assign(document.createElement('canvas'), { width: side, height: side })
  canvas.getContext('2d')?.drawImage(picture, (width - cut) / 2, (height - cut) / 2, cut, cut, 0, 0, side, side)
  return canvas
}

/** The middle of a picture as an icon of 100 × 100, a PNG data address. An empty text when it can't be read. */
export async function imageIcon(picture: string): Promise<string> {
  const image = await readPicture(picture)
  return image ? middleOf(image, 100).toDataURL('image/png') : ''
}

async function tileOf(photo: Blob | string): Promise<HTMLCanvasElement | undefined> {
  const bitmap = typeof photo === 'string' ? undefined : await readBitmap(photo)
  if (bitmap) {
    const tile = middleOf(bitmap, tileSide)
    bitmap.close()
    return tile
  }
  const address = typeof photo === 'string' ? photo : URL.createObjectURL(photo)
  const image = await readPicture(address)
  const tile = image && middleOf(image, tileSide)
  if (address !== photo) URL.revokeObjectURL(address)
  return tile
}

const tileSide = 360

/** The same for a tile on a sharp screen, some kilobytes under a local address. */
export async function imageTile(photo: Blob | string): Promise<string> {
  const canvas = await tileOf(photo)
  const surface = canvas?.getContext('2d')
  if (!canvas || !surface) return ''
  // JPEG knows no transparency, and would show it black.
  surface.globalCompositeOperation = 'destination-over'
  surface.fillStyle = '#ffffff'
  surface.fillRect(0, 0, canvas.width, canvas.height)
  const tile = await new Promise<Blob | null>((resolve) => canvas.toBlob(resolve, 'image/jpeg', 0.85))
  // Some phones count the canvases that are not cleared away yet, and refuse new ones.
  canvas.width = canvas.height = 0
  return tile ? URL.createObjectURL(tile) : ''
}
