import { onScopeDispose, ref } from 'vue'
import { usePhoto } from '@/shell/pictures/usePhoto.ts'
import { openPhotos } from '@/shell/photoViewer/index.ts'
import { openLoading, ToastSuccess } from '@/shell/toast/toast.ts'
import { imageCache } from '@/widgets/storage/imageCache.ts'
import { storePhoto } from '@/widgets/storage/storePhoto.ts'
import type { NotePhoto } from './noteEditor.ts'

const limit = 5
/** Larger files, in bytes, are halved before they are sent. */
const largeFile = 512_000

function readFile(file: File): Promise<string> {
  return new Promise((resolve) => {
    const reader = new FileReader()
    reader.addEventListener('loadend', () => resolve(typeof reader.result === 'string' ? reader.result : ''))
    reader.readAsDataURL(file)
  })
}

/** The photos of a note: those it came with, picked files, and what the phone's camera hands over. */
export function useNotePhotos(recordImg: string) {
  const photos = ref<NotePhoto[]>([])
  const failed = ref(new Set<string>())
  /** uploads on their way */
  const running = new Set<Promise<void>>()
  let isGone = false
  let endLoading = () => {}
  onScopeDispose(() => {
    isGone = true
    endLoading()
  })

  // Their keys stand from the start: a note that is saved at once keeps its photos.
  photos.value = recordImg
    .split(',')
    .filter(Boolean)
    .map((pictureID) => ({ pictureID, imgUrl: '' }))
  for (const photo of photos.value) void fetchPhoto(photo)

  async function fetchPhoto(photo: NotePhoto) {
    photo.imgUrl = await imageCache.findPictrue(photo.pictureID)
    if (!photo.imgUrl) failed.value.add(photo.pictureID)
  }

  function attach(storing: ReturnType<typeof storePhoto>): Promise<void> {
    const upload = storing.then((photo) => {
      if (photo && !isGone) photos.value.push({ imgUrl: photo.image, pictureID: photo.pictureID })
    })
    running.add(upload)
    return upload.finally(() => running.delete(upload))
  }

  async function changeuploadImg(files: readonly File[]) {
    if (!files.length) return
    if (files.length > limit) ToastSuccess('最多只能上传5张')
    endLoading = openLoading('上传中')
    const store = async (file: File) => storePhoto(await readFile(file), { isSmall: file.size <= largeFile })
    await Promise.all(files.slice(0, limit).map((file) => attach(store(file))))
    endLoading()
  }

  usePhoto({ handleTakePhotoResult: (picture) => void attach(storePhoto(picture)) })

  return {
    photos,
    failed,
    changeuploadImg,
    /** Whether more may be added; says so when not. */
    mayAdd() {
      if (photos.value.length < limit) return true
      ToastSuccess('最多只能上传五张图片！！')
      return false
    },
    remove: (at: number) => void photos.value.splice(at, 1),
    look(at: number) {
      const shown = photos.value.filter(({ imgUrl }) => imgUrl)
      void openPhotos(
        shown.map(({ imgUrl }) => imgUrl),
        shown.indexOf(photos.value[at]!),
      )
    },
    /** Resolves when every photo that was chosen is attached or refused. */
    settled: () => Promise.allSettled(running),
  }
}
