import type { StockLedgerEntry } from '@/contract/medicine.ts'
import { secondNumber } from '@/domain/days.ts'

/** The stock of a medicine month by month. */
export interface LedgerMonth {
  /** 1 to 12 */
  month: number
  added: number
  /** 0 or less */
  consumed: number
  /** the stock at its end, or now */
  remaining: number
  /** newest first */
  entries: StockLedgerEntry[]
}

/** A dose that was taken back: it lessens what was consumed, and was never bought. */
const returned = '吃药取消打卡'

const sum = (entries: readonly StockLedgerEntry[]): number =>
  entries.reduce((total, { count }) => total + Math.round(Number(count) * 100), 0) / 100

/**
 * The months of a year, the latest first, from the one in which the medicine was added up to the present one. `today`
 * and `createTime` begin with a date "YYYY-MM-DD".
 */
export function ledgerMonths(
  ledger: readonly StockLedgerEntry[],
  year: number,
  createTime: string,
  today: string,
): LedgerMonth[] {
  // Of two changes in the same second the later one stands further down in the ledger.
  const newest = [...ledger].reverse().sort((a, b) => secondNumber(b.createTime) - secondNumber(a.createTime))
  const isOf = (day: string) => Number(day.slice(0, 4)) === year
  const last = isOf(today) ? Number(today.slice(5, 7)) : 12
  const first = isOf(createTime) ? Number(createTime.slice(5, 7)) : 1

  return Array.from({ length: Math.max(last - first + 1, 0) }, (_, index) => {
    const month = last - index
    const name = `${year}-${String(month).padStart(2, '0')}`
    const entries = newest.filter((entry) => entry.createTime.startsWith(name))
    const isAddition = ({ count, remark }: StockLedgerEntry) => Number(count) >= 0 && remark !== returned
    return {
      month,
      added: sum(entries.filter(isAddition)),
      consumed: sum(entries.filter((entry) => !isAddition(entry))),
      remaining: Number(newest.find((entry) => entry.createTime.slice(0, 7) <= name)?.medicineCount) || 0,
      entries,
    }
  })
}

export const consumedText = (consumed: number): string => (consumed ? consumed.toFixed(2) : '0')

/** "(U)" stands for a medicine that is counted in no unit of its own. */
export const unitLabel = (unit: string): string => (unit.includes('单位') ? '(U)' : unit)
