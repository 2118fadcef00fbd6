/*
 * Keeps accounts, login sessions and SMS codes as database rows, and hashes passwords. openSession
 * turns an account into a random token, and accountOfToken turns the token back into the account.
 * Sessions and codes carry their end in milliseconds, which is checked when they are used; expired
 * rows are swept when a new one is made. Source 3 marks a visitor, whom accountOf passes over.
 */
import { randomInt, randomUUID, scryptSync, timingSafeEqual } from 'node:crypto'
import type { RemindAllow } from '../../src/contract/takeUser.ts'
import type { User } from '../../src/contract/user.ts'
import { serverTime } from './dates.ts'
import type { Db, Row } from './db.ts'
import { table } from './db.ts'
import { Refusal } from './define.ts'

export interface Account extends Row, Omit<User, 'id'> {
  /** the number that other people find the account by */
  numberId: string
  /**
   * Salt and hash in one string, as hashPassword joins them.
   */
  passwordHash?: string
  huaweiId?: string
  /** who may add reminders for him; missing: everybody who has him as a member */
  remindAllowList?: RemindAllow[]
}

interface Session extends Row {
  token: string
  accountId: number
  expires: number
}

interface SmsCode extends Row {
  phone: string
  code: string
  expires: number
}

export const accounts = table<Account>('accounts')
const sessions = table<Session>('sessions')
const smsCodes = table<SmsCode>('smsCodes')

const sessionLifetime = 30 * 24 * 3_600_000
const smsCodeLifetime = 5 * 60_000

export function addAccount(db: Db, values: Partial<Account>): Account {
  const account = db.insert(accounts, {
    accountSource: 3,
    userName: '',
    userSculpture: '',
    numberId: randomUUID().slice(0, 8),
    createTime: serverTime(),
    ...values,
  })
  // The default name needs the id, which only the insert gives: account 12 with source 3 becomes
  // 游客12.
  account.userName ||= `${account.accountSource === 3 ? '游客' : '手机用户'}${account.id}`
  return account
}

/** What an account tells about itself. */
export function toUser({ id, userName, phone, accountSource, userSculpture, birthday, createTime }: Account): User {
  // The fields are picked by name, so that passwordHash, huaweiId and remindAllowList are not
  // handed out.
  return { id, userName, phone, accountSource, userSculpture, birthday, createTime }
}

/** The registered account with that phone number, or with that account number as `id`. */
export function accountOf(db: Db, { phone, id }: { phone?: string; id?: string }): Account | undefined {
  // An empty phone counts as missing, and `id` decides instead.
  return db
    .rows(accounts)
    .find((account) => account.accountSource !== 3 && (phone ? account.phone === phone : account.numberId === id))
}

export function openSession(db: Db, account: Account): string {
  const token = randomUUID()
  // Only expired sessions go, whoever owns them; an account may hold several live ones, one for
  // each device.
  db.remove(sessions, ({ expires }) => expires < Date.now())
  db.insert(sessions, { token, accountId: account.id, expires: Date.now() + sessionLifetime })
  return token
}

export function accountOfToken(db: Db, token: string | undefined): Account | undefined {
  const session = db.rows(sessions).find((session) => session.token === token && session.expires > Date.now())
  return session && db.find(accounts, session.accountId)
}

export function closeSession(db: Db, token: string | undefined): void {
  db.remove(sessions, (session) => session.token === token)
}

/** Signs it out everywhere and forgets it. */
export function removeAccount(db: Db, account: Account): void {
  db.remove(sessions, ({ accountId }) => accountId === account.id)
  // Compares by identity, so the caller must pass the stored row and not a copy.
  db.remove(accounts, (row) => row === account)
}

/** Nobody gets an SMS here: the console shows the code. */
export function sendSmsCode(db: Db, phone: string): void {
  // The upper bound is exclusive: 100000 to 999999, so the code has six digits and no leading
  // zero.
  const code = String(randomInt(100_000, 1_000_000))
  // A new request makes the earlier code for that phone worthless, so there is one code per phone
  // at most.
  db.remove(smsCodes, (sent) => sent.phone === phone || sent.expires < Date.now())
  db.insert(smsCodes, { phone, code, expires: Date.now() + smsCodeLifetime })
  // Vitest sets this variable; tests read the code through lastSmsCode instead.
  if (!process.env.VITEST) console.info(`SMS code for ${phone}: ${code}`)
}

export function lastSmsCode(db: Db, phone: string): string | undefined {
  return db.rows(smsCodes).find((sent) => sent.phone === phone)?.code
}

/** A code serves once. */
export function useSmsCode(db: Db, phone: string, code: string | undefined): void {
  // Checking and using up are one step: the removed row is the proof. A wrong code removes
  // nothing, so the right one can still be tried until it expires.
  const used = db.remove(smsCodes, (sent) => sent.phone === phone && sent.code === code && sent.expires > Date.now())
  if (!used.length) throw new Refusal(401, '验证码错误')
}

export function hashPassword(password: string, salt: string = randomUUID()): string {
  return `${salt}:${scryptSync(password, salt, 32).toString('hex')}`
}

export function isPassword(password: string, hash = ''): boolean {
  const [salt] = hash.split(':')
  // timingSafeEqual throws on different lengths; both sides are the salt, a colon and 64 hex
  // digits. A missing hash yields an empty salt and so false before any comparison.
  return Boolean(salt) && timingSafeEqual(Buffer.from(hashPassword(password, salt)), Buffer.from(hash))
}
