import { reactive, ref, shallowRef } from 'vue'
import { sameId } from '@/contract/core.ts'
import type { Medicine, MedicineChest } from '@/contract/medicine.ts'
import { $read } from '@/shell/backend/http.ts'

/**
 * The user's chests and every medicine in them, for `ChestSheet` and `MedicineNameField`:
 *
 *   const chests = useChests()
 *   void chests.load()
 */
export function useChests() {
  const medicineChest = shallowRef<MedicineChest[]>([])
  const virtualMedicine = shallowRef<Medicine[]>([])
  /** the last reading has failed: an empty list means nothing */
  const hasFailed = ref(false)
  const isLoading = ref(false)

  async function load(): Promise<void> {
    isLoading.value = true
    const [chests, medicines] = await Promise.all([
      $read('/medicine/getMedicineChestList'),
      $read('/medicine/searchByNameDistinct', { drugName: '', page: 1, external: false }),
    ])
    isLoading.value = false
    hasFailed.value = !chests || !medicines
    if (chests) medicineChest.value = chests
    if (medicines) virtualMedicine.value = eachOnce(medicines.searchList)
  }

  /** The chest in which a medicine lies. */
  const chestOf = ({ medicineChestId }: Partial<Medicine>): MedicineChest | undefined =>
    medicineChest.value.find(({ id }) => sameId(id, medicineChestId))

  return reactive({ medicineChest, virtualMedicine, hasFailed, isLoading, load, chestOf })
}
export type Chests = ReturnType<typeof useChests>

export const eachOnce = (list: Medicine[]): Medicine[] => [
  ...new Map(list.map((medicine) => [String(medicine.id), medicine])).values(),
]
