import type { Id } from '@/contract/core.ts'
import type { Medicine } from '@/contract/medicine.ts'
import { secondNumber } from '@/domain/days.ts'
import type { LocalRecords } from '@/shell/state/storage.ts'

/** How the medicines show. `isView`: as a grid of categories; `isContent`: what the list is ordered by, or which categories the grid shows. */
export type ListStatus = LocalRecords['setStatus']

export const standardStatus: ListStatus = { isView: false, isSort: 1, isContent: 7 }

/** contents of the grid */
export const [shownCategories, hiddenCategories] = [4, 5]

interface SortKey {
  isContent: number
  text: string
  /** what comes first in ascending order has the largest value */
  value: (medicine: Medicine) => number
}

export const sortKeys: SortKey[] = [
  { isContent: 1, text: '创建时间', value: ({ createTime }) => secondNumber(createTime) },
  { isContent: 2, text: '药品保质期', value: ({ expirationDate }) => secondNumber(expirationDate) },
  { isContent: 3, text: '药品余量', value: ({ medicineCount }) => Number(medicineCount) },
  { isContent: 6, text: '类别', value: ({ category }) => -categoryNumber(category) },
  { isContent: 7, text: '服用中', value: ({ remindCount }) => Number(remindCount) },
]

/** Medicines without a category stand before all others. */
const categoryNumber = (category: Id): number => Number(category) || -1

/** The largest first, or last. What is not known comes last in any case; equal ones keep their order. */
function sortBy<Listed extends Medicine>(
  medicines: readonly Listed[],
  value: SortKey['value'],
  isAscending = true,
): Listed[] {
  const sign = isAscending ? 1 : -1
  const last = -Infinity
  const rows = medicines.map((medicine) => {
    const known = value(medicine)
    return { medicine, place: Number.isNaN(known) ? last : known * sign }
  })
  return rows.sort((a, b) => (a.place === b.place ? 0 : b.place - a.place)).map(({ medicine }) => medicine)
}

/** What was changed last comes first. */
export const newestFirst = <Listed extends Medicine>(medicines: readonly Listed[]): Listed[] =>
  sortBy(medicines, ({ updateTime }) => secondNumber(updateTime))

export const mostRemindedFirst = <Listed extends Medicine>(medicines: readonly Listed[]): Listed[] =>
  sortBy(medicines, ({ remindCount }) => Number(remindCount))

/** "升序" puts the newest, latest, largest and most first, "降序" the others. */
export function orderMedicines<Listed extends Medicine>(
  medicines: readonly Listed[],
  { isSort, isContent }: ListStatus,
): Listed[] {
  const key = sortKeys.find((each) => each.isContent === isContent) ?? sortKeys[2]!
  return sortBy(medicines, key.value, isSort !== 2)
}
