/*
 * Answers the requests about re-visits, and lets the cases decide who may see or change them.
 * Reading goes through visibleTo, which joins each visit to a case from casesOf and drops the
 * rest; changing goes through caseFor, directly or in visitFor, with a touch on the case. Rows
 * store only the caseId, so the cases part of a reply is made afresh for the account that asks.
 */
import type { Id } from '../../src/contract/core.ts'
import type { Consultation, ConsultationEndpoints } from '../../src/contract/consultation.ts'
import type { Account } from './accounts.ts'
import { caseFor, casesOf, consultations, subjectFor, touch } from './caseStore.ts'
import type { Db } from './db.ts'
import { handlers, known } from './define.ts'

/** The re-visits of every case that the account sees, each with its case. */
function visibleTo(db: Db, user: Account): Consultation[] {
  const seen = new Map(casesOf(db, user).map((row) => [row.id, row]))
  return db.rows(consultations).flatMap((visit) => {
    const its = seen.get(visit.caseId)
    return its ? [{ ...visit, cases: { id: its.id, caseName: its.caseName, nickName: subjectFor(db, user, its) } }] : []
  })
}

/**
 * Returns the stored row, not the joined copy from visibleTo, because the update writes into it
 * and the deletion compares it by identity.
 */
function visitFor(db: Db, user: Account, id: Id) {
  const visit = known(db.find(consultations, id))
  touch(caseFor(db, user, visit.caseId))
  return visit
}

/**
 * An id from a query is text, so without Number the strict comparison would match nothing.
 */
const ofOneCase = (db: Db, user: Account, caseId: Id) =>
  visibleTo(db, user).filter((visit) => visit.caseId === Number(caseId))

export default handlers<ConsultationEndpoints>({
  'POST /consultation/addConsultation': ({ body, db, user }) => {
    const owner = caseFor(db, user, body.caseId)
    const { content, hospitalName = '', consultationTime, remindWay = '', remindTime = consultationTime } = body
    const { calendarId = '', localhostId = '', remark = '' } = body
    const values = { content, hospitalName, consultationTime, remindWay, remindTime, calendarId, localhostId, remark }
    const { id } = db.insert(consultations, { ...values, caseId: owner.id, createBy: user.id })
    touch(owner)
    return known(visibleTo(db, user).find((visit) => visit.id === id))
  },
  'POST /consultation/updateConsultation': ({ body, db, user }) => {
    // cases is derived and createBy stays as stored, so both are dropped; a new caseId must pass
    // through caseFor before it is written.
    const { id, cases: _, createBy: __, caseId, ...changes } = body
    const visit = visitFor(db, user, id)
    Object.assign(visit, changes, caseId && { caseId: caseFor(db, user, caseId).id })
    return null
  },
  'POST /consultation/deleteConsultation': ({ body, db, user }) => {
    const visit = visitFor(db, user, body.id)
    db.remove(consultations, (row) => row === visit)
    return null
  },
  'GET /consultation/findByConsultationId': ({ query, db, user }) =>
    visibleTo(db, user).find(({ id }) => id === Number(query.consultationId)) ?? null,
  'GET /consultation/getAllConsultationList': ({ query, db, user }) => ofOneCase(db, user, query.caseId),
  'GET /consultation/getShareConsultationList': ({ query, db, user }) => ofOneCase(db, user, query.caseId),
  'GET /consultation/getConsultationList': ({ db, user }) => visibleTo(db, user),
  'GET /consultation/getConsultationListByDate': ({ query, db, user }) =>
    visibleTo(db, user).filter(({ consultationTime }) => consultationTime.startsWith(query.date)),
  'GET /consultation/getConsultationListByTime': ({ query, db, user }) =>
    visibleTo(db, user).filter(({ consultationTime }) => {
      // Cutting off the time of day keeps visits on the last day, whose longer text would
      // otherwise sort after endTime.
      const day = consultationTime.slice(0, 10)
      return day >= query.beginTime && day <= query.endTime
    }),
})
