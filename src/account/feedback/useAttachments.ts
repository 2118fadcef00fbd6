import { onScopeDispose, reactive } from 'vue'
import { ToastError, ToastSuccess } from '@/shell/toast/toast.ts'
import { keep, markForRemoval, newPublicKey, withdraw } from '@/widgets/storage/publicPictures.ts'
import { storePhoto } from '@/widgets/storage/storePhoto.ts'

const largest = 5_242_880

export interface Attachment {
  /** to show it by */
  preview: string
  isVideo: boolean
  /** public address, once it is stored */
  address: string
  /** under which it is stored */
  key: string
}

const readFile = (file: File) =>
  new Promise<string>((resolve, reject) => {
    const reader = new FileReader()
    reader.addEventListener('load', () => resolve(String(reader.result)))
    reader.addEventListener('error', () => reject(reader.error))
    reader.readAsDataURL(file)
  })

/** Pictures and videos that go with a message: each is stored as soon as it is chosen. */
export function useAttachments() {
  const list = reactive<Attachment[]>([])
  const uploads = new Map<Attachment, Promise<boolean>>()

  /** Their message is on its way, or may have arrived although its answer has not. */
  const sent = new Set<Attachment>()
  let hasLeft = false

  function remove(attachment: Attachment): void {
    if (list.includes(attachment)) list.splice(list.indexOf(attachment), 1)
    if (attachment.address) withdraw(attachment.key)
  }
  function leave(): void {
    hasLeft = true
    list.filter((attachment) => !sent.has(attachment)).forEach(remove)
  }
  onScopeDispose(leave)

  /** The message was refused: who has left the screen won't send it again. */
  function notSent(): void {
    sent.clear()
    list.forEach(({ key }) => markForRemoval(key))
    if (hasLeft) leave()
  }

  async function add(input: HTMLInputElement): Promise<void> {
    const file = input.files?.[0]
    // The same file may be chosen again.
    input.value = ''
    if (!file) return
    if (file.size > largest) return ToastSuccess('上传单个图片大小不能超过5M!')
    const data = await readFile(file).catch(() => undefined)
    if (!data) return ToastError('文件读取失败，请重新选择')
    const key = newPublicKey(data)
    list.push({ preview: URL.createObjectURL(file), isVideo: file.type.startsWith('video/'), address: '', key })
    const attachment = list.at(-1)!
    const upload = storePhoto(data, { isSmall: true, isPublic: true, key, failure: '上传失败，请重试' }).then(
      (stored) => {
        if (stored) attachment.address = stored.pictureID
        // Taken back while it was on its way, it goes as well.
        if (!stored || !list.includes(attachment)) remove(attachment)
        return Boolean(stored)
      },
    )
    uploads.set(attachment, upload)
    await upload
  }

  /** Waits for what is still on its way. Undefined: something did not arrive, and the user was told. */
  async function addresses(): Promise<string[] | undefined> {
    const wanted = [...list]
    wanted.forEach((attachment) => sent.add(attachment))
    const areStored = await Promise.all(wanted.map((attachment) => uploads.get(attachment)))
    if (areStored.includes(false)) return void notSent()
    const sending = wanted.filter((attachment) => list.includes(attachment))
    sending.forEach(({ key }) => keep(key))
    return sending.map(({ address }) => address)
  }

  /** What was sent goes; what was added since stays. */
  const clear = (addresses: readonly string[]): void =>
    void list.splice(0, list.length, ...list.filter(({ address }) => !addresses.includes(address)))

  return { list, add, remove, addresses, clear, notSent }
}
export type Attachments = ReturnType<typeof useAttachments>
