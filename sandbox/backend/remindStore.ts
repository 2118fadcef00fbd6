import type { Id } from '../../src/contract/core.ts'
import type { Remind, RemindClock, RemindFeedback, RemindPause, RemindTakeTime } from '../../src/contract/remind.ts'
import type { RemindShareUser } from '../../src/contract/remindShare.ts'
import type { Account } from './accounts.ts'
import { cases } from './caseStore.ts'
import { serverTime } from './dates.ts'
import type { Db, Row } from './db.ts'
import { table } from './db.ts'
import { Refusal } from './define.ts'
import { medicines } from './medicineStore.ts'
import { nameOf, oneself, takeUsers } from './takeUserStore.ts'

type Lists = 'clockList' | 'remindTakeTimeList' | 'remindPauseRecordList' | 'remindFeedbackList'
type FromOthers =
  'nickName' | 'isOneself' | 'userId' | 'isShare' | 'isEdit' | 'cases' | 'medicineCount' | 'medicineThreshold'

/** What a reminder's own row holds. The rest of a `Remind` depends on who looks at it, or lies in the tables below. */
export interface RemindRow extends Row, Omit<Remind, FromOthers | Lists> {
  createBy: number
  takeUser: number
  createTime: string
  updateTime: string
  /** instant up to which the backend has clocked in by itself */
  autoUntil?: string
}

export interface ClockRow extends Row, RemindClock {
  /** what was taken out of stock, so that the same comes back */
  taken?: { medicineId: number; amount: number }
}

type PartOf<Part> = Row & Part & { remindId: number }

export const reminds = table<RemindRow>('reminds')
/** the recycle bin: each was deleted at its `updateTime` */
export const deletedReminds = table<RemindRow>('deletedReminds')
export const clocks = table<ClockRow>('remindClocks')
export const takeTimes = table<PartOf<RemindTakeTime>>('remindTakeTimes')
export const pauses = table<PartOf<RemindPause>>('remindPauses')
export const feedbacks = table<RemindFeedback>('remindFeedbacks')
export const shares = table<PartOf<{ userId: number; isEdit: boolean; isPush: boolean }>>('remindShares')

/** Everybody who sees the reminder: its creator, the linked account of the person who takes it, and its members. */
export function sharersOf(
  db: Db,
  remind: RemindRow,
): Pick<RemindShareUser, 'id' | 'shareType' | 'isEdit' | 'isPush'>[] {
  const taker = db.find(takeUsers, remind.takeUser)?.userId
  const members = db.rows(shares).filter(({ remindId }) => remindId === remind.id)
  return [
    { id: remind.createBy, shareType: 0, isEdit: true, isPush: true },
    ...(taker && taker !== remind.createBy ? [{ id: taker, shareType: 1 as const, isEdit: true, isPush: true }] : []),
    ...members
      .filter(({ userId }) => userId !== taker && userId !== remind.createBy)
      .map(({ userId, isEdit, isPush }) => ({ id: userId, shareType: 2 as const, isEdit, isPush })),
  ]
}

/** The reminder, if the account may see it, change it, or decide about it as its creator or the one who takes it. */
export function remindFor(db: Db, user: Account, id: Id, right: 'see' | 'edit' | 'own' = 'edit'): RemindRow {
  const remind = db.find(reminds, id)
  const own = remind && sharersOf(db, remind).find((sharer) => sharer.id === user.id)
  if (!own) throw new Refusal(1004, '数据不存在')
  if ((right === 'edit' && !own.isEdit) || (right === 'own' && own.shareType === 2))
    throw new Refusal(1002, '没有操作权限')
  return remind
}

/** Every reminder that the account sees; treatment courses are not among them, but their stages are. */
export function remindsOf(db: Db, user: Account): RemindRow[] {
  return db
    .rows(reminds)
    .filter(({ remindType }) => remindType !== 'COURSE_PARENT')
    .filter((remind) => sharersOf(db, remind).some(({ id }) => id === user.id))
}

function byRemind<R extends { remindId: number }>(rows: R[]): (remind: RemindRow) => R[] {
  const groups = new Map<number, R[]>()
  for (const row of rows) {
    const group = groups.get(row.remindId)
    if (group) group.push(row)
    else groups.set(row.remindId, [row])
  }
  return ({ id }) => groups.get(id) ?? []
}

/** The reminders as the account sees them, with the clock-ins of the days from `from` to `to`. */
export function toReminds(db: Db, viewer: Account, rows: RemindRow[], from = '', to = '9999'): Remind[] {
  const inSpan = db.rows(clocks).filter(({ clockDate }) => clockDate >= from && clockDate <= to)
  const clocksOf = byRemind(inSpan.map(({ taken: _taken, ...clock }) => clock))
  const takeTimesOf = byRemind(db.rows(takeTimes))
  const pausesOf = byRemind(db.rows(pauses))
  const feedbacksOf = byRemind(db.rows(feedbacks))

  return rows.map(({ autoUntil: _autoUntil, ...row }) => {
    const own = sharersOf(db, row).find(({ id }) => id === viewer.id)
    const taker = db.find(takeUsers, row.takeUser)
    const isOneself = taker?.userId === viewer.id
    const medicine = db.find(medicines, row.medicineId)
    const its = db.find(cases, row.caseId)
    return {
      ...row,
      takeUser: isOneself ? oneself(db, viewer).id : row.takeUser,
      nickName: nameOf(db, viewer, taker),
      isOneself: isOneself ? '1' : '0',
      userId: taker?.userId ?? '',
      // Nobody has shared the whole of a course of which somebody sees single stages.
      isShare: (own?.shareType ?? 2) === 2,
      isEdit: own?.isEdit ?? false,
      isCreateStatus: own?.shareType === 1 ? row.isCreateStatus : '1',
      cases: its ? { id: its.id, caseName: its.caseName } : null,
      medicineCount: medicine?.medicineCount ?? 0,
      medicineThreshold: medicine?.medicineThreshold ?? 0,
      clockList: clocksOf(row),
      remindTakeTimeList: takeTimesOf(row),
      remindPauseRecordList: pausesOf(row),
      remindFeedbackList: feedbacksOf(row),
    }
  })
}

export const toRemind = (db: Db, viewer: Account, row: RemindRow): Remind => toReminds(db, viewer, [row])[0]!

/** Into the recycle bin. Everything that belongs to the reminder waits there for its return. */
export function deleteRemind(db: Db, remind: RemindRow): void {
  remind.updateTime = serverTime()
  db.rows(deletedReminds).push(...db.remove(reminds, (row) => row === remind))
}

export function restoreRemind(db: Db, remind: RemindRow): void {
  remind.updateTime = serverTime()
  db.rows(reminds).push(...db.remove(deletedReminds, (row) => row === remind))
}
