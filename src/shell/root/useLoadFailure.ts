import { ref } from 'vue'
import { router } from '../navigation/router.ts'
import { renewPage } from '../popups/renewPage.ts'

/** Says so when a screen could not be loaded. `isEmpty`: there is no other one to stay on. */
export function useLoadFailure() {
  const isEmpty = ref(false)
  router.onError((error, to, from) => {
    console.error('navigation failed', to.fullPath, error)
    if (from.matched.length) void renewPage(error, '页面没有加载出来，请检查网络后重试', to.fullPath)
    else isEmpty.value = true
  })
  router.afterEach((_to, _from, failure) => {
    if (!failure) isEmpty.value = false
  })
  return { isEmpty }
}
