import type { Id } from '../../src/contract/core.ts'
import type { ChestActivity, Medicine, MedicineForm, StockLedgerEntry } from '../../src/contract/medicine.ts'
import type { Account } from './accounts.ts'
import { serverTime } from './dates.ts'
import type { Db, Row } from './db.ts'
import { table } from './db.ts'
import { known, Refusal } from './define.ts'

type Joined = 'categoryName' | 'medicineChestName' | 'remindCount' | 'isPause' | 'medicineCountList'

/** What a medicine's own row holds; the names of its chest and category are joined for the screens. */
export interface MedicineRow extends Row, Omit<Medicine, Joined | 'medicineCount'> {
  medicineCount: number
  category: number
  medicineChestId: number
  /** the owner: of the chest, where the medicine lies in one */
  createBy: number
  /** in the recycle bin since `updateTime` */
  isDeleted?: boolean
}

export interface ChestRow extends Row {
  medicineChestName: string
  type: 1 | 2
  createBy: number
}

export const medicines = table<MedicineRow>('medicines')
export const ledger = table<Row & StockLedgerEntry & { medicineId: number }>('stockLedger')
export const chests = table<ChestRow>('medicineChests')
/** those who joined a shared chest; its owner is not among them */
export const chestMembers = table<Row & { medicineChestId: number; userId: number }>('medicineChestMembers')
export const chestActivities = table<Row & ChestActivity>('medicineChestActivities')

export function chestsOf(db: Db, user: Account): ChestRow[] {
  const joined = db.rows(chestMembers).filter(({ userId }) => userId === user.id)
  return db
    .rows(chests)
    .filter(({ id, createBy }) => createBy === user.id || joined.some(({ medicineChestId }) => medicineChestId === id))
}

/** The chest, if the account owns it or shares it. */
export function chestFor(db: Db, user: Account, id: Id, right: 'share' | 'own' = 'share'): ChestRow {
  const chest = known(chestsOf(db, user).find((row) => row.id === Number(id)))
  if (right === 'own' && chest.createBy !== user.id) throw new Refusal(1002, '没有操作权限')
  return chest
}

/** The account's own medicines; those in chests that others share with it don't count. */
export function medicinesOf(db: Db, user: Account): MedicineRow[] {
  return db.rows(medicines).filter(({ createBy, isDeleted }) => createBy === user.id && !isDeleted)
}

export function medicinesIn(db: Db, chest: ChestRow): MedicineRow[] {
  return db.rows(medicines).filter(({ medicineChestId, isDeleted }) => medicineChestId === chest.id && !isDeleted)
}

/** The medicine, if it is the account's own or lies in a chest that it shares. */
export function findMedicine(db: Db, user: Account, id: Id | null | undefined): MedicineRow | undefined {
  const medicine = db.find(medicines, id)
  if (!medicine || medicine.isDeleted) return undefined
  const isShared = () => chestsOf(db, user).some((chest) => chest.id === medicine.medicineChestId)
  return medicine.createBy === user.id || isShared() ? medicine : undefined
}

/** The one way in which a stock changes: with two decimals, and with an entry in the ledger. It may fall below zero. */
export function changeStock(
  db: Db,
  medicine: MedicineRow,
  change: number,
  remark: string,
  createTime = serverTime(),
): number {
  const count = toAmount(change)
  if (count) {
    medicine.medicineCount = toAmount(medicine.medicineCount + count)
    const { id: medicineId, medicineCount } = medicine
    db.insert(ledger, { medicineId, createTime, count, remark, medicineCount })
  }
  return medicine.medicineCount
}

/** Forms send amounts as texts, and nothing for none. */
function toAmount(value: unknown): number {
  return Math.round(Number(value) * 100) / 100 || 0
}

const textColumns = ['unit', 'expirationDate', 'image', 'picture', 'thumbnail'] as const
const plainColumns = ['source', 'caseId', 'dose', 'takeCount'] as const
const longest = { medicine_name: 50, remark: 200, medicine_count: 9 }

function columnsOf(db: Db, user: Account, form: MedicineForm): Partial<MedicineRow> {
  const texts = { medicine_name: form.medicineName, remark: form.remark, medicine_count: form.medicineCount }
  for (const [column, text] of Object.entries(texts)) {
    const isTooLong = String(text ?? '').length > longest[column as keyof typeof longest]
    if (isTooLong) throw new Refusal(401, `Data too long for column '${column}' at row 1`)
  }
  const chest = Number(form.medicineChestId) > 0 ? chestFor(db, user, form.medicineChestId!) : undefined
  return {
    ...Object.fromEntries(textColumns.filter((key) => key in form).map((key) => [key, form[key] ?? ''])),
    ...Object.fromEntries(plainColumns.filter((key) => key in form).map((key) => [key, form[key]])),
    ...(form.medicineName !== undefined && { medicineName: form.medicineName.trim() }),
    ...(form.remark !== undefined && { remark: form.remark }),
    ...('medicineThreshold' in form && { medicineThreshold: toAmount(form.medicineThreshold) }),
    ...('category' in form && { category: Number(form.category) || -1 }),
    ...('medicineChestId' in form && { medicineChestId: chest?.id ?? 0 }),
    ...(chest && { createBy: chest.createBy }),
  }
}

export function addMedicine(db: Db, user: Account, form: MedicineForm): MedicineRow {
  if (!form.medicineName?.trim()) throw new Refusal(1003, '参数错误')
  const now = serverTime()
  const medicine = db.insert(medicines, {
    medicineName: '',
    medicineCount: 0,
    unit: '单位',
    medicineThreshold: 0,
    expirationDate: '',
    category: -1,
    medicineChestId: 0,
    image: 'medicine_2.png',
    picture: '',
    thumbnail: '',
    remark: '',
    createBy: user.id,
    ...columnsOf(db, user, form),
    createTime: now,
    updateTime: now,
  })
  changeStock(db, medicine, toAmount(form.medicineCount), '添加药品')
  return medicine
}

/** Fields that are absent stay as they are. */
export function updateMedicine(db: Db, user: Account, medicine: MedicineRow, form: MedicineForm): void {
  Object.assign(medicine, columnsOf(db, user, form), { updateTime: serverTime() })
  if (form.medicineCount === undefined) return
  changeStock(db, medicine, toAmount(form.medicineCount) - medicine.medicineCount, '调整余量')
}
