import { nextTick, onActivated } from 'vue'
import type { Ref } from 'vue'
import { onBeforeRouteLeave } from 'vue-router'
import { localStore } from './storage.ts'

/** Keeps the place in the list while a detail screen is open; from any other screen the list starts at its top. */
export function useScrollPosition(screen: Readonly<Ref<HTMLElement | null>>, detailScreens: readonly string[]): void {
  onBeforeRouteLeave((to) => {
    if (!screen.value) return
    if (detailScreens.includes(to.path)) {
      localStore.set('thisScrollTop', String(screen.value.scrollTop))
    } else {
      screen.value.scrollTop = 0
      localStore.remove('thisScrollTop')
    }
  })
  onActivated(async () => {
    await nextTick()
    if (screen.value) screen.value.scrollTop = Number(localStore.get('thisScrollTop')) || 0
  })
}
