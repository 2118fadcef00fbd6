import { isSuccess } from '@/contract/core.ts'
import type { TmpSecret } from '@/contract/tmpSecret.ts'
import { bucketAddress, settings } from '@/settings.ts'
import { $post, postUnseen } from '@/shell/backend/http.ts'
import { base64ToBlob } from '@/shell/pictures/uploadAddress.ts'
import { localStore } from '@/shell/state/storage.ts'

/**
 * One transfer with the cloud's object store, with credentials that the backend issues for it alone.
 * Screens that show or save a user's own pictures use `imageCache`.
 */
export interface Upload {
  /** a data address, or the web address of a picture */
  base64: string
  /** "community": into the bucket that everybody may read; left out: among the user's own pictures */
  type?: 'community'
  /** under which it is stored; left out: a new one */
  key?: string
}
export interface Download {
  /** picture key, or the location of a user's picture */
  picture: string
}

/** The user waits for a picture that is being stored, and can do nothing else meanwhile. */
const uploadLimit = 20_000

const usedTimes = new Set<number>()

/** The 13 digits before the point are the upload time: readers sort and date pictures by them. */
export function newKey({ base64, type }: Upload): string {
  let time = Date.now()
  while (usedTimes.has(time)) time++
  usedTimes.add(time)
  // A community picture has a public address, which must not tell whose phone it came from.
  const owner = (type !== 'community' && localStore.known('phone')) || 'default'
  const salt = [...crypto.getRandomValues(new Uint8Array(4))].map((byte) => byte.toString(16).padStart(2, '0')).join('')
  return `${owner}/${salt}-${time}.${base64.includes('video/mp4') ? 'mp4' : 'png'}`
}

/** The object store's own client, with the place that each of its calls names. */
async function openStore(secret: TmpSecret, Bucket: string, Region: string) {
  const { default: Client } = await import('cos-js-sdk-v5')
  const client = new Client({
    SecretId: secret.tmpSecretId,
    SecretKey: secret.tmpSecretKey,
    SecurityToken: secret.sessionToken,
    Domain: bucketAddress(Bucket, Region),
    Timeout: 60_000,
  })
  return { client, place: { Bucket, Region } }
}

const bucketOf = (type?: 'community') =>
  type === 'community'
    ? ([settings.communityBucket, settings.communityBucketRegion] as const)
    : ([settings.userBucket, settings.userBucketRegion] as const)

/** The public bucket, with credentials for one operation. Rejects when there are none. */
export async function openCommunityStore({ isUnseen = false } = {}) {
  const [bucketName, region] = bucketOf('community')
  const response = await (isUnseen ? postUnseen : $post)('/tmpSecret/getTmpSecret', {}, { bucketName, region })
  if (!response || !isSuccess(response.data)) throw new Error('no credentials')
  return openStore(response.data.data, bucketName, region)
}

const hostOf = (...bucket: readonly [string, string]) => bucketAddress(...bucket).replace(/^https?:\/\//, '')

async function putObject(secret: TmpSecret, upload: Upload): Promise<string> {
  const { base64, type } = upload
  const isCommunity = type === 'community'
  const bucket = bucketOf(type)
  const Key = upload.key ?? newKey(upload)
  let Body: string | File = base64
  if (isCommunity && base64.includes('base64')) {
    const picture = base64ToBlob(base64)
    Body = new File([picture], Key, { type: picture.type, lastModified: Date.now() })
  }
  const { client, place } = await openStore(secret, ...bucket)
  await client.putObject({ ...place, Key, Body, StorageClass: 'STANDARD' })
  return isCommunity ? `${hostOf(...bucket)}/${Key}` : Key
}

async function getObject(secret: TmpSecret, { picture }: Download): Promise<string> {
  const bucket = bucketOf()
  const Key = picture.split(`${hostOf(...bucket)}/`).at(-1)!
  const { client, place } = await openStore(secret, ...bucket)
  const { Body } = await client.getObject({ ...place, Key })
  return String(Body)
}

/** What a limit of 20 seconds has given up may still arrive. */
export const within = (transfer: Promise<string>): Promise<string> =>
  Promise.race([transfer, new Promise<string>((resolve) => window.setTimeout(resolve, uploadLimit, ''))])

/**
 * Uploads or downloads one picture. Resolves to the new key, to the location (host and key without a scheme, for
 * `formatReplace`) of a community picture, or to what was stored: a data address or a web address.
 * Never rejects: an empty text means that it failed, or that a picture was not stored within 20 seconds.
 */
async function getTmpSecret(transfer: Upload | Download): Promise<string> {
  const isVideo = 'base64' in transfer && transfer.base64.startsWith('data:video')
  return !('base64' in transfer) || isVideo ? transferOnce(transfer) : within(transferOnce(transfer))
}

export async function transferOnce(transfer: Upload | Download): Promise<string> {
  const isUpload = 'base64' in transfer
  if (!(isUpload ? transfer.base64 : transfer.picture)) return ''
  const [bucketName, region] = bucketOf(isUpload ? transfer.type : undefined)
  try {
    const { data: reply } = await $post('/tmpSecret/getTmpSecret', {}, { bucketName, region })
    if (!isSuccess(reply)) return ''
    return isUpload ? await putObject(reply.data, transfer) : await getObject(reply.data, transfer)
  } catch (error) {
    // Not the error itself: it carries the credentials.
    console.error('a picture could not be transferred:', (error as Error | undefined)?.message)
    return ''
  }
}

export const cosStorage = { getTmpSecret, putObject, getObject }
