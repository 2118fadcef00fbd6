import { sameId } from '@/contract/core.ts'
import type { Id } from '@/contract/core.ts'
import type { MedicineChest } from '@/contract/medicine.ts'

const mostShared = 10

export const isShared = (chest: Pick<MedicineChest, 'type'> | undefined): boolean => Number(chest?.type) === 2

/** In somebody else's chest the categories are his: one that is added there would not show, and none can be deleted. */
export const ownsCategories = (chest: Pick<MedicineChest, 'createBy'> | undefined, account: Id | null): boolean =>
  !chest || sameId(chest.createBy, account)

/** Whether an account can share one more of its own chests. */
export const canShareMore = (chests: readonly MedicineChest[], account: Id | null): boolean =>
  chests.filter((chest) => isShared(chest) && sameId(chest.createBy, account)).length < mostShared

/** What is wrong with a name for a chest. Names are compared as they stand, the present one of the chest included. */
export function nameProblem(name: string, taken: readonly MedicineChest[] = []): string | undefined {
  if (!name.trim()) return '药箱名称不能为空'
  return taken.some(({ medicineChestName }) => medicineChestName === name) ? '药箱名称已存在！' : undefined
}
