/*
 * Handles registering, signing in, changing an account's details and closing it. Every way of
 * signing in ends in signIn, which opens the session and hands its token over in a header. New
 * accounts go through register, which turns a visitor's account into a full one if it can find it.
 * Codes take two calls, one that sends the code and a later one that passes it to useSmsCode, with
 * the phone number as the link between them.
 */
import type { UserEndpoints } from '../../src/contract/user.ts'
import {
  accounts,
  addAccount,
  hashPassword,
  isPassword,
  lastSmsCode,
  openSession,
  removeAccount,
  sendSmsCode,
  toUser,
  useSmsCode,
} from './accounts.ts'
import type { Account } from './accounts.ts'
import type { Db } from './db.ts'
import type { Call } from './define.ts'
import { handlers, Refusal } from './define.ts'
import { reminds, shares } from './remindStore.ts'
import { seedFamily } from './seeds/index.ts'
import { takeUsers } from './takeUserStore.ts'

const byPhone = (db: Db, phone: string) => db.rows(accounts).find((account) => account.phone === phone)

/** A visitor who registers keeps his account, and with it everything that he has entered. */
function register(db: Db, visitorId: unknown, values: Partial<Account>): Account {
  // Only a visitor account can be turned into a full one; the id of a registered account, or a
  // missing id, finds nothing and leads to a new account.
  const visitor = db.rows(accounts).find(({ id, accountSource }) => accountSource === 3 && id === Number(visitorId))
  if (!visitor) return addAccount(db, { accountSource: 0, ...values })
  const userName = values.userName || `手机用户${visitor.id}`
  // Later arguments win: the source becomes 0 unless the values bring their own, and userName
  // comes last so that an empty one gives way to the name made from the id. The object stays the
  // same, so its id and the rows that refer to it still fit. A key in values that is undefined
  // overwrites as well.
  return Object.assign(visitor, { accountSource: 0 }, values, { userName })
}

function signIn({ db, setHeader }: Pick<Call<unknown>, 'db' | 'setHeader'>, account: Account) {
  setHeader('token', openSession(db, account))
  return toUser(account)
}

/** Visitor accounts that asked for a login code, by phone number. */
const askedByVisitor = new Map<string, unknown>()

export default handlers<UserEndpoints>({
  'POST /user/login': (call) => {
    const { body, db } = call
    if (body.accountSource === 3) {
      const visitor = addAccount(db, {})
      if (call.page.get('seed') === 'family') seedFamily(db, visitor)
      return signIn(call, visitor)
    }
    // Without a huaweiId the request falls through to the check of phone and password below.
    if (body.accountSource === 1 && body.huaweiId) {
      const { huaweiId, userName, userSculpture, phone } = body
      const known = db.rows(accounts).find((account) => account.huaweiId === huaweiId)
      return signIn(
        call,
        known ?? register(db, body.id, { accountSource: 1, huaweiId, userName, userSculpture, phone }),
      )
    }
    const account = byPhone(db, body.phone)
    // An unknown number and a wrong password get the same answer, so the reply doesn't tell which
    // it was.
    if (!account || !isPassword(body.password, account.passwordHash)) throw new Refusal(401, '手机号或密码错误')
    return signIn(call, account)
  },
  'POST /user/getLoginCode': ({ query, db }) => {
    // The later login reads just a phone and a code, so the visitor's id waits here until then. A
    // second request for the same number replaces the first one's id.
    askedByVisitor.set(query.phone, query.id)
    sendSmsCode(db, query.phone)
    return null
  },
  'POST /user/verificationLogin': (call) => {
    const { phone, code } = call.query
    // Nothing that useSmsCode returns is read, so it can stop a wrong code only by throwing. It
    // runs before register so that no account has been made by then.
    useSmsCode(call.db, phone, code)
    return signIn(call, byPhone(call.db, phone) ?? register(call.db, askedByVisitor.get(phone), { phone }))
  },

  'POST /user/getRegisterCode': ({ query, db }) => {
    if (byPhone(db, query.phone)) throw new Refusal(401, '该手机号已注册')
    sendSmsCode(db, query.phone)
    return null
  },
  'POST /user/add': ({ query, body, db }) => {
    const { phone, password, userName, id } = body
    // Asked again although getRegisterCode has asked it: the number may have been registered
    // between the two calls.
    if (byPhone(db, phone)) throw new Refusal(401, '该手机号已注册')
    useSmsCode(db, phone, query.code)
    register(db, id, { phone, userName, passwordHash: hashPassword(password) })
    return null
  },
  'POST /user/getVerificationCode': ({ query, db }) => {
    if (!byPhone(db, query.phone)) throw new Refusal(401, '该手机号未注册')
    sendSmsCode(db, query.phone)
    return null
  },
  'POST /user/retrievePassword': ({ query, body, db }) => {
    useSmsCode(db, body.phone, query.code)
    const account = byPhone(db, body.phone)
    if (!account) throw new Refusal(401, '该手机号未注册')
    account.passwordHash = hashPassword(body.password)
    return null
  },

  'POST /user/getBindCode': ({ query, db }) => {
    if (byPhone(db, query.phone)) throw new Refusal(401, '该手机号已注册，请直接登录')
    sendSmsCode(db, query.phone)
    return null
  },
  'POST /user/bindPhone': ({ query, body, user, db }) => {
    if (user.accountSource !== 3 || Number(body.id) !== user.id) throw new Refusal(401, '只有游客可以绑定手机号')
    if (byPhone(db, body.phone)) throw new Refusal(401, '该手机号已注册，请直接登录')
    useSmsCode(db, body.phone, query.code)
    // The caller is a visitor by now, so register changes this very account. No userName is
    // passed, so visitor 42 becomes 手机用户42 whatever he was called before.
    return toUser(register(db, user.id, { phone: body.phone }))
  },

  'GET /remind/getCurrentUserT': ({ user }) => toUser(user),
  'GET /remind/getCurrentUser': ({ user }) => user.numberId,
  'POST /remind/modifyUserSculpture': ({ body: { userName, userSculpture, birthday }, user }) => {
    // A birthday that is left out keeps the old one, while the name and the picture are
    // overwritten in any case.
    Object.assign(user, { userName, userSculpture }, birthday && { birthday })
    return null
  },

  'POST /remind/getModifyPhoneCode': ({ query, db }) => {
    if (byPhone(db, query.phone)) throw new Refusal(401, '该手机号已注册')
    sendSmsCode(db, query.phone)
    return null
  },
  'POST /remind/modifyPhone': ({ query: { phone, code }, db, user }) => {
    if (byPhone(db, phone)) throw new Refusal(401, '该手机号已注册')
    // Compared here first so that a wrong code is answered with 80006.
    if (!code || lastSmsCode(db, phone) !== code) throw new Refusal(80006, '验证码错误')
    useSmsCode(db, phone, code)
    user.phone = phone
    return null
  },
  'POST /remind/syncAccount': ({ query: { huaweiId }, db, user }) => {
    const holder = db.rows(accounts).find((account) => account.huaweiId === huaweiId)
    // Binding the same id to the same account again passes, since its holder is then the caller.
    if (!huaweiId || (holder && holder !== user)) throw new Refusal(401, '该华为账号已绑定其他账号')
    user.huaweiId = huaweiId
    return null
  },
  // What others have of him stays; his own reminders and members go with him.
  'POST /remind/logOff': ({ db, user }) => {
    // Rows that other accounts keep lose only the link: they still show the nickName given there,
    // but isLinked no longer finds this account through them.
    for (const member of db.rows(takeUsers))
      if (member.userId === user.id && member.createBy !== user.id) member.userId = undefined
    db.remove(takeUsers, ({ createBy }) => createBy === user.id)
    // The ids of the removed reminders are collected because shares of them belong to other users
    // and can be found only by remindId.
    const gone = new Set(db.remove(reminds, ({ createBy }) => createBy === user.id).map(({ id }) => id))
    db.remove(shares, ({ remindId, userId }) => userId === user.id || gone.has(remindId))
    removeAccount(db, user)
    return null
  },

  'GET /user/getVersionList': () =>
    [1, 3, 4, 5].map((type) => ({ type, version: '5.1.18', description: '1、按星期创建用药提醒功能' })),
  'POST /user/addRecord': () => null,
  'POST /remind/recordUser': () => null,
  'POST /record/uploadErrorLog': () => null,
})
