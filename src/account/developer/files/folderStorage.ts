import { settings } from '@/settings.ts'
import { openCommunityStore } from '@/widgets/storage/cosStorage.ts'

/** The folders of the public bucket, as developers see them. Each operation has credentials of its own. */
export interface StoredFile {
  Key: string
  /** its public address */
  url: string
}

/** The files of a folder. Rejects when they can't be listed. */
export async function getBucket(folderName: string): Promise<StoredFile[]> {
  const { client, place } = await openCommunityStore()
  const { Contents } = await client.getBucket({ ...place, Prefix: `${folderName}/` })
  return Contents.map(({ Key }) => ({ Key, url: `${settings.communityCdn}/${Key}` }))
}

/** Stores a file under its own name, in the place of one that has it already. Resolves to its public address. */
export async function putObject(folderName: string, file: File): Promise<string> {
  const { client, place } = await openCommunityStore()
  const Key = `${folderName}/${file.name}`
  await client.putObject({ ...place, Key, Body: file, StorageClass: 'STANDARD' })
  return `${settings.communityCdn}/${Key}`
}

export async function deleteFile(Key: string): Promise<void> {
  const { client, place } = await openCommunityStore()
  await client.deleteObject({ ...place, Key })
}
