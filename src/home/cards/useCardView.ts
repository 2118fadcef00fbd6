import { defineAsyncComponent, shallowRef, watch } from 'vue'
import type { Ref } from 'vue'
import type { CardView } from '@/domain/cardOrder.ts'

const loads = {
  1: () => Promise.resolve(),
  2: () => import('../times/TimeList.vue'),
  3: () => import('../times/TimeIcons.vue'),
  4: () => import('../members/MemberList.vue'),
}

export const TimeList = defineAsyncComponent(loads[2])
export const TimeIcons = defineAsyncComponent(loads[3])
export const MemberList = defineAsyncComponent(loads[4])

/**
 * The view in which the day shows: the chosen one as soon as its code is there, the one before until then. Where it can't
 * be fetched the medicine cards come instead, so that no dose is missed for it; `builds` tries again.
 */
export function useCardView(isView: Readonly<Ref<CardView>>, builds: Readonly<Ref<number>>) {
  const shownView = shallowRef<CardView | undefined>(isView.value === 1 ? 1 : undefined)
  watch(
    [isView, builds],
    async ([view]) => {
      if (view === shownView.value) return
      const isLoaded = await loads[view]().then(
        () => true,
        () => false,
      )
      if (view === isView.value) shownView.value = isLoaded ? view : 1
    },
    { immediate: true },
  )
  return shownView
}
