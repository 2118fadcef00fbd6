/*
 * Answers the requests that list, create, change, pause and delete reminders. A handler that is
 * given a reminder's id gets the row through remindFor, which refuses an account without the
 * needed right, and then changes that row in place or hands it on. The list handlers first let
 * settleAutoDoses insert automatic clock-ins and only then build the answer with toReminds.
 */
import type { RemindEndpoints } from '../../src/contract/remind.ts'
import { addCourse } from './course.ts'
import { serverTime } from './dates.ts'
import { handlers, Refusal } from './define.ts'
import { findMedicine } from './medicineStore.ts'
import { publicObject } from './objectStore.ts'
import { recognise } from './recognise.ts'
import { settleAutoDoses } from './remindDose.ts'
import { addRemind, columnsOf, updateRemind } from './remindForm.ts'
import { deleteRemind, pauses, remindFor, remindsOf, takeTimes, toRemind, toReminds } from './remindStore.ts'

export default handlers<RemindEndpoints>({
  'GET /remind/getRemindClockList': ({ query, db, user }) => {
    const rows = remindsOf(db, user)
    // toReminds reads the clock-ins that this inserts, so the other order would leave newly due
    // doses out of clockList.
    settleAutoDoses(db, rows)
    return toReminds(db, user, rows, query.clockBeginDate, query.clockEndDate)
  },
  'GET /remind/getRemindList1': ({ query, db, user }) => {
    const rows = remindsOf(db, user)
    settleAutoDoses(db, rows)
    // One day as both ends of the span narrows clockList to that day, but drops no reminder from
    // the list.
    const list = toReminds(db, user, rows, query.clockDate, query.clockDate)
    return query.isOneself ? list.filter(({ isOneself }) => isOneself === '1') : list
  },
  'POST /remind/getAllRemindList': ({ db, user }) => {
    const rows = remindsOf(db, user)
    settleAutoDoses(db, rows)
    return toReminds(db, user, rows)
  },
  'GET /remind/findRemind': ({ query, db, user }) => toRemind(db, user, remindFor(db, user, query.remindId, 'see')),

  'POST /remind/addRemind': ({ body, db, user }) => {
    const added = 'childRemindList' in body ? addCourse(db, user, body) : addRemind(db, user, body)
    return toRemind(db, user, added)
  },
  'POST /remind/addRemindMedicine': ({ body, db, user }) =>
    toRemind(db, user, addRemind(db, user, body, findMedicine(db, user, body.medicineId))),
  'POST /remind/updateRemind': ({ body, db, user }) => {
    updateRemind(db, user, remindFor(db, user, body.id), body)
    return null
  },
  'POST /remind/deleteRemind': ({ body, db, user }) => {
    deleteRemind(db, remindFor(db, user, body.id, 'own'))
    return null
  },
  'POST /remind/batchDeleteRemind': ({ body, db, user }) => {
    // Every id is looked up before the first delete, so one refused id leaves all the reminders in
    // place.
    const gone = body.map(({ id }) => remindFor(db, user, id, 'own'))
    for (const remind of gone) deleteRemind(db, remind)
    return null
  },
  'POST /remind/updateRemindWay': ({ body, db, user }) => {
    // Only the listed columns that were sent are written; unlike in updateRemind, a missing end
    // date is not blanked.
    for (const { id, ...ways } of body) Object.assign(remindFor(db, user, id), columnsOf(ways))
    return null
  },
  'POST /remind/pauseToggle': ({ body, db, user }) => {
    const remind = remindFor(db, user, body.id)
    // Settling looks at the pauses, so it runs before the toggle and judges the doses due until
    // now by the old state.
    settleAutoDoses(db, [remind])
    // The pause without an endTime decides the direction, not isPause. A first call inserts one
    // and sets isPause to '1'; the next call finds it, ends it and sets '0'.
    const open = db.rows(pauses).find(({ remindId, endTime }) => remindId === remind.id && !endTime)
    if (open) open.endTime = serverTime()
    else db.insert(pauses, { remindId: remind.id, createTime: serverTime(), endTime: '' })
    remind.isPause = open ? '0' : '1'
    remind.updateTime = serverTime()
    return null
  },
  'POST /remind/writeBack': ({ body, db, user }) => {
    // The right to see is enough here, and toReminds shows the stored status only to the linked
    // account of the taker.
    for (const { id } of body) remindFor(db, user, id, 'see').isCreateStatus = '1'
    return null
  },
  'POST /remind/medicineThumbnailChange': ({ body, db, user }) => {
    for (const { id, thumbnail } of body) remindFor(db, user, id, 'see').thumbnail = thumbnail
    return null
  },

  // After an edit the new times are in the history already, with their dose.
  'POST /remind/recordChangeClockTime': ({ body, db, user }) => {
    const { id: remindId } = remindFor(db, user, body.remindId)
    const latest = db
      .rows(takeTimes)
      .filter((entry) => entry.remindId === remindId)
      .pop()
    const { endClockTime: takeTime, createTime = serverTime() } = body
    // A reminder without history has no latest entry, so its first time is inserted too.
    if (latest?.takeTime !== takeTime) db.insert(takeTimes, { remindId, takeTime, createTime })
    return null
  },
  'POST /remind/updateRemindTakeTime': ({ body, db, user }) => {
    const { id: remindId } = remindFor(db, user, body.id)
    const { takeTime, dose } = body
    db.insert(takeTimes, { remindId, takeTime, dose, createTime: serverTime() })
    return null
  },

  'GET /remind/recognize': ({ query, db }) => {
    const picture = publicObject(db, query.url)
    if (!picture) throw new Refusal(401, '未识别出可用信息')
    return recognise(picture)
  },
})
