import type { Id } from '@/contract/core.ts'
import { $read } from '@/shell/backend/http.ts'

/** The id of the user's category with that name, as a recognised medicine gives it; "-1" (none) where he has no such. */
export async function findCategory(name: string): Promise<Id> {
  const categories = await $read('/medicine/getCategoryList')
  return categories?.find(({ categoryName }) => categoryName === name)?.id ?? '-1'
}
