import { formatReplace } from '@/shell/pictures/uploadAddress.ts'
import { localStore } from '@/shell/state/storage.ts'
import { newKey, openCommunityStore, transferOnce, within } from './cosStorage.ts'

/** Pictures that everybody can fetch for a while: a photographed prescription until it is read, or one whose message is not sent yet. */

const inUse = new Set<string>()
const known = () => localStore.readJson('publicPictures') ?? []

/** It is to be removed, at the next start at the latest. */
export const markForRemoval = (key: string): void =>
  localStore.writeJson('publicPictures', [...new Set([...known(), key])])

/** It stays, for whoever has its address. */
export function keep(key: string): void {
  const left = known().filter((other) => other !== key)
  if (left.length) localStore.writeJson('publicPictures', left)
  else localStore.remove('publicPictures')
}

/** Written down before its picture is sent: the application may end, or the network fail, before that can be removed. */
export function newPublicKey(base64: string): string {
  const key = newKey({ base64, type: 'community' })
  inUse.add(key)
  markForRemoval(key)
  return key
}

/**
 * Everybody can fetch the picture by its web address while `use` runs, and nobody afterwards. The address is empty when the
 * picture could not be stored.
 */
export async function whilePublic<Result>(base64: string, use: (address: string) => Promise<Result>): Promise<Result> {
  const key = newPublicKey(base64)
  const transfer = transferOnce({ base64, type: 'community', key })
  try {
    const location = await within(transfer)
    return await use(location && formatReplace(location))
  } finally {
    void transfer.then(() => {
      inUse.delete(key)
      return removePublicPictures()
    })
  }
}

/** Nobody can fetch a public picture any more whose address was not sent after all. */
export function withdraw(key: string): void {
  inUse.delete(key)
  markForRemoval(key)
  void removePublicPictures()
}

/** Removes what nobody needs any more. What can't be removed now is later: each start calls this as well. */
export async function removePublicPictures(): Promise<void> {
  for (const Key of known().filter((key) => !inUse.has(key))) {
    try {
      const { client, place } = await openCommunityStore({ isUnseen: true })
      await client.deleteObject({ ...place, Key })
    } catch (error) {
      return console.error('a public picture could not be removed:', (error as Error | undefined)?.message)
    }
    keep(Key)
  }
}
window.addEventListener('online', () => void removePublicPictures())
