import type { TakeUserBody } from '../../src/contract/takeUser.ts'
import { accounts } from './accounts.ts'
import type { Account } from './accounts.ts'
import type { Db, Row } from './db.ts'
import { table } from './db.ts'

/** A person as one account keeps him; `createBy` is that account. */
export interface TakeUserRow extends Row, TakeUserBody {
  createBy: number
  avatar: string
  isOneself: '0' | '1'
  /** linked account */
  userId?: number
  /** gone from the members, but his reminders still bear his name */
  isDeleted?: boolean
}

export const takeUsers = table<TakeUserRow>('takeUsers')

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
  return db.rows(takeUsers).filter(({ createBy, isDeleted }) => createBy === account.id && !isDeleted)
}

/** Whether the account looks after a member who has this account. */
export function isLinked(db: Db, account: Account, userId: number): boolean {
  return membersOf(db, account).some((member) => member.userId === userId)
}

/** What the viewer calls the person whom a reminder or a case is about. */
export function nameOf(db: Db, viewer: Account, taker: TakeUserRow | undefined): string {
  if (!taker) return ''
  if (taker.userId === viewer.id) return '本人'
  if (taker.createBy === viewer.id) return taker.nickName
  const kept =
    taker.userId && db.rows(takeUsers).find((row) => row.createBy === viewer.id && row.userId === taker.userId)
  if (kept) return kept.nickName
  return taker.isOneself === '1' ? (db.find(accounts, taker.createBy)?.userName ?? '') : taker.nickName
}
