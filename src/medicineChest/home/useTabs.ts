import { computed, ref } from 'vue'
import { sameId } from '@/contract/core.ts'
import type { Id } from '@/contract/core.ts'
import type { MedicineChest } from '@/contract/medicine.ts'
import { localStore } from '@/shell/state/storage.ts'
import { isShared } from '../chests/chestRules.ts'
import type { Records } from './useRecords.ts'

/** Ids of the tabs that are no chest: all medicines, and those that need the user. */
export const [allTab, pendingTab] = [0, -1]

export interface ChestTab {
  id: Id
  medicineChestName: string
  chest?: MedicineChest
}

/** The tabs, and the one that is shown. Other screens choose it by `medicineIndex`. */
export function useTabs({ chests }: Records) {
  const medicineIndx = ref<Id>(allTab)

  const medicineChest = computed((): ChestTab[] => {
    const known = chests.data ?? []
    const own = [...known.filter(isShared), ...known.filter((chest) => !isShared(chest))]
    return [
      { id: allTab, medicineChestName: '全部' },
      { id: pendingTab, medicineChestName: '待处理' },
      ...own.map((chest) => ({ id: chest.id, medicineChestName: chest.medicineChestName, chest })),
    ]
  })

  /** A chest that is gone, perhaps on another phone, leaves the user with all his medicines. */
  const shown = computed(
    () => medicineChest.value.find(({ id }) => sameId(id, medicineIndx.value)) ?? medicineChest.value[0]!,
  )
  const sharedChest = computed(() => (isShared(shown.value.chest) ? shown.value.chest : undefined))

  /** Nobody knows yet whether the remembered chest is still there. */
  const isUnsure = computed(
    () => !chests.data && !chests.hasFailed && ![allTab, pendingTab].some((id) => sameId(id, medicineIndx.value)),
  )

  function choose(id: Id): void {
    medicineIndx.value = id
    localStore.set('medicineIndex', String(id))
  }
  const follow = (): void => void (medicineIndx.value = localStore.known('medicineIndex') ?? allTab)

  return {
    medicineChest,
    shown,
    sharedChest,
    isUnsure,
    isPending: computed(() => shown.value.id === pendingTab),
    choose,
    follow,
  }
}
export type Tabs = ReturnType<typeof useTabs>
