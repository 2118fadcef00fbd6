import { computed } from 'vue'
import { isSuccess, sameId } from '@/contract/core.ts'
import type { Id, Reply } from '@/contract/core.ts'
import type { Medicine } from '@/contract/medicine.ts'
import { plansByMedicine } from '@/domain/plans.ts'
import { $get } from '@/shell/http.ts'
import { today } from '@/shell/now.ts'
import { useReading } from '@/shell/useReading.ts'
import { isShared } from '../chests/chestRules.ts'
import { groupMedicines, toCategories, uncategorised } from '../list/categories.ts'
import { toListed } from '../list/listedMedicine.ts'

export interface ListedCategory {
  classId: string
  /** none: the category across all own medicines */
  medicineChestId?: Id
}

/** The medicines of one category, in a chest or in all of them. */
export function useCategoryMedicines(category: () => ListedCategory) {
  const chests = useReading(() => $get('/medicine/getMedicineChestList'))
  const reminds = useReading(() => $get('/remind/getRemindList1'))
  const medicines = useReading(readMedicines)

  const chest = computed(() => chests.data?.find(({ id }) => sameId(id, category().medicineChestId)))

  async function readMedicines(): Promise<Reply<Medicine[]>> {
    const { classId, medicineChestId } = category()
    if (Number(medicineChestId) && !chests.data) throw new Error('Whether the chest is shared is not known')
    if (medicineChestId !== undefined && isShared(chest.value)) {
      const reply = await $get('/medicine/getShareMedicineChestInfo', { medicineChestId })
      if (!isSuccess(reply)) return reply
      const { medicineList, categoryList } = reply.data
      return { code: 200, data: [...(groupMedicines(medicineList, toCategories(categoryList)).get(classId) ?? [])] }
    }
    const place = medicineChestId === undefined ? {} : { medicineChestId }
    if (classId !== uncategorised.value) return $get('/medicine/findByCategory', { category: classId, ...place })
    // Here belongs what has a category that the user does not have, too.
    const [reply, categories] = await Promise.all([$get('/medicine/findByCategory', place), $get('/medicine/getCategoryList')])
    if (!isSuccess(reply)) return reply
    if (!isSuccess(categories)) return categories
    return { code: 200, data: [...(groupMedicines(reply.data, toCategories(categories.data)).get(classId) ?? [])] }
  }

  /** Whether the chest is shared decides how it is read. */
  async function read(): Promise<void> {
    await chests.read()
    await medicines.read()
  }

  const plans = computed(() => reminds.data && plansByMedicine(reminds.data, today.value))
  const personnelList = computed(() => medicines.data?.map((medicine) => toListed(medicine, plans.value, today.value)))

  return { chests, chest, medicines, reminds, personnelList, read }
}
