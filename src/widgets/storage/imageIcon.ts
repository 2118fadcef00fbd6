import { readPicture } from './readPicture.ts'

const side = 100

/** The middle of a picture as an icon of 100 × 100, a PNG data address. An empty text when it can't be read. */
export async function imageIcon(picture: string): Promise<string> {
  const image = await readPicture(picture)
  if (!image) return ''
  const { naturalWidth: width, naturalHeight: height } = image
  const cut = Math.min(width, height)
  const canvas = Object.assign(document.createElement('canvas'), { width: side, height: side })
  canvas.getContext('2d')?.drawImage(image, (width - cut) / 2, (height - cut) / 2, cut, cut, 0, 0, side, side)
  return canvas.toDataURL('image/png')
}
