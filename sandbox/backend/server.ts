import { Hono } from 'hono'
import type { Endpoints } from '../../src/contract/index.ts'
import { Db } from './db.ts'
import type { Account } from './db.ts'
import type { AllHandlers, Call } from './define.ts'
import { Refusal } from './define.ts'
import user from './user.ts'

/** Every resource of the backend: an endpoint of the contract without a handler breaks the build. */
const all: AllHandlers = { ...user, ...({} as Omit<AllHandlers, keyof typeof user>) }

/** Endpoints that answer without a login. */
const open = new Set<keyof Endpoints>(['POST /user/login', 'GET /user/getVersionList', 'POST /record/uploadErrorLog'])

export function createBackend({ file }: { file?: string }): Hono {
  const app = new Hono()
  const db = new Db(file)

  for (const [key, handler] of Object.entries(all) as [keyof Endpoints, (call: Call<unknown>) => unknown][]) {
    const [method, path] = key.split(' ') as [string, string]
    app.on(method, `/api${path}`, async (context) => {
      try {
        const session = db.tables.sessions.find(({ token }) => token === context.req.header('Token'))
        const account = db.tables.accounts.find(({ id }) => id === session?.accountId)
        if (!open.has(key) && (!account || session!.expires < Date.now())) throw new Refusal(401, '请先登录')
        const body = method === 'POST' ? await context.req.json().catch(() => ({})) : undefined
        const data = await handler({
          query: context.req.query() as never,
          body: body as never,
          user: account as Account,
          db,
          setHeader: (name, value) => context.header(name, value),
        })
        if (method === 'POST') db.save()
        return context.json({ code: '200', msg: '操作成功', data: data ?? null })
      } catch (error) {
        if (error instanceof Refusal) return context.json({ code: error.code, msg: error.message, data: null })
        throw error
      }
    })
  }
  return app
}
