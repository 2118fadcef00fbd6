import { computed, ref, watch } from 'vue'
import type { Ref } from 'vue'
import { sameId } from '@/contract/core.ts'
import { expiryState } from '@/domain/expiry.ts'
import { isBelowThreshold, isPending } from '../list/listedMedicine.ts'
import type { ListedMedicine } from '../list/listedMedicine.ts'
import { mostRemindedFirst, newestFirst, orderMedicines } from '../list/listOrder.ts'
import type { ListStatus } from '../list/listOrder.ts'
import type { Records } from './useRecords.ts'
import type { Search } from './useSearch.ts'
import { allTab } from './useTabs.ts'
import type { Tabs } from './useTabs.ts'

/** What the pending medicines can be narrowed to, by code. */
export const dealList: { num: number; txt: string; isKept: (medicine: ListedMedicine) => boolean }[] = [
  { num: 2, txt: '余量不足', isKept: isBelowThreshold },
  { num: 3, txt: '已过期', isKept: ({ expirationDateName }) => expiryState(expirationDateName) !== undefined },
  { num: 4, txt: '服用中', isKept: ({ remindCount }) => remindCount > 0 },
]

/** The medicines of the shown tab, in the order in which they stand. Undefined: they have not been read. */
export function useLists(
  records: Records,
  tabs: Tabs,
  { filterName, isWaiting, found }: Search,
  status: Ref<ListStatus>,
) {
  /** code of the filter of the pending tab; 0: none */
  const dealContent = ref(0)
  /** the medicines were read anew while a search was on */
  const isRebuilt = ref(false)
  watch(filterName, () => {
    dealContent.value = 0
    isRebuilt.value = false
  })

  const pending = computed(() => records.own.value?.filter(isPending))
  const dealt = computed(() => {
    const deal = dealList.find(({ num }) => num === dealContent.value)
    return deal ? pending.value?.filter(deal.isKept) : pending.value
  })

  const ofTab = computed((): ListedMedicine[] | undefined => {
    const { chest, id } = tabs.shown.value
    if (tabs.isUnsure.value) return undefined
    if (tabs.isPending.value) return dealt.value
    if (!chest) return id === allTab ? records.own.value : undefined
    if (!tabs.sharedChest.value) return records.own.value?.filter(({ medicineChestId }) => sameId(medicineChestId, id))
    const info = records.sharedChest(id)?.data
    return info && records.toList(info.medicineList)
  })
  const personnelList = computed(() => ofTab.value && newestFirst(ofTab.value))

  const searched = computed(() => {
    if (isWaiting.value) return undefined
    if (found.value) return records.toList(found.value)
    const matches = personnelList.value?.filter(({ medicineName }) => medicineName.includes(filterName.value))
    return matches && isRebuilt.value ? mostRemindedFirst(matches) : matches
  })

  const filterNameList = computed((): ListedMedicine[] | undefined => {
    if (filterName.value) return searched.value
    const list = personnelList.value
    return list && tabs.isPending.value && status.value.isView
      ? mostRemindedFirst(list)
      : list && orderMedicines(list, status.value)
  })

  /** The medicines of the tab have been read anew, or another tab is shown. */
  function rebuild(): void {
    dealContent.value = 0
    isRebuilt.value = Boolean(filterName.value)
  }

  return { dealContent, pendingCount: computed(() => dealt.value?.length), personnelList, filterNameList, rebuild }
}
export type Lists = ReturnType<typeof useLists>
