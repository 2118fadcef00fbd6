import { readPicture } from './readPicture.ts'

/**
 * A picture at half its width and height, as a JPEG data address. Resolves to an empty text when it can't be read:
 * callers then attach nothing and say so.
 */
export async function imageDownscale(picture: string): Promise<string> {
  const image = await readPicture(picture)
  if (!image) return ''
  const canvas = document.createElement('canvas')
  canvas.width = Math.max(1, Math.floor(image.naturalWidth / 2))
  canvas.height = Math.max(1, Math.floor(image.naturalHeight / 2))
  const surface = canvas.getContext('2d')
  if (!surface) return ''
  // JPEG knows no transparency and would show it black.
  surface.fillStyle = '#ffffff'
  surface.fillRect(0, 0, canvas.width, canvas.height)
  surface.drawImage(image, 0, 0, canvas.width, canvas.height)
  return canvas.toDataURL('image/jpeg')
}
