import type { Id } from '../../src/contract/core.ts'
import type { Case, CaseActivity, CaseRecord } from '../../src/contract/case.ts'
import type { Consultation } from '../../src/contract/consultation.ts'
import type { Account } from './accounts.ts'
import { serverTime } from './dates.ts'
import type { Db, Row } from './db.ts'
import { table } from './db.ts'
import { known, Refusal } from './define.ts'
import { nameOf, takeUsers } from './takeUserStore.ts'

export interface CaseRow extends Row, Omit<Case, 'userList' | 'latestConsultation'> {
  createBy: number
  /** from a time before cases had members: not even its owner is one until he is bound */
  isWithoutMembers?: boolean
}

export interface CaseRecordRow extends Row, CaseRecord {
  caseId: number
}

export const cases = table<CaseRow>('cases')
/** those who joined a case; its owner is not among them */
export const caseMembers = table<Row & { caseId: number; userId: number }>('caseMembers')
export const caseRecords = table<CaseRecordRow>('caseRecords')
export const caseActivities = table<Row & CaseActivity>('caseActivities')
export const caseMedicines = table<Row & { caseId: number; medicineId: number }>('caseMedicines')
export const caseFlags = table<Row & { caseId: number; flagId: number }>('caseFlags')
export const consultations = table<Omit<Consultation, 'cases'> & { caseId: number; createBy: number }>('consultations')

export function casesOf(db: Db, user: Account): CaseRow[] {
  const joined = db.rows(caseMembers).filter(({ userId }) => userId === user.id)
  return db.rows(cases).filter(({ id, createBy }) => createBy === user.id || joined.some(({ caseId }) => caseId === id))
}

/** The case, if the account owns it or shares it. */
export function caseFor(db: Db, user: Account, id: Id | null | undefined, right: 'share' | 'own' = 'share'): CaseRow {
  const found = known(casesOf(db, user).find((row) => row.id === Number(id)))
  if (right === 'own' && found.createBy !== user.id) throw new Refusal(1002, '没有操作权限')
  return found
}

/** Every change of a case, also of what belongs to it, moves its time. */
export function touch(row: CaseRow): void {
  row.updateTime = serverTime()
}

/** Whose case it is, as the viewer calls that person. */
export const subjectFor = (db: Db, viewer: Account, { caseUser, nickName }: CaseRow): string =>
  nameOf(db, viewer, db.find(takeUsers, caseUser)) || nickName

export const ofCase =
  <R extends { caseId: Id }>({ id }: CaseRow) =>
  ({ caseId }: R) =>
    caseId === id
