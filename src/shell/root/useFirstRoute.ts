import { computed, shallowRef } from 'vue'
import type { RouteLocationNormalized } from 'vue-router'
import { router } from '../router.ts'

/**
 * The route that is shown; while the first screen is still loading, the one that it will be: the tab bar
 * need not wait for the screen.
 */
export function useFirstRoute() {
  const coming = shallowRef<RouteLocationNormalized>()
  // The last of the guards: whoever comes here will be shown.
  const stop = router.beforeEach((to) => {
    coming.value = to
  })
  router.afterEach((_to, _from, failure) => {
    if (!failure) stop()
  })
  return computed(() => {
    const shown = router.currentRoute.value
    return shown.matched.length > 0 ? shown : (coming.value ?? shown)
  })
}
