import { randomUUID } from 'node:crypto'
import { Hono } from 'hono'
import type { Context } from 'hono'
import { setCookie } from 'hono/cookie'
import { accountOfToken, accounts, addAccount, closeSession, lastSmsCode, openSession, toUser } from './accounts.ts'
import type { Db } from './db.ts'
import { clientCookie, clientsOf } from './faults.ts'
import type { Faults } from './faults.ts'
import { seed, seedFamily } from './seeds/index.ts'
import type { SeedName } from './seeds/index.ts'
import { seedYears } from './seeds/years.ts'
import { takeUsers } from './takeUserStore.ts'

interface Wishes {
  registered?: boolean
  family?: boolean | SeedName[]
  years?: { photo: string }
}

/** What tests and curious hands may do to the sandbox. The account is the one of the header `Token`. */
export function control(db: Db, faults: Faults): Hono {
  const app = new Hono()
  const token = (context: Context) => context.req.header('Token')

  app.use(async (_, next) => {
    await next()
    db.saveSoon()
  })

  /** Forgets every account and starts again with the demo account. */
  app.post('/reset', (context) => {
    db.clear()
    faults.clear()
    seed(db)
    return context.json({})
  })

  /** The last code sent to ?phone= */
  app.get('/sms', (context) => context.json({ code: lastSmsCode(db, context.req.query('phone') ?? '') }))

  /**
   * Opens a new account, a visitor's unless `registered`, with a family if asked for. `years`: with what a large family has
   * after five of them; all its photos are that one, a data address.
   */
  app.post('/account', async (context) => {
    const { registered, family, years } = await context.req.json<Wishes>()
    const account = addAccount(db, registered ? { accountSource: 0 } : {})
    if (registered) account.phone = `139${String(account.id).padStart(8, '0')}`
    if (family) seedFamily(db, account, family)
    if (years) seedYears(db, account, years.photo)
    return context.json({ token: openSession(db, account), user: toUser(account) })
  })

  /** Signs in as the member of that name, who has an account of his own: the seeded family's "妈妈". */
  app.post('/member', async (context) => {
    const account = accountOfToken(db, token(context))
    const { nickName } = await context.req.json()
    const member = db.rows(takeUsers).find((row) => row.createBy === account?.id && row.nickName === nickName)
    const linked = db.find(accounts, member?.userId)
    if (!linked) return context.json({ message: 'no such member' }, 404)
    return context.json({ token: openSession(db, linked), user: toUser(linked) })
  })

  /** Gives the account a family with everything. */
  app.post('/family', (context) => {
    const account = accountOfToken(db, token(context))
    if (!account) return context.json({ message: 'no such login' }, 401)
    seedFamily(db, account)
    return context.json({})
  })

  app.post('/expire', (context) => {
    closeSession(db, token(context))
    return context.json({})
  })

  /** Lets the next requests of the account fail, or without the header `Token` those of the browser; see `Fault`. */
  app.post('/fail', async (context) => {
    const account = accountOfToken(db, token(context))
    const [client = randomUUID()] = clientsOf(context, account)
    if (!account) setCookie(context, clientCookie, client)
    faults.add(client, await context.req.json())
    return context.json({})
  })

  app.post('/release', (context) => {
    faults.release(clientsOf(context, accountOfToken(db, token(context))))
    return context.json({})
  })

  app.post('/heal', (context) => {
    faults.clear(clientsOf(context, accountOfToken(db, token(context))))
    return context.json({})
  })
  return app
}
