import { reactive } from 'vue'
import { onOtherPerson } from '@/shell/state/enterAccount.ts'
import { openPhotos } from '@/shell/photoViewer/index.ts'
import { imageCache } from '@/widgets/storage/imageCache.ts'

/** What was photographed in this run shows at once, and need not come back from the store. */
const own = new Map<string, string>()
onOtherPerson(() => own.clear())

export const keepCasePicture = (key: string, address: string): void => void own.set(key, address)

/** An address to show a document photo by; empty when it can't be had. */
export const findCasePicture = async (key: string): Promise<string> =>
  own.get(key) ?? imageCache.findPictrueWithCache(key)

/** Shows document photos over the whole view, beginning with one. The others come while the user looks. */
export async function openCasePictures(keys: readonly string[], first: string): Promise<void> {
  const start = Math.max(0, keys.indexOf(first))
  const addresses = reactive(keys.map((key) => own.get(key) ?? ''))
  addresses[start] = await findCasePicture(keys[start]!)
  let isOpen = true
  const closed = openPhotos(addresses, start).finally(() => (isOpen = false))
  // Whoever turns the page wants the neighbours.
  const nearest = [...keys.keys()].sort((a, b) => Math.abs(a - start) - Math.abs(b - start))
  for (const at of nearest) {
    if (!isOpen) break
    addresses[at] ||= await findCasePicture(keys[at]!)
  }
  await closed
}
