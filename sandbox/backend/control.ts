import { Hono } from 'hono'
import type { Context } from 'hono'
import { accountOfToken, addAccount, closeSession, lastSmsCode, openSession, toUser } from './accounts.ts'
import type { Db } from './db.ts'
import type { Faults } from './faults.ts'
import { seed, seedFamily } from './seed.ts'

/** What tests and curious hands may do to the sandbox. The account is the one of the header `Token`. */
export function control(db: Db, faults: Faults): Hono {
  const app = new Hono()
  const token = (context: Context) => context.req.header('Token')
  const client = (context: Context) => String(accountOfToken(db, token(context))?.id ?? token(context))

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

  /** Opens a new account, a visitor's unless `registered`, with a family if asked for. */
  app.post('/account', async (context) => {
    const { registered, family } = await context.req.json()
    const account = addAccount(db, registered ? { accountSource: 0 } : {})
    if (registered) account.phone = `139${String(account.id).padStart(8, '0')}`
    if (family) seedFamily(db, account)
    return context.json({ token: openSession(db, account), user: toUser(account) })
  })

  /** Gives the account a family with reminders, medicines and a case. */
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

  /** Lets the account's next requests fail; see `Fault`. */
  app.post('/fail', async (context) => {
    faults.add(client(context), await context.req.json())
    return context.json({})
  })

  app.post('/heal', (context) => {
    faults.clear(client(context))
    return context.json({})
  })
  return app
}
