import { isYes } from '../../src/contract/core.ts'
import type { EditableRemind, RemindBody, RemindUpdateBody } from '../../src/contract/remind.ts'
import type { Account } from './accounts.ts'
import { caseMedicines } from './caseStore.ts'
import { serverTime } from './dates.ts'
import type { Db } from './db.ts'
import { Refusal } from './define.ts'
import { addMedicine, changeStock, findMedicine, medicinesOf, updateMedicine } from './medicineStore.ts'
import type { MedicineRow } from './medicineStore.ts'
import { settleAutoDoses } from './remindDose.ts'
import { reminds } from './remindStore.ts'
import type { RemindRow } from './remindStore.ts'
import { membersOf } from './takeUserStore.ts'

/** What a caller decides. A body may hold much more: the fields of a whole medicine, or of the reminder as it was read. */
const columns = [
  'medicineName',
  'medicineResource',
  'medicineChestId',
  'expirationDate',
  'category',
  'image',
  'thumbnail',
  'picture',
  'medicineInfo',
  'record',
  'remark',
  'takeTime',
  'takeTimeName',
  'dose',
  'unit',
  'remindTime',
  'remindTimeTime',
  'remindTimeEnd',
  'remindTimeEndTime',
  'executeFrequency',
  'repeatFrequency',
  'repeatWeekFrequency',
  'frequency',
  'remindWay',
  'calendarId',
  'localhostId',
  'isAuto',
  'isRecord',
  'isAsNeed',
  'isSmart',
  'isAlter',
  'caseId',
  'stageNo',
] as const satisfies (keyof RemindRow & keyof RemindBody)[]
/** The stock is the medicine's. Any other field that is missing here would be lost: the build names it. */
type Lost = Exclude<keyof EditableRemind, (typeof columns)[number] | 'medicineCount' | 'medicineThreshold'>
;({}) satisfies Record<Lost, never>

const longest = { dose: 100, medicine_name: 50, remark: 2000 }

export function columnsOf(body: Partial<RemindBody>): Partial<RemindRow> {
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

/** A reminder that changes its case takes its medicine along, unless another one there needs it. */
function leaveCase(db: Db, { medicineId }: RemindRow, caseId: unknown): void {
  const isIts = (row: { caseId?: unknown; medicineId?: unknown }) =>
    Number(row.caseId) === Number(caseId) && Number(row.medicineId) === Number(medicineId)
  if (!db.rows(reminds).some(isIts)) db.remove(caseMedicines, isIts)
}

/** Fields that are not sent stay, but without an end or take days there are none any more. */
export function updateRemind(db: Db, user: Account, remind: RemindRow, body: RemindUpdateBody): void {
  settleAutoDoses(db, [remind])
  if (!isYes(remind.isAuto)) remind.autoUntil = serverTime()
  const { caseId } = remind
  Object.assign(remind, { remindTimeEnd: '', executeFrequency: '' }, columnsOf(body), { updateTime: serverTime() })
  if (caseId && Number(caseId) !== Number(remind.caseId)) leaveCase(db, remind, caseId)
  const medicine = findMedicine(db, user, remind.medicineId)
  const { medicineCount, medicineThreshold } = body
  // A stock of 0 is what callers send when they know none.
  if (medicine && Number(medicineCount)) updateMedicine(db, user, medicine, { medicineCount, medicineThreshold })
}
