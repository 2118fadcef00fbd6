import type { RemindBody, RemindEndpoints } from '../../src/contract/remind.ts'
import type { Account } from './accounts.ts'
import { serverTime } from './dates.ts'
import type { Db } from './db.ts'
import { handlers, Refusal } from './define.ts'
import { deleteReminds, pauses, remindFor, reminds, remindsOf, takeTimes, toRemind } from './remindStore.ts'
import type { RemindRow } from './remindStore.ts'
import { membersOf } from './takeUser.ts'

/** Columns that other operations write, or that another record lends to a reminder on its way to the screen. */
const foreign = [
  'id', 'createBy', 'createTime', 'nickName', 'isOneself', 'userId', 'isShare', 'isEdit', 'cases', 'clockList',
  'remindTakeTimeList', 'remindPauseRecordList', 'remindFeedbackList', 'childRemindList', 'oldCaseId', 'oldMedicineName',
] as const

function columns(body: object): Partial<RemindRow> {
  const own = Object.fromEntries(Object.entries(body).filter(([name]) => !foreign.some((other) => other === name)))
  return 'remindWay' in own ? { ...own, remindWay: String(own.remindWay ?? '') } : own
}

export function addRemind(db: Db, user: Account, body: RemindBody): RemindRow {
  if (!body.medicineName) throw new Refusal(1003, '参数错误')
  const members = membersOf(db, user)
  const taker = members.find(({ id }) => id === Number(body.takeUser)) ?? members[0]!
  const now = serverTime()
  return db.insert(reminds, {
    medicineName: '',
    takeTime: '',
    dose: '',
    unit: '单位',
    remindTime: now.slice(0, 10),
    isPause: '0',
    isCutOff: 0,
    isCreateStatus: taker.userId && taker.userId !== user.id ? '0' : '1',
    ...columns(body),
    takeUser: taker.id,
    createBy: user.id,
    createTime: now,
    updateTime: now,
  })
}

export default handlers<RemindEndpoints>({
  'GET /remind/getRemindClockList': ({ query, db, user }) =>
    remindsOf(db, user).map((row) => toRemind(db, user, row, query.clockBeginDate, query.clockEndDate)),
  'GET /remind/getRemindList1': ({ query, db, user }) =>
    remindsOf(db, user)
      .map((row) => toRemind(db, user, row, query.clockDate, query.clockDate))
      .filter(({ isOneself }) => !query.isOneself || isOneself === '1'),
  'GET /remind/findRemind': ({ query, db, user }) => toRemind(db, user, remindFor(db, user, query.remindId, 'see')),

  'POST /remind/addRemind': ({ body, db, user }) => toRemind(db, user, addRemind(db, user, body)),
  'POST /remind/addRemindMedicine': ({ body, db, user }) => toRemind(db, user, addRemind(db, user, body)),
  'POST /remind/updateRemind': ({ body, db, user }) => {
    const { takeUser: _, ...changes } = columns(body)
    const cleared = { remindTimeEnd: '', executeFrequency: '' }
    Object.assign(remindFor(db, user, body.id), cleared, changes, { updateTime: serverTime() })
    return null
  },
  'POST /remind/deleteRemind': ({ body, db, user }) => {
    deleteReminds(db, [remindFor(db, user, body.id).id])
    return null
  },
  'POST /remind/updateRemindWay': ({ body, db, user }) => {
    for (const { id, ...ways } of body) Object.assign(remindFor(db, user, id), ways)
    return null
  },
  'POST /remind/pauseToggle': ({ body, db, user }) => {
    const remind = remindFor(db, user, body.id)
    const open = db.rows(pauses).find(({ remindId, endTime }) => remindId === remind.id && !endTime)
    if (open) open.endTime = serverTime()
    else db.insert(pauses, { remindId: remind.id, createTime: serverTime(), endTime: '' })
    remind.isPause = open ? '0' : '1'
    return null
  },
  'POST /remind/writeBack': ({ body, db, user }) => {
    for (const { id, isCreateStatus } of body) remindFor(db, user, id, 'see').isCreateStatus = isCreateStatus
    return null
  },
  'POST /remind/medicineThumbnailChange': ({ body, db, user }) => {
    for (const { id, thumbnail } of body) remindFor(db, user, id, 'see').thumbnail = thumbnail
    return null
  },

  'POST /remind/recordChangeClockTime': ({ body, db, user }) => {
    const { id } = remindFor(db, user, body.remindId)
    db.insert(takeTimes, { remindId: id, takeTime: body.endClockTime, createTime: body.createTime ?? serverTime() })
    return null
  },
  'POST /remind/updateRemindTakeTime': ({ body, db, user }) => {
    const { id } = remindFor(db, user, body.id)
    db.insert(takeTimes, { remindId: id, takeTime: body.takeTime, dose: body.dose ?? '', createTime: serverTime() })
    return null
  },

  'GET /remind/getCourseRemindClockList': () => [],
  'GET /remind/recognize': () => null,
})
