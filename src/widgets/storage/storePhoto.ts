import { formatReplace } from '@/shell/pictures/uploadAddress.ts'
import { ToastSuccess } from '@/shell/toast/toast.ts'
import { cosStorage } from './cosStorage.ts'
import { imageDownscale } from './imageDownscale.ts'

/** A stored photo. */
export interface Photo {
  /** picture key, or the address of a public one */
  pictureID: string
  /** address to show it by; empty while it is not there yet */
  image: string
}

interface Storing {
  isSmall?: boolean
  /** everybody may see it: it is known by its address, not by a key */
  isPublic?: boolean
  /** of a public one, see `newPublicKey` */
  key?: string
  failure?: string
}

/**
 * Stores a photo at half its size, or as it is if `isSmall`. Undefined: that failed, and the user was told. Some shells
 * hand over the address of a picture, which is kept as it is.
 */
export async function storePhoto(
  photo: string,
  {
    isSmall = !photo.startsWith('data:'),
    isPublic = false,
    key: chosen,
    failure = '图片保存失败,可保存数据！',
  }: Storing = {},
): Promise<Photo | undefined> {
  const image = isSmall ? photo : await imageDownscale(photo)
  const key =
    image && (await cosStorage.getTmpSecret({ base64: image, ...(isPublic && { type: 'community', key: chosen }) }))
  if (key) return { pictureID: isPublic ? formatReplace(key) : key, image }
  ToastSuccess(failure)
  return undefined
}
