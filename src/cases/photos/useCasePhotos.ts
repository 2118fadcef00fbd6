import { computed, reactive, shallowRef } from 'vue'
import { logCase } from '@/shell/records/activityLog.ts'
import { openLoading, ToastError, ToastSuccess } from '@/shell/toast/toast.ts'
import { cosStorage } from '@/widgets/storage/cosStorage.ts'
import { imageDownscale } from '@/widgets/storage/imageDownscale.ts'
import { keepOwnPhoto } from '@/widgets/storage/photos.ts'
import type { ShownCase } from '../useCase.ts'
import { nextPhotoName, photosOf, storedPhotos } from './photoRules.ts'
import type { DocumentPhoto } from './photoRules.ts'

/** Larger files are stored at half their width and height. */
const largest = 512_000

/**
 * The document photos of a case, and what can be done with them. Every change is put onto the photos as they are stored
 * by then, so that nobody loses what another member has added; what can't be stored shows as it was.
 *
 *     const photos = useCasePhotos(record)              // each new photo is stored and told by itself
 *     const photos = useCasePhotos(record, { isOneSave: true })   // those of one choice together
 *     <WidgetsUpLoad @change="photos.add" />
 *
 * `onStored` follows each change that adds photos.
 */
export function useCasePhotos(
  record: ShownCase,
  { isOneSave = false, onStored }: { isOneSave?: boolean; onStored?: () => void } = {},
) {
  /** on their way, in the order in which they were chosen */
  const uploads = shallowRef<readonly { id: number; address: string }[]>([])
  const removed = shallowRef<ReadonlySet<string>>(new Set())
  const list = computed(() => (record.data ? photosOf(record.data) : []).filter(({ key }) => !removed.value.has(key)))

  async function change(by: (photos: DocumentPhoto[]) => DocumentPhoto[]): Promise<string | undefined> {
    const stored = await record.change((detail) => storedPhotos(by(photosOf(detail))))
    return stored?.casePhotoName
  }

  async function store(keys: readonly string[]): Promise<boolean> {
    const names = await change((photos) =>
      keys.reduce((all, key) => [...all, { key, name: nextPhotoName(all.map(({ name }) => name)) }], photos),
    )
    if (names === undefined || !record.data) return false
    logCase(record.data.id, 'photoAdded', { text: names })
    onStored?.()
    return true
  }

  async function add(files: readonly File[]): Promise<void> {
    if (!files.length || !record.data) return
    const endLoading = openLoading('上传中')
    const chosen = files.map((file) => ({ file, id: ++count, address: URL.createObjectURL(file) }))
    uploads.value = [...uploads.value, ...chosen]
    const leave = (ids: readonly number[]) => (uploads.value = uploads.value.filter(({ id }) => !ids.includes(id)))
    try {
      const keys: string[] = []
      for (const { file, id, address } of chosen) {
        const key = await upload(file)
        if (key) keepOwnPhoto(key, address)
        if (isOneSave) {
          if (key) keys.push(key)
          continue
        }
        if (!key) ToastError('图片保存失败,可保存数据！')
        else if (await store([key])) ToastSuccess('添加成功')
        leave([id])
        // The others follow in sight of the user, who can go on.
        endLoading()
      }
      if (!isOneSave) return
      const isStored = keys.length > 0 && (await store(keys))
      const lost = files.length - keys.length
      if (lost) ToastError(isStored ? `${lost}张图片保存失败` : '图片保存失败')
      else if (isStored) ToastSuccess('添加成功')
    } finally {
      leave(chosen.map(({ id }) => id))
      endLoading()
    }
  }

  /** True once it is stored. */
  async function rename(key: string, name: string): Promise<boolean> {
    const names = await change((photos) => photos.map((photo) => (photo.key === key ? { key, name } : photo)))
    if (names !== undefined) ToastSuccess('修改成功')
    return names !== undefined
  }

  async function remove(key: string, told = '删除成功~'): Promise<void> {
    if (removed.value.has(key) || !record.data) return
    const { id } = record.data
    removed.value = new Set([...removed.value, key])
    const names = await change((photos) => photos.filter((photo) => photo.key !== key))
    removed.value = new Set([...removed.value].filter((other) => other !== key))
    if (names === undefined) return
    logCase(id, 'photoDeleted', { text: names })
    ToastSuccess(told)
  }

  return reactive({ list, uploads, add, rename, remove })
}
export type CasePhotos = ReturnType<typeof useCasePhotos>

let count = 0

/** The key of the stored picture; empty when it could not be read or stored. */
async function upload(file: File): Promise<string> {
  const picture = await readFile(file)
  const image = picture && file.size > largest ? await imageDownscale(picture) : picture
  return image ? cosStorage.getTmpSecret({ base64: image }) : ''
}

const readFile = (file: File) =>
  new Promise<string>((resolve) => {
    const reader = new FileReader()
    reader.addEventListener('load', () => resolve(String(reader.result)))
    reader.addEventListener('error', () => resolve(''))
    reader.readAsDataURL(file)
  })
