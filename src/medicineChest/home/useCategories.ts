/*
 * Derives the category views of the medicine chest from the records, the shown tab and the
 * medicine lists, together with two lists of ids kept on the device: what is hidden and in which
 * order categories stand. Computed values feed the grid and the side list, so a change of records,
 * search or stored choice reaches both. Each change of a stored choice goes through a function
 * that updates the ref and the storage together. The hidden list comes from the backend only while
 * the device has none.
 */
import { computed, ref } from 'vue'
import type { Ref } from 'vue'
import { $read } from '@/shell/backend/http.ts'
import { accountId } from '@/shell/user/loginState.ts'
import { localStore } from '@/shell/state/storage.ts'
import { ownsCategories } from '../chests/chestRules.ts'
import { hiddenCategories } from '../list/listOrder.ts'
import type { ListStatus } from '../list/listOrder.ts'
import { groupMedicines, toCategories, uncategorised } from '../list/categories.ts'
import { gridCategories, gridColumns, inOrder, mergeOrder, retired, sideCategories } from './categoryRules.ts'
import type { Lists } from './useLists.ts'
import type { Records } from './useRecords.ts'
import type { Tabs } from './useTabs.ts'

/**
 * Anything but an array counts as empty. Ids become strings because they are compared with the
 * string values of categories.
 */
const readList = (key: 'cateHideIds' | 'cateSortOrder'): string[] => {
  const list: unknown = localStore.readJson(key)
  return Array.isArray(list) ? list.map(String) : []
}

/** The categories of the shown tab: as a grid, beside the list, and to be ordered and hidden. */
export function useCategories(records: Records, tabs: Tabs, lists: Lists, status: Ref<ListStatus>) {
  const hideCateIds = ref(readList('cateHideIds'))
  const cateSortOrder = ref(readList('cateSortOrder'))
  /** the category chosen beside the list; empty: all */
  const listViewCate = ref('')

  /** What the side no longer offers narrows the list no more: nothing would say why medicines are missing. */
  function leave(ids: readonly string[]): void {
    // An empty choice means all, so the full list comes back when the chosen category goes.
    if (ids.includes(listViewCate.value)) listViewCate.value = ''
  }
  function keepHidden(ids: string[]): void {
    hideCateIds.value = ids
    localStore.writeJson('cateHideIds', ids)
    leave(ids)
  }

  /** The device's own list counts, once it has one. */
  async function readHidden(): Promise<boolean> {
    if (!localStore.has('cateHideIds')) {
      const account = accountId()
      const hidden = await $read('/medicine/getHideCategoryList')
      // The account may have changed during the request; its answer must then not be stored for
      // the next user. False tells the caller that this part is not known.
      if (!hidden || account !== accountId()) return false
      // Looked up again, since a list may have been stored while the request ran; that one wins.
      if (!localStore.has('cateHideIds')) keepHidden(hidden.map(({ categoryId }) => String(categoryId)))
    }
    // Read back from storage even without a request, so that refs made earlier follow what the
    // device holds now.
    hideCateIds.value = readList('cateHideIds')
    cateSortOrder.value = readList('cateSortOrder')
    return true
  }

  // A shared chest brings its own categories with its record; other tabs use the user's. Undefined
  // until they are read, which keeps the grid from showing an empty state too early.
  const allCateList = computed(() => {
    const { sharedChest } = tabs
    const own = sharedChest.value
      ? records.sharedChest(sharedChest.value.id)?.data?.categoryList
      : records.categories.data
    return own && toCategories(own)
  })
  const areOwn = () => ownsCategories(tabs.shown.value.chest, accountId())
  const advice = computed(() => records.advice.data ?? [])

  /** The grid shows the hidden categories, as long as there are some. */
  const isShow = computed(
    () => status.value.isView && status.value.isContent === hiddenCategories && hideCateIds.value.length > 0,
  )
  // Grouped from personnelList, before the search by name, so typing a name does not empty the
  // grid.
  const categoryList = computed(() => {
    if (!allCateList.value || !lists.personnelList.value) return undefined
    const groups = groupMedicines(lists.personnelList.value, allCateList.value)
    return gridColumns(gridCategories(allCateList.value, hideCateIds.value, isShow.value), groups, advice.value)
  })

  const side = computed(() => sideCategories(allCateList.value ?? [], hideCateIds.value, advice.value))
  const sideGroups = computed(() =>
    groupMedicines(lists.filterNameList.value ?? [], [...(allCateList.value ?? []), ...side.value]),
  )
  // Counts come from the filtered list, so they shrink with a search. A category without medicines
  // has no group and counts 0.
  const countOf = (value: string) => sideGroups.value.get(value)?.length ?? 0
  const listViewCateList = computed(() =>
    inOrder(
      side.value.map((category) => ({ ...category, number: countOf(category.value) })),
      cateSortOrder.value,
    ),
  )
  // A chosen category without medicines gives an empty list, but a list not yet read stays
  // undefined.
  const listViewFilteredList = computed(() =>
    listViewCate.value && lists.filterNameList.value
      ? (sideGroups.value.get(listViewCate.value) ?? [])
      : lists.filterNameList.value,
  )

  /** The rows of the sheet in which the user orders and hides: his own categories first. */
  function manageRows() {
    // A snapshot at the time of the call: uncategorised medicines and the retired label can't be
    // ordered or hidden, so they get no row.
    const rows = (allCateList.value ?? [])
      .filter(({ label, value }) => value !== uncategorised.value && label !== retired)
      .map((category) => ({
        ...category,
        number: countOf(category.value),
        show: !hideCateIds.value.includes(category.value),
      }))
    const ordered = inOrder(rows, cateSortOrder.value)
    // Two filters keep the stored order within each half.
    return [...ordered.filter(isCustom), ...ordered.filter((row) => !isCustom(row))]
  }

  function keepOrder(ids: string[]): void {
    cateSortOrder.value = mergeOrder(cateSortOrder.value, ids)
    localStore.writeJson('cateSortOrder', cateSortOrder.value)
  }
  /** It is deleted. */
  function forget(id: string): void {
    // Ids of records may be numbers, hence the conversion before comparing. This changes only what
    // is held here; no request is sent.
    records.categories.change((list) => list.filter((known) => String(known.id) !== id))
    leave([id])
    cateSortOrder.value = cateSortOrder.value.filter((known) => known !== id)
    localStore.writeJson('cateSortOrder', cateSortOrder.value)
  }

  return {
    allCateList,
    areOwn,
    advice,
    hideCateIds,
    isList: computed(() => hideCateIds.value.length > 0),
    isShow,
    categoryList,
    listViewCate,
    listViewCateList,
    listViewFilteredList,
    readHidden,
    keepHidden,
    manageRows,
    keepOrder,
    forget,
  }
}
export type Categories = ReturnType<typeof useCategories>

/**
 * A category without a creator, or created by "admin", is not the user's own.
 */
const isCustom = ({ createBy }: { createBy: unknown }): boolean => Boolean(createBy) && createBy !== 'admin'
