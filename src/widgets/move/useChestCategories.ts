import { computed, ref } from 'vue'
import { isSuccess, sameId } from '@/contract/core.ts'
import type { Id } from '@/contract/core.ts'
import type { Medicine, MedicineCategory, MedicineChest } from '@/contract/medicine.ts'
import { $get } from '@/shell/http.ts'
import { isRegistered } from '@/shell/loginState.ts'
import { localStore } from '@/shell/storage.ts'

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

/** Undefined when one of the requests is refused. */
async function readCategories(medicineChestId: Id, isShared: boolean): Promise<FilledCategory[] | undefined> {
  if (isShared) {
    const info = await $get('/medicine/getShareMedicineChestInfo', { medicineChestId })
    return isSuccess(info) ? fill(info.data.categoryList ?? [], info.data.medicineList ?? []) : undefined
  }
  const categories = await $get('/medicine/getCategoryList')
  if (!isSuccess(categories)) return undefined
  const medicines = await $get('/medicine/findByCategory', { medicineChestId })
  return isSuccess(medicines) ? fill(categories.data ?? [], medicines.data ?? []) : undefined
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
    const categories = await readCategories(chestId, isShared).catch(() => undefined)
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
    const reply = await $get('/medicine/getMedicineChestList').catch(() => undefined)
    if (mine !== openings || !isSuccess(reply)) return
    chests.value = [everything, ...(reply.data ?? []).filter(Boolean)]
    await choose(chosenId.value)
  }

  return { chests, chosenId, shown, isWaiting, canAdd, choose, open }
}
