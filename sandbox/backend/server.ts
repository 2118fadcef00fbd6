/*
 * Builds the HTTP application of the sandbox: handlers keyed by "METHOD /path" are merged into one
 * table, and each entry becomes a route under /api. A request first gets its account from the
 * Token header, then a fault that may be waiting for it, and then runs its handler. Handlers
 * return plain data or throw a Refusal; the wrapping into code, msg and data happens here. They
 * all share one Db, which is asked to save after each handled call.
 */
import type { HttpBindings } from '@hono/node-server'
import { RESPONSE_ALREADY_SENT } from '@hono/node-server/utils/response'
import { Hono } from 'hono'
import type { Context } from 'hono'
import type { Endpoints } from '../../src/contract/index.ts'
import { accountOfToken } from './accounts.ts'
import type { Account } from './accounts.ts'
import ai from './ai.ts'
import caseOf from './case.ts'
import consultation from './consultation.ts'
import { control } from './control.ts'
import course from './course.ts'
import dailySentence from './dailySentence.ts'
import { padDates } from './dates.ts'
import { Db } from './db.ts'
import type { AllHandlers, Call } from './define.ts'
import { Refusal } from './define.ts'
import drink from './drink.ts'
import explore from './explore.ts'
import { clientsOf, Faults } from './faults.ts'
import type { Fault } from './faults.ts'
import mascot from './mascot.ts'
import medicine from './medicine.ts'
import medicineCategory from './medicineCategory.ts'
import medicineChest from './medicineChest.ts'
import note from './note.ts'
import { objectStore } from './objectStore.ts'
import { pictures } from './pictures.ts'
import plant from './plant.ts'
import push from './push.ts'
import pushMessage from './pushMessage.ts'
import puzzle from './puzzle.ts'
import qualitative from './qualitative.ts'
import recycle from './recycle.ts'
import remind from './remind.ts'
import remindClock from './remindClock.ts'
import remindFeedback from './remindFeedback.ts'
import remindShare from './remindShare.ts'
import remote from './remote.ts'
import { seed } from './seeds/index.ts'
import smsAlert from './smsAlert.ts'
import system from './system.ts'
import takeUser from './takeUser.ts'
import textRemind from './textRemind.ts'
import ticket from './ticket.ts'
import tmpSecret from './tmpSecret.ts'
import { tones } from './tones.ts'
import user from './user.ts'
import wechat from './wechat.ts'

/** Every resource of the backend: an endpoint of the contract without a handler breaks the build. */
const all: AllHandlers = {
  ...user,
  ...takeUser,
  ...remind,
  ...remindClock,
  ...course,
  ...remindShare,
  ...remindFeedback,
  ...push,
  ...pushMessage,
  ...medicine,
  ...medicineCategory,
  ...medicineChest,
  ...recycle,
  ...remote,
  ...caseOf,
  ...note,
  ...consultation,
  ...qualitative,
  ...tmpSecret,
  ...explore,
  ...drink,
  ...plant,
  ...mascot,
  ...dailySentence,
  ...puzzle,
  ...ticket,
  ...textRemind,
  ...ai,
  ...system,
  ...smsAlert,
  ...wechat,
}

/** Endpoints that answer without a login. */
const open = new Set<keyof Endpoints>([
  'POST /user/login',
  'POST /user/getLoginCode',
  'POST /user/verificationLogin',
  'POST /user/getRegisterCode',
  'POST /user/add',
  'POST /user/getVerificationCode',
  'POST /user/retrievePassword',
  'GET /user/getVersionList',
  'POST /record/uploadErrorLog',
])

/**
 * The bindings are partial because the Node request and response exist only behind the Node
 * server, not when the application is called directly.
 */
type Env = { Bindings: Partial<HttpBindings> }

export interface Backend {
  fetch: Hono['fetch']
  request: Hono['request']
  db: Db
}

/**
 * Seeds the database only when it is empty, so rows already loaded from file are kept.
 */
export function createBackend({ file }: { file?: string } = {}): Backend {
  const app = new Hono<Env>()
  const db = new Db(file)
  const faults = new Faults()
  if (db.isEmpty) seed(db)
  app.route('/sandbox-control', control(db, faults))
  // Hono tries routes in the order they were added, so these two narrower paths come before
  // /objects, which covers them as well.
  app.route('/objects/pictures', pictures())
  app.route('/objects/tones', tones())
  app.route('/objects', objectStore(db))

  for (const [key, handler] of Object.entries(all) as [keyof Endpoints, (call: Call<unknown>) => unknown][]) {
    // "POST /user/login" splits into the method and the path, and is served at /api/user/login.
    const [method, path] = key.split(' ') as [string, string]

    const answer = async (context: Context<Env>, account: Account | undefined) => {
      // Node itself would tell the machine's time, whatever clock the records go by.
      context.header('Date', new Date().toUTCString())
      try {
        // Thrown inside the try so that a missing login is answered in the same form as a
        // handler's own refusal. Open endpoints get past it with user undefined, in spite of the
        // cast below.
        if (!account && !open.has(key)) throw new Refusal(401, '登录已失效，请重新登录')
        // A missing or malformed JSON body counts as an empty object, so handlers see absent
        // fields instead of a parse error.
        const body = method === 'POST' ? await context.req.json().catch(() => ({})) : undefined
        const data = await handler({
          query: padDates(context.req.query()) as never,
          body: padDates(body) as never,
          user: account as Account,
          page: new URL(context.req.header('Referer') ?? 'http://nowhere').searchParams,
          db,
          setHeader: (name, value) => context.header(name, value),
        })
        if (data instanceof ReadableStream)
          return context.body(data, 200, { 'Content-Type': 'text/event-stream; charset=utf-8' })
        // undefined would vanish from the JSON, so a handler without a result still sends data:
        // null.
        return context.json({ code: '200', msg: '操作成功', data: data ?? null })
      } catch (error) {
        // A refusal travels with HTTP status 200; the client has to look at code in the body.
        // Other errors go on to Hono.
        if (error instanceof Refusal) return context.json({ code: error.code, msg: error.message, data: null })
        throw error
      } finally {
        // Runs after refusals and errors too, since a handler may have changed rows before it
        // threw.
        db.saveSoon()
      }
    }

    app.on(method, `/api${path}`, async (context) => {
      const account = accountOfToken(db, context.req.header('Token'))
      const clients = clientsOf(context, account)
      const fault = faults.take(clients, path)
      // With done set, the handler runs before the wait and its changes stay, even if the client
      // then gets a failure.
      const done = fault?.done && (await answer(context, account))
      if (fault) await faults.wait(clients, fault)
      // A fault that produces a response wins. One that merely delays makes fail return undefined;
      // then the answer already made is sent, or the handler runs now if it hasn't yet.
      return (fault && fail(context, fault)) || done || answer(context, account)
    })
  }
  return { fetch: app.fetch as Hono['fetch'], request: app.request as Hono['request'], db }
}

/**
 * Tries a broken connection first, then an HTTP error status, then a replaced envelope, and
 * returns undefined if the fault asks for none of them. A lost fault without a Node connection
 * falls through to the other two.
 */
function fail(context: Context<Env>, { lost, status, code, errCode, msg = '', data }: Fault): Response | undefined {
  const connection = lost && context.env.outgoing
  // Two bytes are announced and one is sent, so the client sees a response that breaks off.
  if (connection) {
    // Browsers quietly repeat a request whose connection ended before the first byte.
    connection.writeHead(200, { 'Content-Length': 2 }).write('{', () => connection.destroy())
    // Tells the Node adapter that the response was written by hand, so it doesn't write another.
    return RESPONSE_ALREADY_SENT
  }
  if (status) return Response.json({ message: msg }, { status })
  // The code defaults to '200', so a fault can replace just the data of a successful answer.
  if (code ?? errCode ?? data) return Response.json({ code: code ?? '200', errCode, msg, data: data ?? null })
}
