import type { Id } from '../../src/contract/core.ts'
import type { Remind, RemindClock, RemindFeedback, RemindPause, RemindTakeTime } from '../../src/contract/remind.ts'
import type { RemindShareUser } from '../../src/contract/remindShare.ts'
import { accounts } from './accounts.ts'
import type { Account } from './accounts.ts'
import type { Db, Row } from './db.ts'
import { table } from './db.ts'
import { Refusal } from './define.ts'
import { oneself, takeUsers } from './takeUser.ts'

/** What a reminder's own row holds. Everything else of a `Remind` is read from the tables below for its viewer. */
export interface RemindRow
  extends Row,
    Omit<
      Remind,
      | 'nickName'
      | 'isOneself'
      | 'userId'
      | 'isShare'
      | 'isEdit'
      | 'cases'
      | 'clockList'
      | 'remindTakeTimeList'
      | 'remindPauseRecordList'
      | 'remindFeedbackList'
    > {
  createBy: number
  takeUser: number
  createTime: string
  updateTime: string
}

interface ShareRow extends Row {
  remindId: number
  userId: number
  isEdit: boolean
  isPush: boolean
}

export const reminds = table<RemindRow>('reminds')
export const clocks = table<RemindClock>('remindClocks')
export const takeTimes = table<RemindTakeTime & Row & { remindId: number }>('remindTakeTimes')
export const pauses = table<RemindPause & Row & { remindId: number }>('remindPauses')
export const feedbacks = table<RemindFeedback>('remindFeedbacks')
export const shares = table<ShareRow>('remindShares')

const belongingTo = <R extends { remindId: number }>(rows: R[], { id }: RemindRow) =>
  rows.filter(({ remindId }) => remindId === id)

/** Everybody who sees the reminder: its creator, the linked account of the person who takes it, and its members. */
export function sharersOf(db: Db, remind: RemindRow): RemindShareUser[] {
  const entry = (userId: number, shareType: 0 | 1 | 2, isEdit = true, isPush = true): RemindShareUser => {
    const account = db.find(accounts, userId)
    const userName = account?.userName ?? '未知'
    const userSculpture = account?.userSculpture ?? ''
    return { id: userId, userId, shareType, isEdit, isPush, userName, userNickName: userName, userSculpture, userAvatar: userSculpture }
  }
  const taker = db.find(takeUsers, remind.takeUser)?.userId
  return [
    entry(remind.createBy, 0),
    ...(taker && taker !== remind.createBy ? [entry(taker, 1)] : []),
    ...belongingTo(db.rows(shares), remind)
      .filter(({ userId }) => userId !== taker && userId !== remind.createBy)
      .map(({ userId, isEdit, isPush }) => entry(userId, 2, isEdit, isPush)),
  ]
}

/** The reminder, if the account may see it, or change it. */
export function remindFor(db: Db, user: Account, id: Id, right: 'see' | 'edit' = 'edit'): RemindRow {
  const remind = db.find(reminds, id)
  const own = remind && sharersOf(db, remind).find((sharer) => sharer.id === user.id)
  if (!remind || !own) throw new Refusal(1004, '数据不存在')
  if (right === 'edit' && !own.isEdit) throw new Refusal(1002, '没有操作权限')
  return remind
}

export function remindsOf(db: Db, user: Account): RemindRow[] {
  return db.rows(reminds).filter((remind) => sharersOf(db, remind).some(({ id }) => id === user.id))
}

/** The reminder as the account sees it, with the clock-ins of the days from `from` to `to`. */
export function toRemind(db: Db, user: Account, row: RemindRow, from = '', to = '9999'): Remind {
  const own = sharersOf(db, row).find(({ id }) => id === user.id)
  const taker = db.find(takeUsers, row.takeUser)
  const isOwn = taker?.userId === user.id
  return {
    ...row,
    takeUser: isOwn ? oneself(db, user).id : row.takeUser,
    nickName: isOwn ? '本人' : (taker?.nickName ?? ''),
    isOneself: isOwn ? '1' : '0',
    userId: taker?.userId ?? '',
    isShare: own?.shareType === 2,
    isEdit: own?.isEdit ?? false,
    cases: null,
    clockList: belongingTo(db.rows(clocks), row).filter(({ clockDate }) => clockDate >= from && clockDate <= to),
    remindTakeTimeList: belongingTo(db.rows(takeTimes), row),
    remindPauseRecordList: belongingTo(db.rows(pauses), row),
    remindFeedbackList: belongingTo(db.rows(feedbacks), row),
  }
}

/** Deletes reminders with all that belongs to them. */
export function deleteReminds(db: Db, ids: number[]): void {
  const gone = new Set(ids)
  db.remove(reminds, ({ id }) => gone.has(id))
  for (const part of [clocks, takeTimes, pauses, feedbacks, shares]) {
    db.remove(part as typeof shares, ({ remindId }) => gone.has(remindId))
  }
}
