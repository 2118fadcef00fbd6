import { computed, shallowRef } from 'vue'
import type { RouteLocationNormalized } from 'vue-router'
import { framePainted } from '../screen/framePainted.ts'
import { router } from '../navigation/router.ts'

/**
 * The route that is shown; while the first screen is still loading, the one that it will be: the tab bar
 * need not wait for the screen.
 */
export function useFirstRoute() {
  const coming = shallowRef<RouteLocationNormalized>()
  // One frame for the tab bar alone: building the screen takes a slow phone many times as long.
  let barPainted: Promise<void> | undefined
  // The last of the guards: whoever comes here will be shown.
  const stop = router.beforeEach((to) => {
    coming.value = to
    barPainted = to.meta.showFooter ? framePainted() : undefined
  })
  const stopWaiting = router.beforeResolve(() => barPainted)
  router.afterEach((_to, _from, failure) => {
    if (failure) return
    stop()
    stopWaiting()
  })
  return computed(() => {
    const shown = router.currentRoute.value
    return shown.matched.length > 0 ? shown : (coming.value ?? shown)
  })
}
