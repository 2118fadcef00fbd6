/*
 * Keeps the records of how a reminder goes on: status '0' ends it, '1' is a process record, and
 * other values restart it. Adding an end or a restart also switches isCutOff on the reminder, and
 * an end is filed with the reminder's case. Later edits and deletions go through recordFor, which
 * lets only process records pass.
 */
import { isYes } from '../../src/contract/core.ts'
import type { Id } from '../../src/contract/core.ts'
import type { RemindFeedback, RemindFeedbackEndpoints } from '../../src/contract/remindFeedback.ts'
import type { Account } from './accounts.ts'
import { caseRecords, cases, touch } from './caseStore.ts'
import { serverTime } from './dates.ts'
import type { Db } from './db.ts'
import { handlers, known, Refusal } from './define.ts'
import { deleteRemindRecord } from './noteFiling.ts'
import { settleAutoDoses } from './remindDose.ts'
import { shareUsersOf } from './remindShare.ts'
import { feedbacks, remindFor, toRemind } from './remindStore.ts'
import type { RemindRow } from './remindStore.ts'

/** The end of a reminder stands among the records of its case. */
function fileStop(db: Db, user: Account, { id, caseId }: RemindRow, recordTime = serverTime()): void {
  // A reminder without a case that can be found ends without a case record.
  const its = db.find(cases, caseId)
  if (!its) return
  const caseContent = `已停服,${id}`
  db.insert(caseRecords, {
    caseId: its.id,
    caseContent,
    recordPhoto: '',
    recordTime,
    createBy: user.id,
    noteId: '',
    createTime: serverTime(),
  })
  touch(its)
}

/** A process record; ends and restarts stay as they are. */
function recordFor(db: Db, user: Account, id: Id): RemindFeedback {
  const record = known(db.find(feedbacks, id))
  remindFor(db, user, record.remindId)
  if (record.recordStatus !== '1') throw new Refusal(401, '该记录不能在这里修改')
  return record
}

export default handlers<RemindFeedbackEndpoints>({
  'POST /remindFeedback/addRemindFeedback': ({ body, db, user }) => {
    const remind = remindFor(db, user, body.remindId)
    // Settled before isCutOff and the records change, so that doses due until now are judged by
    // the state before.
    settleAutoDoses(db, [remind])
    const { remindTimeEnd: _remindTimeEnd, ...values } = body
    // Callers may send a number; as text, 0 matches the '0' in the comparisons below.
    const recordStatus = String(body.recordStatus) as typeof body.recordStatus
    // Some callers end a reminder again at every look.
    const latest = db
      .rows(feedbacks)
      .filter((row) => row.remindId === remind.id && row.recordStatus === '0')
      .pop()
    // All three conditions count: after a restart isCutOff is 0, so the next end is filed anew
    // although an older end record exists.
    if (recordStatus === '0' && isYes(remind.isCutOff) && latest) return latest
    if (recordStatus !== '1') {
      remind.isCutOff = recordStatus === '0' ? 1 : 0
      remind.updateTime = serverTime()
    }
    if (recordStatus === '0') fileStop(db, user, remind, body.takePeriodEnd)
    // The values after the spread win over fields of the same name in the body.
    return db.insert(feedbacks, { ...values, recordStatus, remindId: remind.id, createTime: serverTime() })
  },
  'POST /remindFeedback/updateRemindFeedback': ({ body, db, user }) => {
    const { effectDesc, recordPhoto, takeDetailTime } = body
    const record = recordFor(db, user, body.id)
    // A record that belongs to a note cannot be edited here, though the delete handler accepts it.
    if (record.noteId) throw new Refusal(401, '该记录不能在这里修改')
    Object.assign(record, { effectDesc, recordPhoto, takeDetailTime })
    return null
  },
  'POST /remindFeedback/deleteRemindFeedback': ({ body, db, user }) => {
    deleteRemindRecord(db, recordFor(db, user, body.id))
    return null
  },
  'POST /remindFeedback/getRemindDetails': ({ body, db, user }) => {
    const row = remindFor(db, user, body.remindId, 'see')
    settleAutoDoses(db, [row])
    const remind = toRemind(db, user, row)
    return {
      remind,
      remindShare: shareUsersOf(db, row),
      clockList: remind.clockList ?? [],
      remindTakeTimeList: remind.remindTakeTimeList ?? [],
      remindFeedbackList: remind.remindFeedbackList ?? [],
    }
  },
})
