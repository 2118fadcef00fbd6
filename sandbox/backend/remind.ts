import { isYes } from '../../src/contract/core.ts'
import type { RemindBody, RemindEndpoints, RemindUpdateBody } from '../../src/contract/remind.ts'
import type { Account } from './accounts.ts'
import { serverTime } from './dates.ts'
import type { Db } from './db.ts'
import { handlers, Refusal } from './define.ts'
import { addMedicine, changeStock, findMedicine, medicinesOf, updateMedicine } from './medicineStore.ts'
import type { MedicineRow } from './medicineStore.ts'
import { publicObject } from './objectStore.ts'
import { recognise } from './recognise.ts'
import { settleAutoDoses } from './remindDose.ts'
import { deleteRemind, pauses, remindFor, reminds, remindsOf, takeTimes, toRemind, toReminds } from './remindStore.ts'
import type { RemindRow } from './remindStore.ts'
import { membersOf } from './takeUserStore.ts'

/** What a caller decides. A body may hold much more: the fields of a whole medicine, or of the reminder as it was read. */
const columns = [
  'medicineName', 'medicineResource', 'medicineChestId', 'expirationDate', 'category', 'image', 'thumbnail', 'picture',
  'medicineInfo', 'record', 'remark', 'takeTime', 'takeTimeName', 'dose', 'unit', 'remindTime', 'remindTimeTime',
  'remindTimeEnd', 'remindTimeEndTime', 'executeFrequency', 'repeatFrequency', 'repeatWeekFrequency', 'frequency',
  'remindWay', 'calendarId', 'localhostId', 'isAuto', 'isRecord', 'isAsNeed', 'isSmart', 'isAlter', 'caseId', 'stageNo',
] as const satisfies (keyof RemindRow & keyof RemindBody)[]

const longest = { dose: 100, medicine_name: 50, remark: 2000 }

function columnsOf(body: Partial<RemindBody>): Partial<RemindRow> {
  const texts = { dose: body.dose, medicine_name: body.medicineName, remark: body.remark }
  for (const [column, text] of Object.entries(texts)) {
    const isTooLong = String(text ?? '').length > longest[column as keyof typeof longest]
    if (isTooLong) throw new Refusal(401, `Data too long for column '${column}' at row 1`)
  }
  const sent = Object.fromEntries(columns.filter((name) => body[name] !== undefined).map((name) => [name, body[name]]))
  if ('remindWay' in sent) sent.remindWay = String(sent.remindWay ?? '')
  return sent
}

/** The chest's medicine of that name, or a new one: every reminder has a medicine. */
function medicineOf(db: Db, user: Account, body: RemindBody): MedicineRow {
  const known = medicinesOf(db, user).find(({ medicineName }) => medicineName === body.medicineName.trim())
  if (!known) {
    const { medicineName, medicineCount, medicineThreshold, unit, expirationDate, category, medicineChestId } = body
    const { image, picture, thumbnail, remark = '' } = body
    const form = { medicineName, medicineCount, medicineThreshold, unit, expirationDate, category, medicineChestId }
    return addMedicine(db, user, { ...form, image, picture, thumbnail, remark: remark.slice(0, 200) })
  }
  if (Number(body.medicineCount)) changeStock(db, known, Number(body.medicineCount) - known.medicineCount, '调整余量')
  return known
}

export function addRemind(db: Db, user: Account, body: RemindBody, medicine?: MedicineRow): RemindRow {
  if (!body.medicineName?.trim()) throw new Refusal(1003, '参数错误')
  const members = membersOf(db, user)
  const taker = members.find(({ id }) => id === Number(body.takeUser)) ?? members[0]!
  const now = serverTime()
  const sent = columnsOf(body)
  const remind = db.insert(reminds, {
    medicineName: '',
    takeTime: '',
    dose: 0,
    unit: '单位',
    remindWay: '',
    calendarId: '',
    localhostId: '',
    remindTimeEnd: '',
    isPause: '0',
    isCutOff: 0,
    isCreateStatus: taker.userId && taker.userId !== user.id ? '0' : '1',
    ...sent,
    remindTime: sent.remindTime?.slice(0, 10) || now.slice(0, 10),
    medicineId: (medicine ?? medicineOf(db, user, body)).id,
    takeUser: taker.id,
    createBy: user.id,
    createTime: now,
    updateTime: now,
  })
  settleAutoDoses(db, [remind])
  return remind
}

/** A treatment course, and its stages as ordinary reminders. */
function addCourse(db: Db, user: Account, body: RemindBody): RemindRow {
  const bodies = body.childRemindList ?? []
  // All stages or none.
  bodies.forEach(columnsOf)
  const stages = bodies.map((stage) => addRemind(db, user, stage))
  const now = serverTime()
  const course = db.insert(reminds, {
    ...columnsOf(body),
    medicineName: body.medicineName,
    remindType: 'COURSE_PARENT',
    takeTime: '',
    dose: '',
    unit: '',
    remindTime: body.remindTime ?? '',
    takeUser: Number(body.takeUser),
    createBy: user.id,
    createTime: now,
    updateTime: now,
  })
  for (const [index, stage] of stages.entries()) Object.assign(stage, { parentId: course.id, stageNo: index + 1 })
  return course
}

/** Fields that are not sent stay, but without an end or take days there are none any more. */
function updateRemind(db: Db, remind: RemindRow, user: Account, body: RemindUpdateBody): void {
  settleAutoDoses(db, [remind])
  if (!isYes(remind.isAuto)) remind.autoUntil = serverTime()
  Object.assign(remind, { remindTimeEnd: '', executeFrequency: '' }, columnsOf(body), { updateTime: serverTime() })
  const medicine = findMedicine(db, user, remind.medicineId)
  const { medicineCount, medicineThreshold } = body
  // A stock of 0 is what callers send when they know none.
  if (medicine && Number(medicineCount)) updateMedicine(db, user, medicine, { medicineCount, medicineThreshold })
}

export default handlers<RemindEndpoints>({
  'GET /remind/getRemindClockList': ({ query, db, user }) => {
    const rows = remindsOf(db, user)
    settleAutoDoses(db, rows)
    return toReminds(db, user, rows, query.clockBeginDate, query.clockEndDate)
  },
  'GET /remind/getRemindList1': ({ query, db, user }) => {
    const rows = remindsOf(db, user)
    settleAutoDoses(db, rows)
    const list = toReminds(db, user, rows, query.clockDate, query.clockDate)
    return query.isOneself ? list.filter(({ isOneself }) => isOneself === '1') : list
  },
  'GET /remind/findRemind': ({ query, db, user }) => toRemind(db, user, remindFor(db, user, query.remindId, 'see')),
  'GET /remind/getCourseRemindClockList': ({ db, user }) => {
    const stages = toReminds(db, user, remindsOf(db, user))
    const courses = db.rows(reminds).filter(({ remindType }) => remindType === 'COURSE_PARENT')
    return toReminds(db, user, courses)
      .map((course) => ({ ...course, childRemindList: stages.filter(({ parentId }) => parentId === course.id) }))
      .filter(({ createBy, childRemindList }) => createBy === user.id || childRemindList.length)
  },

  'POST /remind/addRemind': ({ body, db, user }) => {
    const add = body.remindType === 'COURSE_PARENT' ? addCourse : addRemind
    return toRemind(db, user, add(db, user, body))
  },
  'POST /remind/addRemindMedicine': ({ body, db, user }) =>
    toRemind(db, user, addRemind(db, user, body, findMedicine(db, user, body.medicineId))),
  'POST /remind/updateRemind': ({ body, db, user }) => {
    updateRemind(db, remindFor(db, user, body.id), user, body)
    return null
  },
  'POST /remind/deleteRemind': ({ body, db, user }) => {
    deleteRemind(db, remindFor(db, user, body.id))
    return null
  },
  'POST /remind/updateRemindWay': ({ body, db, user }) => {
    for (const { id, ...ways } of body) Object.assign(remindFor(db, user, id), columnsOf(ways))
    return null
  },
  'POST /remind/pauseToggle': ({ body, db, user }) => {
    const remind = remindFor(db, user, body.id)
    settleAutoDoses(db, [remind])
    const open = db.rows(pauses).find(({ remindId, endTime }) => remindId === remind.id && !endTime)
    if (open) open.endTime = serverTime()
    else db.insert(pauses, { remindId: remind.id, createTime: serverTime(), endTime: '' })
    remind.isPause = open ? '0' : '1'
    remind.updateTime = serverTime()
    return null
  },
  'POST /remind/writeBack': ({ body, db, user }) => {
    for (const { id } of body) remindFor(db, user, id, 'see').isCreateStatus = '1'
    return null
  },
  'POST /remind/medicineThumbnailChange': ({ body, db, user }) => {
    for (const { id, thumbnail } of body) remindFor(db, user, id, 'see').thumbnail = thumbnail
    return null
  },

  // After an edit the new times are in the history already, with their dose.
  'POST /remind/recordChangeClockTime': ({ body, db, user }) => {
    const { id: remindId, dose } = remindFor(db, user, body.remindId)
    const latest = db.rows(takeTimes).filter((entry) => entry.remindId === remindId).pop()
    const { endClockTime: takeTime, createTime = serverTime() } = body
    if (latest?.takeTime !== takeTime) db.insert(takeTimes, { remindId, takeTime, dose, createTime })
    return null
  },
  'POST /remind/updateRemindTakeTime': ({ body, db, user }) => {
    const { id: remindId, dose } = remindFor(db, user, body.id)
    const { takeTime } = body
    db.insert(takeTimes, { remindId, takeTime, dose: body.dose ?? dose, createTime: serverTime() })
    return null
  },

  'GET /remind/recognize': ({ query, db }) => {
    const picture = publicObject(db, query.url)
    if (!picture) throw new Refusal(401, '未识别出可用信息')
    return recognise(picture)
  },
})
