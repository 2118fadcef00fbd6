/*
 * Supplies the medicines of one category for a screen, along with their chest and the entries to
 * display. `useChestMedicines` does the loading and is told two ways to get the list: `readOwn`
 * asks the backend, while a shared chest's medicines are picked out of data that already holds
 * them. Both use `ofCategory` where grouping has to happen here.
 */
import { computed } from 'vue'
import { isSuccess } from '@/contract/core.ts'
import type { Id, Reply } from '@/contract/core.ts'
import type { Medicine, MedicineCategory } from '@/contract/medicine.ts'
import { $get } from '@/shell/backend/http.ts'
import { today } from '@/shell/time/now.ts'
import { groupMedicines, toCategories, uncategorised } from '../list/categories.ts'
import { listing } from '../list/listedMedicine.ts'
import { useChestMedicines } from '../list/useChestMedicines.ts'

interface ListedCategory {
  classId: string
  /** none: the category across all own medicines */
  medicineChestId?: Id
}

/** The medicines of one category, in a chest or in all of them. */
export function useCategoryMedicines({ classId, medicineChestId }: ListedCategory) {
  const { chests, chest, medicines, reminds, read } = useChestMedicines(() => medicineChestId, {
    own: readOwn,
    shared: ({ medicineList, categoryList }) => ofCategory(medicineList, categoryList),
  })

  // A category without medicines has no group, which gives an empty list.
  const ofCategory = (list: readonly Medicine[], categories: readonly MedicineCategory[]): readonly Medicine[] =>
    groupMedicines(list, toCategories(categories)).get(classId) ?? []

  async function readOwn(): Promise<Reply<Medicine[]>> {
    // Parameters without a value are left out of the query altogether; without a category the
    // request is not narrowed to one.
    const find = (category?: string) =>
      $get(
        '/medicine/findByCategory',
        { ...(category && { category }), ...(medicineChestId !== undefined && { medicineChestId }) },
        { saysGone: true },
      )
    // For an ordinary category the backend does the filtering.
    if (classId !== uncategorised.value) return find(classId)
    // Here belongs what has a category that the user does not have, too.
    const [reply, categories] = await Promise.all([find(), $get('/medicine/getCategoryList')])
    // Both replies are needed for the grouping, so the first failed one is handed on unchanged as
    // the result.
    if (!isSuccess(reply)) return reply
    if (!isSuccess(categories)) return categories
    return { code: 200, data: [...ofCategory(reply.data, categories.data)] }
  }

  // Undefined until the medicines are there; worked out anew when the day, the reminders or the
  // chests change.
  const personnelList = computed(() =>
    medicines.data?.map(listing({ today: today.value, reminds: reminds.data, chests: chests.data })),
  )

  return { chests, chest, medicines, personnelList, read }
}
