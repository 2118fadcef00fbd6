import { nextTick, onActivated } from 'vue'
import type { Ref } from 'vue'
import { onBeforeRouteLeave } from 'vue-router'
import { localStore } from '../state/storage.ts'

type Key = 'thisScrollTop' | 'accountScrollPosition' | 'flagsScrollPosition'

/** Keeps the place in the list while a detail screen is open; from any other screen the list starts at its top. */
export function useScrollPosition(
  screen: Readonly<Ref<HTMLElement | null>>,
  detailScreens: readonly string[],
  key: Key = 'thisScrollTop',
): void {
  onBeforeRouteLeave((to) => {
    if (!screen.value) return
    if (detailScreens.includes(to.path)) {
      localStore.set(key, String(screen.value.scrollTop))
    } else {
      screen.value.scrollTop = 0
      localStore.remove(key)
    }
  })
  onActivated(async () => {
    await nextTick()
    if (screen.value) screen.value.scrollTop = Number(localStore.get(key)) || 0
  })
}
