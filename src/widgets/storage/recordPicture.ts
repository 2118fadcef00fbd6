import { formatReplace } from '@/shell/pictures/uploadAddress.ts'
import { pictureAddress } from '@/shell/pictures/pictures.ts'

/** Whether a record names a picture of its own, and not one that comes with the application. */
export const hasOwnPicture = (image: string | null | undefined): image is string =>
  Boolean(image) && !image!.includes('medicine')

/**
 * An address for the picture that a record names in `image`: one that comes with the application ("medicine_2.png"), one
 * of the community's public store, any other address, or a key of the user's own pictures. Empty when there is none, or none to be had.
 */
export async function findRecordPicture(image: string | null | undefined): Promise<string> {
  if (image && isAddress(image)) return image
  if (!hasOwnPicture(image)) return pictureAddress(image) ?? ''
  if (image.includes('community')) return publicAddress(image)
  // The first screen starts without it.
  const storage = await import('./imageCache.ts').catch(() => undefined)
  return storage?.imageCache.findPictrueWithCache(image) ?? ''
}

/** The address of a picture that everybody may read, also where the record leaves its scheme out. */
function publicAddress(picture: string): string {
  const address = formatReplace(picture)
  return isAddress(address) ? address : `https://${address}`
}

const isAddress = (picture: string) => /^(https?|data|blob):/i.test(picture)
