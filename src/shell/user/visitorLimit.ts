import type { LocationQueryRaw } from 'vue-router'
import { isRegistered } from './loginState.ts'
import { $routPush, router } from '../navigation/router.ts'
import { useAppStore } from '../state/store.ts'

/** Of each kind, a visitor adds so many before he is asked to register. He can go on all the same. */
const visitorLimit = 2

/** Opens the page on which the user adds one more. `count`: how many he has. */
export function openAddPage(path: string, query: LocationQueryRaw, count: number, limit = visitorLimit): void {
  const routePath = router.resolve({ path, query }).fullPath
  if (isRegistered() || count < limit) return void $routPush(routePath)
  const store = useAppStore()
  store.setRegisterData({ isRegister: false, routePath, mode: 'interrupt' })
  store.setBindTouch(true)
}
