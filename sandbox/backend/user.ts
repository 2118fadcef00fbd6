import { randomUUID } from 'node:crypto'
import type { UserEndpoints } from '../../src/contract/user.ts'
import type { Account, Db } from './db.ts'
import { handlers, Refusal } from './define.ts'

const tokenLifetime = 30 * 24 * 3_600_000

export function openSession(db: Db, account: Account): string {
  const token = randomUUID()
  db.tables.sessions.push({ token, accountId: account.id, expires: Date.now() + tokenLifetime })
  return token
}

export default handlers<UserEndpoints>({
  'POST /user/login': ({ body, db, setHeader }) => {
    if (body.accountSource !== 3) throw new Refusal(401, '账号或密码错误')
    const id = db.nextId()
    const account: Account = { id, accountSource: 3, userName: `游客${id}`, userSculpture: '' }
    db.tables.accounts.push(account)
    setHeader('token', openSession(db, account))
    return account
  },
  'GET /user/getVersionList': () => [],
  'POST /user/getBindCode': () => null,
  'POST /user/bindPhone': ({ body, user }) => {
    user.phone = body.phone
    user.accountSource = 0
    return user
  },
  'POST /user/addRecord': () => null,
  'GET /remind/getCurrentUserT': ({ user }) => user,
  'POST /remind/recordUser': () => null,
  'POST /record/uploadErrorLog': () => null,
})
