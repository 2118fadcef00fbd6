import type { Id } from '../../src/contract/core.ts'
import type { RemindAllow, TakeUser, TakeUserBody, TakeUserEndpoints } from '../../src/contract/takeUser.ts'
import { accounts } from './accounts.ts'
import type { Account } from './accounts.ts'
import type { Db, Row } from './db.ts'
import { table } from './db.ts'
import { handlers, known, Refusal } from './define.ts'

/** A person as one account keeps him; `createBy` is that account. */
export interface TakeUserRow extends Row, TakeUserBody {
  createBy: number
  avatar: string
  isOneself: '0' | '1'
  /** linked account */
  userId?: number
}

export const takeUsers = table<TakeUserRow>('takeUsers')

/** Everybody may be cared for by both kinds of people until he says otherwise. */
const allowAll: RemindAllow[] = [
  { userCategory: 1, allow: true },
  { userCategory: 2, allow: true },
]

/** The account holder's own record, made when it is first needed. */
export function oneself(db: Db, account: Account): TakeUserRow {
  return (
    db.rows(takeUsers).find(({ createBy, isOneself }) => createBy === account.id && isOneself === '1') ??
    db.insert(takeUsers, {
      createBy: account.id,
      nickName: '本人',
      avatar: 'default',
      isOneself: '1',
      userCategory: 1,
      userId: account.id,
    })
  )
}

export function membersOf(db: Db, account: Account): TakeUserRow[] {
  oneself(db, account)
  return db.rows(takeUsers).filter(({ createBy }) => createBy === account.id)
}

export function toTakeUser(db: Db, row: TakeUserRow): TakeUser {
  const linked = db.find(accounts, row.userId)
  return {
    ...row,
    userId: row.userId ?? '',
    ...(linked && {
      userName: linked.userName,
      userNickName: linked.userName,
      userAvatar: linked.userSculpture,
      userNumId: linked.numberId,
      phone: linked.phone,
      remindAllowList: allowAll,
    }),
  }
}

function ownMember(db: Db, account: Account, id: Id): TakeUserRow {
  return known(membersOf(db, account).find((row) => row.id === Number(id)))
}

function findRegistered(db: Db, { phone, id }: { phone?: string; id?: string }): Account {
  const found = db
    .rows(accounts)
    .find((account) => account.accountSource !== 3 && (phone ? account.phone === phone : account.numberId === id))
  if (!found) throw new Refusal(401, '该用户未注册')
  return found
}

const formOf = ({ nickName, avatar, userCategory, birthday, remark }: Partial<TakeUserBody>) => ({
  ...(nickName !== undefined && { nickName }),
  ...(avatar !== undefined && { avatar }),
  ...(userCategory !== undefined && { userCategory }),
  birthday,
  remark,
})

export default handlers<TakeUserEndpoints>({
  'GET /remind/takeUserList': ({ db, user }) => membersOf(db, user).map((row) => toTakeUser(db, row)),
  'POST /remind/addTakeUser': ({ body, db, user }) => {
    if (!body.nickName?.trim()) throw new Refusal(401, '姓名不能为空')
    oneself(db, user)
    const row = db.insert(takeUsers, {
      avatar: 'default',
      nickName: body.nickName,
      userCategory: body.userCategory,
      ...formOf(body),
      createBy: user.id,
      isOneself: '0',
    })
    return toTakeUser(db, row)
  },
  'POST /remind/updateTakeUser': ({ body, db, user }) => {
    Object.assign(ownMember(db, user, body.id), formOf(body))
    return null
  },
  'POST /remind/deleteTakeUser': ({ body, db, user }) => {
    const member = ownMember(db, user, body.id)
    if (member.isOneself === '1') throw new Refusal(401, '不能删除本人')
    db.remove(takeUsers, (row) => row === member)
    return null
  },
  'GET /remind/checkUser': ({ query, db }) => {
    findRegistered(db, query)
    return null
  },
  'POST /remind/inviteFamilyUser': ({ query, db, user }) => {
    ownMember(db, user, query.takeUser)
    findRegistered(db, query)
    return null
  },
  'POST /remind/bindUser': ({ body, db, user }) => {
    const member = known(db.find(takeUsers, body.id))
    if (member.userId) throw new Refusal(401, '该成员已关联账号')
    member.userId = user.id
    return null
  },
})
