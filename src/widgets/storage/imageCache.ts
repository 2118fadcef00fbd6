import { onOtherPerson } from '@/shell/state/enterAccount.ts'
import { base64ToBlob } from '@/shell/pictures/uploadAddress.ts'
import { localStore } from '@/shell/state/storage.ts'
import { ToastSuccess } from '@/shell/toast/toast.ts'
import { cosStorage } from './cosStorage.ts'

/**
 * The user's own pictures as screens use them. A picture that was shown once is kept in memory for the rest of the
 * run, under a local address by its key.
 */
type CacheKey = 'image_cache_map'
type Formatter = (address: string) => string

const standard: CacheKey = 'image_cache_map'

/** Read once, when this loads: the start of the application has emptied it by then. */
const addresses = new Map(Object.entries(getImageCacheStore()))
const onTheirWay = new Map<string, Promise<string>>()
onOtherPerson(() => addresses.clear())

function getImageCacheStore(cacheKey = standard): Record<string, string> {
  const stored = localStore.readJson(cacheKey)
  return { ...(typeof stored === 'object' ? (stored as Record<string, string>) : {}) }
}

function setImageCacheStore(cacheKey = standard, map: Record<string, string> = {}): void {
  localStore.writeJson(cacheKey, map)
}

const formatPictureBody = (address: string, formatter?: Formatter): string => formatter?.(address) ?? address

/** Saves a picture (a data address). Resolves to its key, or to an empty text after telling the user that it failed. */
async function getTmpSecret(base64: string): Promise<string> {
  if (!base64) return ''
  const key = await cosStorage.getTmpSecret({ base64 })
  if (!key) ToastSuccess('图片保存失败,可保存数据！')
  return key
}

/** What is stored under a key: mostly a data address. Empty when it could not be fetched. */
const findPictrue = (picture: string): Promise<string> => cosStorage.getTmpSecret({ picture })

/** An address to show the picture by, fetched anew each time. */
async function findImage(key: string): Promise<string> {
  const body = await findPictrue(key)
  if (!body.includes('base64')) return body
  try {
    return URL.createObjectURL(base64ToBlob(body))
  } catch {
    return ''
  }
}

async function fetchOnce(key: string, cacheKey: CacheKey): Promise<string> {
  const running = onTheirWay.get(key)
  if (running) return running
  const download = findImage(key)
  onTheirWay.set(key, download)
  const address = await download
  // Removed meanwhile: whoever asked still gets to see it.
  if (onTheirWay.get(key) !== download) return address
  onTheirWay.delete(key)
  if (address.includes('blob')) {
    addresses.set(key, address)
    setImageCacheStore(cacheKey, Object.fromEntries(addresses))
  }
  return address
}

/** An address to show the picture by; empty without a key, or when it could not be fetched. */
async function findPictrueWithCache(
  key: string | null | undefined,
  { cacheKey = standard, formatter }: { cacheKey?: CacheKey; formatter?: Formatter } = {},
): Promise<string> {
  if (!key) return ''
  return formatPictureBody(addresses.get(key) ?? (await fetchOnce(key, cacheKey)), formatter)
}

/** Frees the memory of pictures that no record needs any more. */
function removeImageCacheByIds(keys: (string | null | undefined)[] = [], cacheKey = standard): void {
  let found = false
  for (const key of keys) {
    if (!key) continue
    onTheirWay.delete(key)
    const address = addresses.get(key)
    if (address === undefined) continue
    if (address.includes('blob:')) URL.revokeObjectURL(address)
    addresses.delete(key)
    found = true
  }
  if (found) setImageCacheStore(cacheKey, Object.fromEntries(addresses))
}

const removeImageCacheById = (key: string | null | undefined, cacheKey = standard): void =>
  removeImageCacheByIds([key], cacheKey)

export const imageCache = {
  getTmpSecret,
  findPictrue,
  findPictrueWithCache,
  removeImageCacheById,
  removeImageCacheByIds,
  findImage,
  getImageCacheStore,
  setImageCacheStore,
  formatPictureBody,
}
