import { createHash } from 'node:crypto'
import { Hono } from 'hono'
import type { Context } from 'hono'
import { escapeHtml } from '../../src/domain/text.ts'
import type { Db, Row } from './db.ts'
import { table } from './db.ts'
import { refusalOf } from './tmpSecret.ts'

interface ObjectRow extends Row {
  bucket: string
  key: string
  type: string
}

const objects = table<ObjectRow>('objects')

/** Anybody may look at community pictures: screens show them by their address. */
const isPublic = (bucket: string) => bucket.includes('community')

const failure = (status: 403 | 404, code: string) =>
  new Response(`<?xml version="1.0"?><Error><Code>${code}</Code><Message>${code}</Message></Error>`, {
    status,
    headers: { 'Content-Type': 'application/xml' },
  })

/** The client library signs in a header; a signed address carries the same in its query. */
function refusal(db: Db, bucket: string, { req }: Context): Response | undefined {
  const signed = new URLSearchParams(req.header('Authorization') ?? req.query())
  const code = refusalOf(
    db,
    bucket,
    signed.get('q-ak') ?? undefined,
    req.header('x-cos-security-token') ?? req.query('x-cos-security-token'),
  )
  return code ? failure(403, code) : undefined
}

/** A public object by the address at which screens see it, whatever host serves it. */
export function publicObject(db: Db, address: string): Uint8Array | undefined {
  const path = decodeURIComponent(address.split('?')[0]!)
  const row = db.rows(objects).find(({ bucket, key }) => isPublic(bucket) && path.endsWith(`/${key}`))
  return row && db.blobs.read(row.id)
}

/** Puts a picture where screens find it by its key, as they store their own: as the text of a data address. */
export function storePicture(db: Db, bucket: string, key: string, svg: string): void {
  if (db.rows(objects).some((row) => row.bucket === bucket && row.key === key)) return
  const address = `data:image/svg+xml;base64,${Buffer.from(svg).toString('base64')}`
  storeAddress(db, bucket, key, new TextEncoder().encode(address))
}

/** The same for the bytes of a data address, which many keys may share. */
export function storeAddress(db: Db, bucket: string, key: string, address: Uint8Array): void {
  db.blobs.write(db.insert(objects, { bucket, key, type: 'text/plain' }).id, address)
}

/** Stands in for the cloud's object store: puts and gets pictures at /objects/<bucket>/<key>. */
export function objectStore(db: Db): Hono {
  const app = new Hono()
  const path = '/:bucket/:key{.+}'

  app.put(path, async (context) => {
    const { bucket, key } = context.req.param()
    const refused = refusal(db, bucket, context)
    if (refused) return refused
    const bytes = new Uint8Array(await context.req.arrayBuffer())
    const type = context.req.header('Content-Type') ?? ''
    const row = db.rows(objects).find((row) => row.bucket === bucket && row.key === key)
    db.blobs.write((row ?? db.insert(objects, { bucket, key, type })).id, bytes)
    if (row) row.type = type
    db.saveSoon()
    return context.body(null, 200, { ETag: `"${createHash('md5').update(bytes).digest('hex')}"` })
  })

  app.get(path, (context) => {
    const { bucket, key } = context.req.param()
    const refused = isPublic(bucket) ? undefined : refusal(db, bucket, context)
    if (refused) return refused
    const row = db.rows(objects).find((row) => row.bucket === bucket && row.key === key)
    const bytes = row && db.blobs.read(row.id)
    if (!bytes) return failure(404, 'NoSuchKey')
    return context.body(bytes as Uint8Array<ArrayBuffer>, 200, {
      'Content-Type': row.type || 'text/plain; charset=utf-8',
    })
  })

  app.delete(path, (context) => {
    const { bucket, key } = context.req.param()
    const refused = refusal(db, bucket, context)
    if (refused) return refused
    for (const { id } of db.remove(objects, (row) => row.bucket === bucket && row.key === key)) db.blobs.remove(id)
    db.saveSoon()
    return context.body(null, 204)
  })

  /** What lies in a bucket, by the beginning of its keys. */
  app.get('/:bucket/', (context) => {
    const { bucket } = context.req.param()
    const refused = refusal(db, bucket, context)
    if (refused) return refused
    const prefix = context.req.query('prefix') ?? ''
    const found = db.rows(objects).filter((row) => row.bucket === bucket && row.key.startsWith(prefix))
    const contents = found.map(({ key }) => `<Contents><Key>${escapeHtml(key)}</Key></Contents>`).join('')
    const list = `<ListBucketResult><Name>${bucket}</Name><IsTruncated>false</IsTruncated>${contents}</ListBucketResult>`
    return context.body(`<?xml version="1.0"?>${list}`, 200, { 'Content-Type': 'application/xml' })
  })
  return app
}
