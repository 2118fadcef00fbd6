import { ToastSuccess } from '@/shell/toast.ts'
import { imageCache } from './imageCache.ts'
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
export async function storePhoto(photo: string, isSmall = !photo.startsWith('data:')): Promise<Photo | undefined> {
  const image = isSmall ? photo : await imageDownscale(photo)
  if (!image) return void ToastSuccess('图片保存失败,可保存数据！')
  const pictureID = await imageCache.getTmpSecret(image)
  return pictureID ? { pictureID, image } : undefined
}
