import { computed, reactive, ref, shallowRef } from 'vue'
import { sameId } from '@/contract/core.ts'
import type { Id } from '@/contract/core.ts'
import type { MedicineCategory, MedicineChest } from '@/contract/medicine.ts'
import { $read } from '@/shell/backend/http.ts'
import { accountId } from '@/shell/user/loginState.ts'
import { isShared, ownsCategories } from '../chests/chestRules.ts'
import { noCategory } from './rules/medicineFields.ts'
import type { MedicineFields } from './rules/medicineFields.ts'

type Category = Pick<MedicineCategory, 'id' | 'categoryName'>

export const uncategorised: Category = { id: noCategory, categoryName: '未归类' }

/** Where a medicine lies: its chest, and its category there. */
export function usePlace(form: MedicineFields) {
  /** undefined: they could not be read, and nobody knows whether a chest is still there */
  const chests = shallowRef<MedicineChest[]>()
  /** those of the chosen chest, or of the user; undefined: not read */
  const categories = shallowRef<Category[]>()
  const isLoadingCategories = ref(false)
  /** what the chosen ones are called, as far as the lists don't tell */
  const chestLabel = ref('')
  const categoryName = ref('')

  const chest = computed(() => chests.value?.find(({ id }) => sameId(id, form.medicineChestId)))
  const chestName = computed(() => chest.value?.medicineChestName ?? chestLabel.value)

  async function loadChests(): Promise<void> {
    chests.value = (await $read('/medicine/getMedicineChestList')) ?? chests.value
  }

  function chooseChest({ id, medicineChestName }: Pick<MedicineChest, 'id' | 'medicineChestName'>): void {
    form.medicineChestId = id
    chestLabel.value = medicineChestName
  }

  let listedFor: Id | undefined
  /** One that was just made: it is in the list before that is read again. */
  function addChest(made: MedicineChest): void {
    chests.value = chests.value && [...chests.value, made]
    chooseChest(made)
    void loadChests()
  }

  async function loadCategories(): Promise<void> {
    const { medicineChestId } = form
    if (!sameId(listedFor, medicineChestId)) categories.value = undefined
    listedFor = medicineChestId
    isLoadingCategories.value = true
    const own = isShared(chest.value)
      ? (await $read('/medicine/getShareMedicineChestInfo', { medicineChestId }))?.categoryList
      : await $read('/medicine/getCategoryList')
    if (!sameId(listedFor, medicineChestId)) return
    if (own) categories.value = [uncategorised, ...own]
    isLoadingCategories.value = false
  }

  function chooseCategory({ id, categoryName: name }: Category): void {
    form.category = id
    categoryName.value = name
  }

  /** The names that came with a record. */
  function show({
    medicineChestName,
    category,
    categoryName: name,
  }: {
    medicineChestName?: string
    category?: Id
    categoryName?: string
  }): void {
    chestLabel.value = medicineChestName ?? ''
    categoryName.value = (category && name) || uncategorised.categoryName
  }

  return reactive({
    chests,
    chest,
    chestName,
    loadChests,
    chooseChest,
    addChest,
    categories,
    canAddCategory: computed(() => ownsCategories(chest.value, accountId())),
    categoryName,
    isLoadingCategories,
    loadCategories,
    chooseCategory,
    show,
  })
}
export type Place = ReturnType<typeof usePlace>
