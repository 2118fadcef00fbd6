import { computed, ref } from 'vue'
import { sameId } from '@/contract/core.ts'
import type { Id } from '@/contract/core.ts'
import type { Medicine, MedicineCategory, MedicineChest } from '@/contract/medicine.ts'
import { $read } from '@/shell/backend/http.ts'
import { isRegistered } from '@/shell/user/loginState.ts'
import { localStore } from '@/shell/state/storage.ts'

/** A category with the medicines that the chosen chest holds of it. */
export type FilledCategory = MedicineCategory & { medicineList: Medicine[] }
type ChestTab = Omit<MedicineChest, 'medicineCount'>

/** Medicines that lie in no chest are found here. */
const everything: ChestTab = { id: 0, medicineChestName: '全部', createBy: 'admin', type: 1 }
const uncategorised: MedicineCategory = { id: '-1', categoryName: '未归类', createBy: 'admin' }

const fill = (categories: readonly MedicineCategory[], medicines: readonly Medicine[]): FilledCategory[] =>
  [uncategorised, ...categories].map((category) => ({
    ...category,
    medicineList: medicines.filter((medicine) => sameId(medicine.category, category.id)),
  }))

/** Undefined when one of them could not be read. */
async function readCategories(medicineChestId: Id, isShared: boolean): Promise<FilledCategory[] | undefined> {
  if (isShared) {
    const info = await $read('/medicine/getShareMedicineChestInfo', { medicineChestId })
    return info && fill(info.categoryList, info.medicineList)
  }
  const categories = await $read('/medicine/getCategoryList')
  const medicines = categories && (await $read('/medicine/findByCategory', { medicineChestId }))
  return medicines && fill(categories, medicines)
}

/** The user's chests, and the categories of the one that is chosen. */
export function useChestCategories() {
  const chests = ref<ChestTab[]>([everything])
  const chosenId = ref<Id>(0)
  /** The categories on show and their chest: the one chosen before, while those of the new one are on their way. */
  const shown = ref<{ chestId: Id; categories: FilledCategory[] }>({ chestId: 0, categories: fill([], []) })
  let openings = 0
  let requests = 0

  const isWaiting = computed(() => !sameId(chosenId.value, shown.value.chestId))
  const canAdd = computed(() => {
    const chest = chests.value.find(({ id }) => sameId(id, chosenId.value))
    const user = localStore.known(isRegistered() ? 'loginUser' : 'noLoginId')
    return !chest || chest.createBy === 'admin' || sameId(chest.createBy, user)
  })

  async function choose(chestId: Id) {
    const mine = ++requests
    chosenId.value = chestId
    const isShared = chests.value.some(({ id, type }) => sameId(id, chestId) && Number(type) === 2)
    const categories = await readCategories(chestId, isShared)
    if (mine !== requests) return
    // A category goes with its own chest only, so when a chest can't be read, the one before is chosen again.
    if (categories) shown.value = { chestId, categories }
    else chosenId.value = shown.value.chestId
  }

  async function open(chestId: Id) {
    const mine = ++openings
    requests++
    chosenId.value = chestId
    if (isWaiting.value) shown.value = { chestId, categories: fill([], []) }
    const known = await $read('/medicine/getMedicineChestList')
    if (mine !== openings || !known) return
    chests.value = [everything, ...known]
    await choose(chosenId.value)
  }

  return { chests, chosenId, shown, isWaiting, canAdd, choose, open }
}
