import { ToastSuccess } from '@/shell/toast.ts'
import { cosStorage } from './cosStorage.ts'
import { imageDownscale } from './imageDownscale.ts'

/** A stored photo. */
export interface Photo {
  /** picture key */
  pictureID: string
  /** address to show it by; empty while it is not there yet */
  image: string
}

/**
 * Stores a photo at half its size, or as it is if `isSmall`. Undefined: that failed, and the user was told. Some shells
 * hand over the address of a picture, which is kept as it is.
 */
export async function storePhoto(
  photo: string,
  { isSmall = !photo.startsWith('data:'), failure = '图片保存失败,可保存数据！' } = {},
): Promise<Photo | undefined> {
  const image = isSmall ? photo : await imageDownscale(photo)
  const pictureID = image && (await cosStorage.getTmpSecret({ base64: image }))
  if (pictureID) return { pictureID, image }
  ToastSuccess(failure)
  return undefined
}
