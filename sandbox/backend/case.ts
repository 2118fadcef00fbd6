/*
 * Answers the requests about cases: listing, assembling and editing them, and tying medicines,
 * indicators and members to them. Where a case must already be shared with the user, caseFor
 * fetches the row and refuses everybody else. toCase builds what the viewer sees, with the subject
 * named as he knows that person, and prescriptionOf derives the medicines anew at each reading.
 * The ties live in tables of their own and in the `caseId` of reminders, so both must be kept in
 * step.
 */
import type { Case, CaseDetail, CaseEndpoints } from '../../src/contract/case.ts'
import { isPlan } from '../../src/domain/plans.ts'
import { accountOf } from './accounts.ts'
import type { Account } from './accounts.ts'
import {
  caseActivities,
  caseFlags,
  caseFor,
  caseMedicines,
  caseMembers,
  caseRecords,
  cases,
  casesOf,
  consultations,
  ofCase,
  subjectFor,
  touch,
} from './caseStore.ts'
import type { CaseRow } from './caseStore.ts'
import { serverDay, serverTime } from './dates.ts'
import type { Db } from './db.ts'
import { handlers, known, Refusal } from './define.ts'
import { addFlag, flagFor, flags, flagsOf, templatesOf, toFlag } from './flagStore.ts'
import { toMedicine } from './medicine.ts'
import { findMedicine, medicines } from './medicineStore.ts'
import { inviteLink, toShareMember } from './members.ts'
import { answerInvitation, invite } from './pushMessage.ts'
import { reminds } from './remindStore.ts'
import { takeUsers } from './takeUserStore.ts'

/** The kinds of indicators that the templates 1 to 6 start with. */
const templateKinds = [['bodyTemper', 'weight'], ['weight'], ['weight'], ['bodyTemper'], ['pressure'], ['glucose']]

/**
 * What an update may change. Other keys in the request, such as `createBy`, are ignored.
 */
const editable = ['caseName', 'caseTime', 'caseUser', 'nickName', 'casePhoto', 'casePhotoName', 'modelId'] as const

function toCase(db: Db, user: Account, row: CaseRow): Case & Pick<CaseDetail, 'userList'> {
  const joined = db.rows(caseMembers).filter(ofCase(row))
  // Latest first. Comparing as text gives the order in time only while the times are zero-padded.
  const [latest] = db
    .rows(consultations)
    .filter(ofCase(row))
    .sort((a, b) => b.consultationTime.localeCompare(a.consultationTime))
  // Taken out here so that the internal mark does not reach the client.
  const { isWithoutMembers, ...values } = row
  // The owner has no row among the members, so he is put in front here, with 1 where those who
  // joined get 2.
  const owner = isWithoutMembers ? [] : [toShareMember(db, user, row.createBy, 1)]
  return {
    ...values,
    nickName: subjectFor(db, user, row),
    userList: [...owner, ...joined.map(({ userId }) => toShareMember(db, user, userId, 2))],
    ...(latest && {
      latestConsultation: { id: latest.id, content: latest.content, consultationTime: latest.consultationTime },
    }),
  }
}

/** The prescription: the medicines that were added to it, and those of the case's reminders. */
function prescriptionOf(db: Db, row: CaseRow) {
  // Whether a reminder still counts as a plan depends on the day, so `remindCount` can change
  // without any edit.
  const today = serverDay()
  const linked = db.rows(reminds).filter((remind) => Number(remind.caseId) === row.id)
  const added = db.rows(caseMedicines).filter(ofCase(row))
  // Ids may be text or numbers; as numbers in a set, a medicine that was both added and linked
  // appears once.
  const ids = new Set([...added, ...linked].map(({ medicineId }) => Number(medicineId)))
  // Searches all medicines, not just the viewer's, so that members see those of the owner too.
  return db
    .rows(medicines)
    .filter(({ id, isDeleted }) => ids.has(id) && !isDeleted)
    .map((medicine) => ({
      ...toMedicine(db, medicine),
      remindCount: linked.filter((remind) => Number(remind.medicineId) === medicine.id && isPlan(remind, today)).length,
    }))
}

/** Joining twice is joining once. */
function join(db: Db, row: CaseRow, userId: number): void {
  // Binding the owner only ends the state in which he was not shown as a member; he never gets a
  // row of his own.
  if (userId === row.createBy) row.isWithoutMembers = false
  const isMember = db.rows(caseMembers).some((member) => member.caseId === row.id && member.userId === userId)
  if (userId !== row.createBy && !isMember) db.insert(caseMembers, { caseId: row.id, userId })
}

/**
 * In the list, type 2 keeps the cases of others and any other type one's own. The search text is
 * applied after toCase, so it is matched against the name that the viewer sees.
 */
export default handlers<CaseEndpoints>({
  'GET /case/caseList': ({ query, db, user }) =>
    casesOf(db, user)
      .filter(({ createBy }) => (Number(query.type) === 2) !== (createBy === user.id))
      .map((row) => toCase(db, user, row))
      .filter(({ caseName, nickName }) => `${caseName} ${nickName}`.includes(query.content ?? '')),
  'GET /case/caseDetail': ({ query, db, user }) => {
    const row = caseFor(db, user, query.id)
    const bound = db.rows(caseFlags).filter(ofCase(row))
    return {
      ...toCase(db, user, row),
      caseRecordList: db.rows(caseRecords).filter(ofCase(row)),
      medicineList: prescriptionOf(db, row),
      flagList: bound.flatMap(({ flagId }) => {
        // A binding may point to an indicator that is gone; the empty array makes flatMap drop it.
        const flag = db.find(flags, flagId)
        return (flag && toFlag(db, flag)) ?? []
      }),
      shareCaseRecordList: db.rows(caseActivities).filter(ofCase(row)),
      isCaseUser: db.find(takeUsers, row.caseUser)?.userId === user.id,
    }
  },
  'GET /case/caseModelList': () =>
    templateKinds.map((kinds, index) => ({ id: index + 1, tagList: kinds.map((type) => ({ type })) })),

  'POST /case/addCase': ({ body, db, user }) => {
    if (!body.caseName?.trim()) throw new Refusal(1003, '参数错误')
    // Without a known subject, `caseUser` stays empty and the name falls back to the given one or
    // 本人.
    const subject = db.find(takeUsers, body.caseUser)
    const now = serverTime()
    const row = db.insert(cases, {
      caseName: body.caseName,
      caseTime: body.caseTime || now,
      caseUser: subject?.id ?? '',
      nickName: body.nickName || subject?.nickName || '本人',
      modelId: body.flagModel?.id ?? -1,
      casePhoto: body.casePhoto ?? '',
      casePhotoName: body.casePhotoName ?? '',
      createBy: user.id,
      createTime: now,
      updateTime: now,
    })
    for (const { type } of body.flagModel?.tagList ?? []) {
      // A kind for which the user has no template is skipped, and the case is created without it.
      const template = templatesOf(db, user.id).find((each) => each.type === type)
      if (!template) continue
      // An indicator that the user already has for this template is reused: a second glucose case
      // binds the same one instead of starting another.
      const flag =
        flagsOf(db, user).find((each) => each.qualitativeId === template.id) ?? addFlag(db, user, template, {})
      db.insert(caseFlags, { caseId: row.id, flagId: flag.id })
    }
    return toCase(db, user, row)
  },
  'POST /case/updateCase': ({ body, db, user }) => {
    const row = caseFor(db, user, body.id)
    // Undefined means unchanged, but an empty value is written: `{ caseName: '控糖', casePhoto: ''
    // }` renames the case, clears its photo and leaves its time alone.
    const changes = Object.fromEntries(editable.filter((key) => body[key] !== undefined).map((key) => [key, body[key]]))
    // The template comes last, so its id wins over a `modelId` in the same request. Without one,
    // Object.assign skips the undefined.
    Object.assign(row, changes, body.flagModel && { modelId: body.flagModel.id })
    touch(row)
    return null
  },
  'POST /case/deleteCase': ({ body, db, user }) => {
    // Members may edit a case, but only its owner may delete it.
    const row = caseFor(db, user, body.id, 'own')
    for (const part of [caseMembers, caseRecords, caseActivities, caseMedicines, caseFlags, consultations]) {
      // The tables hold different rows, but ofCase reads nothing except `caseId`, which they all
      // have; the cast lets one loop serve them.
      db.remove(part as typeof caseMembers, ofCase(row))
    }
    // Reminders outlive the case, so they are only unlinked.
    for (const remind of db.rows(reminds)) if (Number(remind.caseId) === row.id) remind.caseId = ''
    db.remove(cases, (each) => each === row)
    return null
  },

  'POST /case/addCaseMe': ({ query, db, user }) => {
    const row = caseFor(db, user, query.caseId)
    const medicine = db.find(medicines, query.medicineId)
    // A member may add a medicine of the case's owner; for any other, findMedicine decides by the
    // user's own rights.
    const isOwners = medicine?.createBy === row.createBy
    const { id: medicineId } = known(isOwners ? medicine : findMedicine(db, user, query.medicineId))
    // Adding again leaves a single row and only moves the time of the case.
    const isAdded = db.rows(caseMedicines).some((each) => each.caseId === row.id && each.medicineId === medicineId)
    if (!isAdded) db.insert(caseMedicines, { caseId: row.id, medicineId })
    touch(row)
    return null
  },
  /** The reminders of that medicine leave the case with it. */
  'POST /case/deleteCaseMe': ({ query, db, user }) => {
    const row = caseFor(db, user, query.caseId)
    // Serves both for the added medicines and for reminders. Everything is compared as numbers,
    // since the query brings text.
    const isIts = ({ caseId, medicineId }: { caseId?: unknown; medicineId?: unknown }) =>
      Number(caseId) === row.id && Number(medicineId) === Number(query.medicineId)
    db.remove(caseMedicines, isIts)
    // Both sources have to go: prescriptionOf joins them, and a reminder still linked would bring
    // the medicine straight back.
    for (const remind of db.rows(reminds)) if (isIts(remind)) remind.caseId = ''
    touch(row)
    return null
  },
  'POST /case/addFlag': ({ body, db, user }) => {
    for (const { caseId, flagId } of body) {
      const row = caseFor(db, user, caseId)
      // The user needs access to the indicator as well as to the case.
      const flag = flagFor(db, user, flagId)
      const isBound = db.rows(caseFlags).some((each) => each.caseId === row.id && each.flagId === flag.id)
      if (!isBound) db.insert(caseFlags, { caseId: row.id, flagId: flag.id })
      touch(row)
    }
    return null
  },
  'POST /case/deleteFlag': ({ body, db, user }) => {
    for (const { caseId, flagId } of body) {
      const row = caseFor(db, user, caseId)
      // Only the tie is cut; the indicator and its ties to other cases stay.
      db.remove(caseFlags, (each) => each.caseId === row.id && each.flagId === Number(flagId))
      touch(row)
    }
    return null
  },

  /** Members bring others in; who follows an invitation brings himself. */
  'POST /case/caseBindUser': ({ body, db, user }) => {
    const isOneself = Number(body.userId) === user.id
    // Who joins is not yet among those for whom caseFor finds the case, so his own request looks
    // it up directly. Bringing in somebody else requires being part of it.
    join(db, isOneself ? known(db.find(cases, body.caseId)) : caseFor(db, user, body.caseId), Number(body.userId))
    return null
  },
  'POST /case/deleteCaseUser': ({ body, db, user }) => {
    const isOneself = Number(body.userId) === user.id
    // Leaving takes only a share in the case; putting out somebody else takes ownership.
    const row = caseFor(db, user, body.caseId, isOneself ? 'share' : 'own')
    // The owner has no row here, so a request with his id removes nothing.
    db.remove(caseMembers, (each) => each.caseId === row.id && each.userId === Number(body.userId))
    return null
  },
  'POST /case/inviteCaseUser': ({ query, db, user }) => {
    const row = caseFor(db, user, query.caseId)
    // Finds registered accounts only, by phone or else by account number; a visitor cannot be
    // invited this way.
    const guest = accountOf(db, query)
    if (!guest) throw new Refusal(401, '该用户未注册')
    // This only sends the invitation. Membership begins in processInvitation, once the guest
    // accepts.
    invite(db, user, guest, row.id, `${user.userName}邀请你加入共享诊籍“${row.caseName}”`)
    return null
  },
  'POST /case/copyInvite': ({ query, db, user }) => inviteLink('case', caseFor(db, user, query.caseId).id),
  'POST /case/processInvitation': ({ query, body, db, user }) => {
    // `updateBy` carries the id of the case here. Without a positive result from answerInvitation
    // nobody joins.
    if (answerInvitation(db, user, body, query.type)) join(db, known(db.find(cases, body.updateBy)), user.id)
    return null
  },
  'POST /case/caseRecord': ({ body, db, user }) => {
    // `operatorName` holds an account id here, which is why it is compared as a number below.
    const { operatorName, operatorType } = body
    // Who has just left still tells so himself.
    const isLeaving = Number(operatorName) === user.id
    const { id: caseId } = isLeaving ? known(db.find(cases, body.caseId)) : caseFor(db, user, body.caseId)
    db.insert(caseActivities, { caseId, operatorName, operatorType, createTime: serverTime() })
    return null
  },
})
