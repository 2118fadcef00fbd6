import type { Medicine, MedicineForm, StockLedgerEntry } from '../../src/contract/medicine.ts'
import type { Account } from './accounts.ts'
import { serverTime } from './dates.ts'
import type { Db, Row } from './db.ts'
import { table } from './db.ts'

/** A medicine's own row: chest and reminders both change its stock. Names and counts of other records are joined when it is read. */
export interface MedicineRow
  extends Row,
    Omit<Medicine, 'remindCount' | 'isPause' | 'categoryName' | 'medicineChestName' | 'medicineCountList'> {
  createBy: number
}

interface LedgerRow extends Row, StockLedgerEntry {
  medicineId: number
}

export const medicines = table<MedicineRow>('medicines')
export const stockLedger = table<LedgerRow>('stockLedger')

/** Amounts have two decimals at most. */
const rounded = (amount: number) => Math.round(amount * 100) / 100

export const amountOf = (value: unknown): number => rounded(Number(value) || 0)

export function addMedicine(db: Db, user: Account, form: MedicineForm): MedicineRow {
  const now = serverTime()
  const medicine = db.insert(medicines, {
    medicineName: form.medicineName ?? '',
    medicineCount: 0,
    unit: form.unit ?? '',
    medicineThreshold: amountOf(form.medicineThreshold),
    expirationDate: form.expirationDate ?? '',
    category: form.category || -1,
    medicineChestId: form.medicineChestId || 0,
    image: form.image || 'medicine_2.png',
    picture: form.picture ?? '',
    thumbnail: form.thumbnail ?? '',
    remark: form.remark ?? '',
    source: form.source,
    caseId: form.caseId,
    dose: form.dose,
    takeCount: form.takeCount,
    createBy: user.id,
    createTime: now,
    updateTime: now,
  })
  if (amountOf(form.medicineCount)) changeStock(db, medicine, amountOf(form.medicineCount), '新增药品')
  return medicine
}

/** Adds `change` to the stock, which may fall below zero, and writes it into the ledger. */
export function changeStock(db: Db, medicine: MedicineRow, change: number, remark: string): void {
  if (!change) return
  medicine.medicineCount = rounded(Number(medicine.medicineCount) + change)
  medicine.updateTime = serverTime()
  const { id: medicineId, medicineCount, updateTime: createTime } = medicine
  db.insert(stockLedger, { medicineId, count: rounded(change), remark, medicineCount, createTime })
}

export function setStock(db: Db, medicine: MedicineRow, stock: number): void {
  changeStock(db, medicine, stock - Number(medicine.medicineCount), '调整余量')
}
