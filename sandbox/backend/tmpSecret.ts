import { randomBytes } from 'node:crypto'
import type { TmpSecret, TmpSecretEndpoints } from '../../src/contract/tmpSecret.ts'
import type { Db, Row } from './db.ts'
import { table } from './db.ts'
import { handlers, Refusal } from './define.ts'

interface SecretRow extends Row, TmpSecret {
  bucketName: string
  expires: number
}

const secrets = table<SecretRow>('tmpSecrets')
export const secretLifetime = 15 * 60_000

/** Why a request to the object store is refused, in the store's own words; nothing when it may pass. */
export function refusalOf(db: Db, bucketName: string, secretId = '', sessionToken = ''): string | undefined {
  const secret = db.rows(secrets).find(({ tmpSecretId }) => tmpSecretId === secretId)
  if (!secret || secret.sessionToken !== sessionToken) return 'InvalidAccessKeyId'
  if (secret.expires <= Date.now()) return 'ExpiredToken'
  return secret.bucketName === bucketName ? undefined : 'AccessDenied'
}

export default handlers<TmpSecretEndpoints>({
  'POST /tmpSecret/getTmpSecret': ({ query: { bucketName, region }, db }) => {
    if (!bucketName || !region) throw new Refusal(1003, '参数错误')
    const secret = {
      tmpSecretId: `AKID${randomBytes(18).toString('base64url')}`,
      tmpSecretKey: randomBytes(24).toString('base64url'),
      sessionToken: randomBytes(48).toString('base64url'),
    }
    // An expired one is kept for a while, so that its holder learns why he is refused.
    db.remove(secrets, ({ expires }) => expires < Date.now() - secretLifetime)
    db.insert(secrets, { ...secret, bucketName, expires: Date.now() + secretLifetime })
    return secret
  },
})
