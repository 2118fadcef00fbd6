/*
 * Plants two cases: a current one about the mother's blood pressure, and an old one of the child.
 * Indicators with their readings come first, because the case is linked to the pressure flag by
 * id. The case comes next, since its members, notes, visits and activity log all carry its id.
 * Dates count from today, so the story looks equally recent whenever it is seeded. Reminders
 * planted earlier are linked to the case; without them it is still complete, only with no mention
 * of a medicine.
 */
import type { ActivityText } from '../../../src/contract/sharing.ts'
import { caseActivityTypes } from '../../../src/domain/activityLines.ts'
import { caseMention, medicineMention } from '../../../src/domain/mentions.ts'
import type { Account } from '../accounts.ts'
import { caseActivities, caseFlags, caseMembers, caseRecords, cases, consultations } from '../caseStore.ts'
import { presetIndicators } from '../catalogue/indicators.ts'
import { addDays, serverDay, serverTime } from '../dates.ts'
import type { Db } from '../db.ts'
import { addFlag, addValues } from '../flagStore.ts'
import { fileNote, notes } from '../noteFiling.ts'
import { reminds } from '../remindStore.ts'
import { addDocuments } from './documents.ts'
import type { Family } from './family.ts'

/** Readings of the last two weeks, the newest last. */
const systolic = [152, 149, 151, 146, 148, 143, 139, 141, 137, 138, 134, 136, 131, 133]
/**
 * The lower value is taken as 60 % of the upper: 152 gives 91.2, rounded to 91. Each reading lists
 * its values in the order of the template's fields.
 */
const pressures = systolic.map((high) => [high, Math.round(high * 0.6)])
/**
 * One field only, but still wrapped in a list, as `track` expects one value per field.
 */
const weights = [63.4, 63.1, 63.2, 62.8, 62.5].map((weight) => [weight])

/** The mother's high blood pressure: records, a re-visit to come, her medicines and her readings. */
export function seedCases(db: Db, account: Account, family: Family): void {
  const today = serverDay()
  // Early in the morning nobody has measured yet.
  const measuredLast = serverTime() < `${today} 07:30:00` ? addDays(today, -1) : today
  // Adds an indicator and its readings, spaced evenly backwards so that the last falls on
  // `measuredLast`. Returns the flag's id, for linking it to a case.
  const track = (presetId: number, name: string, readings: number[][], everyDays: number) => {
    const template = presetIndicators.find(({ id }) => id === presetId)!
    const flag = addFlag(db, account, template, { name })
    for (const [index, reading] of readings.entries()) {
      // Five weights, seven days apart: index 0 gives (0 + 1 - 5) * 7 = -28 days, index 4 gives 0.
      const valCreateTime = `${addDays(measuredLast, (index + 1 - readings.length) * everyDays)} 07:30:00`
      addValues(
        db,
        flag,
        template.fieldList.map((field, place) => ({ ...field, fieldVal: reading[place], valCreateTime })),
        valCreateTime,
      )
    }
    // Half an hour before the first reading, so that no reading is older than its indicator.
    flag.createTime = `${addDays(measuredLast, (1 - readings.length) * everyDays)} 07:00:00`
    return flag.id
  }
  track(3, '我的体重', weights, 7)
  const flagId = track(1, '妈妈的血压', pressures, 1)

  const begin = `${addDays(today, -14)} 10:00:00`
  const { id: caseId, caseName } = db.insert(cases, {
    caseName: '高血压随访',
    caseTime: begin,
    caseUser: family.mother,
    nickName: '妈妈',
    modelId: 5,
    ...addDocuments(db),
    createBy: account.id,
    createTime: begin,
    updateTime: begin,
  })
  db.insert(caseFlags, { caseId, flagId })
  // Changes the stored rows themselves, so the mother's reminders belong to the case from here on.
  for (const remind of db.rows(reminds)) if (remind.takeUser === family.mother) remind.caseId = caseId

  const { motherAccount } = family
  db.insert(caseMembers, { caseId, userId: motherAccount.id })
  // May find nothing when the reminders were not seeded; the mention is then an empty text.
  const remind = db
    .rows(reminds)
    .find(({ takeUser, medicineName }) => takeUser === family.mother && medicineName === '氨氯地平片')
  const onMedicine = remind ? medicineMention(remind.id, remind.medicineName) : ''
  const entries: [days: number, text: string, author?: Account][] = [
    [-13, `门诊调整了用药，早晚各量一次血压并记录。${onMedicine}`],
    [-6, `头晕比上周少，血压慢慢降下来了。${onMedicine}`, motherAccount],
    [-1, '睡得不错，早上血压在正常范围。'],
  ]
  // An entry without an author was written by the account holder.
  for (const [days, text, author = account] of entries) {
    const time = `${addDays(today, days)} 20:15:00`
    const note = `<p>${text}${caseMention(caseId, caseName)}</p>`
    fileNote(db, author, db.insert(notes, { note, photo: '', recordTime: time, createTime: time, createBy: author.id }))
  }

  // One visit lies behind and one ahead, so the case shows both a past and a coming consultation.
  const visits: [days: number, content: string][] = [
    [-14, '门诊，调整降压药'],
    [9, '复查血压和血脂'],
  ]
  for (const [days, content] of visits) {
    const consultationTime = `${addDays(today, days)} 09:00:00`
    db.insert(consultations, {
      caseId,
      content,
      hospitalName: '市第一医院',
      consultationTime,
      remindWay: '',
      remindTime: consultationTime,
      calendarId: '',
      localhostId: '',
      remark: '',
      createBy: account.id,
    })
  }

  const { created, memberJoined, photoAdded, recordSaved } = caseActivityTypes
  const log: [days: number, by: Account, text: ActivityText][] = [
    [-14, account, { type: created, caseUser: '妈妈' }],
    [-14, account, { type: memberJoined, pushBy: motherAccount.userName, userNumerId: motherAccount.numberId }],
    [-13, account, { type: photoAdded }],
    [-6, motherAccount, { type: recordSaved }],
  ]
  // `operatorName` holds the account's id, not its name; the event itself is kept as JSON text in
  // `operatorType`.
  for (const [days, { id: operatorName }, text] of log) {
    const createTime = `${addDays(today, days)} 20:20:00`
    db.insert(caseActivities, { caseId, operatorName, operatorType: JSON.stringify(text), createTime })
  }
  addOldCase(db, account, family)
}

/** A case from before cases had members. */
function addOldCase(db: Db, account: Account, { child }: Family): void {
  // Far enough back to lie before everything in the other case.
  const time = `${addDays(serverDay(), -500)} 18:30:00`
  const { id: caseId } = db.insert(cases, {
    caseName: '小宝的湿疹',
    caseTime: time,
    caseUser: child,
    nickName: '小宝',
    modelId: -1,
    casePhoto: '',
    casePhotoName: '',
    createBy: account.id,
    createTime: time,
    updateTime: time,
    isWithoutMembers: true,
  })
  const caseContent = '<p>换季时手肘发红，用了润肤霜，一周后好转。</p>'
  db.insert(caseRecords, {
    caseId,
    caseContent,
    recordPhoto: '',
    recordTime: time,
    createBy: '',
    noteId: '',
    createTime: time,
  })
}
