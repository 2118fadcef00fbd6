import { reactive } from 'vue'
import { openPhotos } from '@/shell/photoViewer/index.ts'
import { base64ToBlob } from '@/shell/pictures/uploadAddress.ts'
import { breathe } from '@/shell/screen/breathe.ts'
import { onOtherPerson } from '@/shell/state/enterAccount.ts'
import { ToastError } from '@/shell/toast/toast.ts'
import { imageCache } from './imageCache.ts'
import { imageTile } from './imageIcon.ts'

/**
 * The photos of cases and notes, by their keys. A case has hundreds: whole, they are more than a phone can hold. Their tiles
 * stay for the rest of the run, and of the photos themselves as many as a view shows.
 *
 *     <img :src="await findTile(key)" />
 *     void openWhole(keys, key)          // over the whole view, when a tile is tapped
 */
const atOnce = 20

const tiles = new Map<string, Promise<string>>()
/** Those used last come last. An empty text: it could not be had. */
const whole = new Map<string, Promise<Blob | string>>()
/** What was photographed in this run shows at once, and need not come back from the store. */
const own = new Map<string, string>()
onOtherPerson(() => {
  for (const known of [tiles, whole, own]) known.clear()
})

export const keepOwnPhoto = (key: string, address: string): void => void own.set(key, address)

async function fetchWhole(key: string): Promise<Blob | string> {
  const body = await imageCache.findPictrue(key)
  // To receive megabytes and to read them is each work enough.
  await breathe()
  try {
    return body.includes('base64') ? base64ToBlob(body) : body
  } catch {
    return ''
  }
}

function findWhole(key: string): Promise<Blob | string> {
  const found = whole.get(key) ?? fetchWhole(key)
  whole.delete(key)
  whole.set(key, found)
  for (const oldest of whole.keys()) if (whole.size > atOnce) whole.delete(oldest)
  void found.then((photo) => !photo && whole.get(key) === found && whole.delete(key))
  return found
}

/** An address that whoever asks for it frees again; empty when there is none. */
async function addressOf(key: string): Promise<string> {
  const kept = own.get(key)
  if (kept) return kept
  const photo = await findWhole(key)
  return typeof photo === 'string' ? photo : URL.createObjectURL(photo)
}

function free(key: string, address: string): void {
  if (address.startsWith('blob:') && own.get(key) !== address) URL.revokeObjectURL(address)
}

async function makeTile(key: string): Promise<string> {
  const photo = own.get(key) ?? (await findWhole(key))
  const tile = photo && (await imageTile(photo))
  if (tile) return tile
  // What can't be drawn may still be shown, and what could not be had is there the next time.
  tiles.delete(key)
  return typeof photo === 'string' ? photo : URL.createObjectURL(photo)
}

/** An address to show a photo by in a tile; empty when it can't be had. */
export function findTile(key: string): Promise<string> {
  const tile = tiles.get(key) ?? makeTile(key)
  tiles.set(key, tile)
  return tile
}

/** Shows photos over the whole view, beginning with one. Only those near the one on show are there. */
export async function openWhole(keys: readonly string[], first: string): Promise<void> {
  const addresses = reactive(keys.map(() => ''))
  let shown = Math.max(0, keys.indexOf(first))
  let isOpen = true
  const isNear = (at: number) => isOpen && Math.abs(at - shown) <= 2

  async function fill(at: number): Promise<void> {
    const key = keys[at]
    if (key === undefined || addresses[at]) return
    const address = await addressOf(key)
    if (!address && isOpen && at === shown) ToastError('图片没有打开，请检查网络后重试', 3000)
    if (isNear(at) && !addresses[at]) addresses[at] = address
    else free(key, address)
  }
  async function show(at: number): Promise<void> {
    shown = at
    keys.forEach((key, other) => {
      if (!addresses[other] || isNear(other)) return
      free(key, addresses[other])
      addresses[other] = ''
    })
    await fill(at)
    // Whoever turns the page wants the neighbours.
    for (const next of [at + 1, at - 1]) if (isNear(next)) await fill(next)
  }
  void show(shown)
  await openPhotos(addresses, shown, show)
  isOpen = false
  keys.forEach((key, at) => free(key, addresses[at]!))
}
