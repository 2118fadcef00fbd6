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
  let isNew = true
  onActivated(async () => {
    await nextTick()
    const position = Number(localStore.get(key)) || 0
    // Setting it costs a layout: a new screen is at its top already.
    if (screen.value && (position || !isNew)) screen.value.scrollTop = position
    isNew = false
  })
}
