import { readPicture } from './readPicture.ts'

/** The middle of a picture as a square; undefined when it can't be read. */
async function middleOf(picture: string, side: number): Promise<HTMLCanvasElement | undefined> {
  const image = await readPicture(picture)
  if (!image) return undefined
  const { naturalWidth: width, naturalHeight: height } = image
  const cut = Math.min(width, height)
  const canvas = Object.assign(document.createElement('canvas'), { width: side, height: side })
  canvas.getContext('2d')?.drawImage(image, (width - cut) / 2, (height - cut) / 2, cut, cut, 0, 0, side, side)
  return canvas
}

/** The middle of a picture as an icon of 100 × 100, a PNG data address. An empty text when it can't be read. */
export const imageIcon = async (picture: string): Promise<string> =>
  (await middleOf(picture, 100))?.toDataURL('image/png') ?? ''

/** The same for a tile on a sharp screen, some kilobytes under a local address. */
export async function imageTile(picture: string): Promise<string> {
  const canvas = await middleOf(picture, 360)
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
