import { reactive, ref } from 'vue'
import { usePhoto } from '@/shell/pictures/usePhoto.ts'
import { storePhoto } from './storePhoto.ts'
import type { Photo } from './storePhoto.ts'

export interface PhotoWish {
  /** told to the user where he takes the picture: what it is for */
  purpose: string
  /** the crop box is square */
  isSquare?: boolean
  /** it is stored as it was taken, without an offer to crop it */
  isPlain?: boolean
  /** everybody may see it, as an account's picture */
  isPublic?: boolean
  /** what the user is told when it can't be stored, if not the usual */
  failure?: string
  onStored: (photo: Photo) => void
}

/**
 * A photo from the phone, on its way into the user's store: taken, cropped if he likes, halved and uploaded.
 *
 *   const upload = usePhotoUpload()
 *   <button @click="upload.take({ purpose: '用于拍摄或选择设置成员头像', onStored: (photo) => avatars.push(photo) })">
 *   <PhotoUpload :upload="upload" />
 *
 * Where it can't be stored the user is told, and the photo stays on the table: he tries again, or goes on without it.
 */
export function usePhotoUpload() {
  /** the photo that the user is looking at; empty: none */
  const picture = ref('')
  const isSquare = ref(false)
  const isStoring = ref(false)
  let wish: PhotoWish | undefined

  const { photograph } = usePhoto({ handleTakePhotoResult: receive })

  function take(wanted: PhotoWish): void {
    wish = wanted
    photograph(wanted.purpose)
  }

  function receive(taken: string): void {
    if (!wish || isStoring.value) return
    isSquare.value = Boolean(wish.isSquare)
    if (wish.isPlain) void store(taken)
    else picture.value = taken
  }

  /** The user agrees with the photo as it is now. */
  async function store(image: string): Promise<void> {
    if (!wish || isStoring.value) return
    const { onStored, failure, isPublic } = wish
    isStoring.value = true
    const stored = await storePhoto(image, { failure, isPublic })
    isStoring.value = false
    if (!stored) return
    picture.value = ''
    onStored({ ...stored, image })
  }

  function cancel(): void {
    if (!isStoring.value) picture.value = ''
  }

  return reactive({ picture, isSquare, isStoring, take, store, cancel })
}
export type PhotoUploading = ReturnType<typeof usePhotoUpload>
