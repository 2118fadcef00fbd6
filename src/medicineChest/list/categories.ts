import type { Id } from '@/contract/core.ts'
import type { Medicine, MedicineCategory } from '@/contract/medicine.ts'

/** A category as the chest shows it. Its id is text; medicines without a category are in "-1". */
export interface Category {
  label: string
  value: string
  /** account id, or "admin" for the categories that every user has */
  createBy: Id
}

export const uncategorised: Category = { label: '未归类', value: '-1', createBy: 'admin' }

export const toCategories = (categories: readonly MedicineCategory[]): Category[] => [
  uncategorised,
  ...categories.map(({ id, categoryName, createBy }) => ({ label: categoryName, value: String(id), createBy })),
]

export type Groups<Listed> = ReadonlyMap<string, readonly Listed[]>

/** Medicines by category. One that is not listed, such as a member's own in a shared chest, counts as none. */
export function groupMedicines<Listed extends Pick<Medicine, 'category'>>(
  medicines: readonly Listed[],
  categories: readonly Pick<Category, 'value'>[],
): Groups<Listed> {
  const groups = new Map<string, Listed[]>(categories.map(({ value }) => [value, []]))
  const rest: Listed[] = groups.get(uncategorised.value) ?? []
  groups.set(uncategorised.value, rest)
  for (const medicine of medicines) (groups.get(String(medicine.category)) ?? rest).push(medicine)
  return groups
}
