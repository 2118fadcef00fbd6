/*
 * Puts and gets pictures at the object store with credentials fetched from the backend, as a
 * client would. The tests cover a bucket that needs credentials for reading and one that needs
 * them only for writing, and move the clock to let credentials expire.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { newVisitor } from './client.ts'
import type { Client } from './client.ts'
import { createBackend } from './server.ts'
import type { Backend } from './server.ts'
import { secretLifetime } from './tmpSecret.ts'

let backend: Backend
let user: Client

beforeEach(async () => {
  // Only the date is faked, so that timers used while requests run still fire.
  vi.useFakeTimers({ toFake: ['Date'] })
  backend = createBackend()
  user = await newVisitor(backend)
})
afterEach(() => void vi.useRealTimers())

async function credentials(bucketName: string) {
  const { tmpSecretId, sessionToken } = await user.post('/tmpSecret/getTmpSecret', undefined, {
    bucketName,
    region: 'local',
  })
  // The store reads this header like a query string and takes the id from q-ak; the token travels
  // in a header of its own.
  return {
    Authorization: `q-sign-algorithm=sha1&q-ak=${tmpSecretId}&q-signature=x`,
    'x-cos-security-token': sessionToken,
  }
}

/**
 * The slash checks that the route takes the whole rest of the path as the key.
 */
const key = '138/ab12-1700000000000.png'
const at = (bucket: string, headers?: HeadersInit, body?: string) =>
  backend.request(`/objects/${bucket}/${key}`, { method: body ? 'PUT' : 'GET', headers, body })

test('a picture comes back to whoever has credentials for its bucket, until they expire', async () => {
  const headers = await credentials('user-pictures')
  expect((await at('user-pictures', headers, 'data:image/png;base64,AA==')).status).toBe(200)
  expect(await (await at('user-pictures', headers)).text()).toBe('data:image/png;base64,AA==')

  expect((await at('user-pictures')).status).toBe(403)
  expect((await at('user-pictures', await credentials('community-pictures'))).status).toBe(403)
  // The faked clock stands still between calls, so this is exactly the end of the lifetime, which
  // must already count as expired.
  vi.setSystemTime(Date.now() + secretLifetime)
  const expired = await at('user-pictures', headers)
  expect([expired.status, await expired.text()]).toEqual([403, expect.stringContaining('ExpiredToken')])
})

test('anybody sees a community picture, but puts none there', async () => {
  expect((await at('community-pictures', undefined, 'x')).status).toBe(403)
  await at('community-pictures', await credentials('community-pictures'), 'x')
  expect(await (await at('community-pictures')).text()).toBe('x')
})
