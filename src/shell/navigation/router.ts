import { historySettled } from './historyEntry.ts'
import { framePainted } from '../screen/framePainted.ts'
import { createRouter, createWebHashHistory, isNavigationFailure, NavigationFailureType } from 'vue-router'
import type { NavigationFailure, RouteLocationRaw, RouteRecordRaw } from 'vue-router'
import { sessionFlags } from '../state/storage.ts'

declare module 'vue-router' {
  interface RouteMeta {
    /**
     * Depth of the screen: decides the direction of the slide; screens without it change at once. A screen may change
     * it in its leave step, for the rest of the run: `to.matched[0].meta.index = 2`.
     */
    index?: number
    /** the tab bar shows on this screen */
    showFooter?: boolean
    /** a hint only; the root screen's list decides which screens stay alive */
    keepAlive?: boolean
  }
}

/** The address with which the shell opened the page, before any redirect. */
export const openedHash = location.hash

/** The one router. `main.ts` gives it the table of screens, so that services here need not know any screen. */
export const router = createRouter({ history: createWebHashHistory(), routes: [], sensitive: true })

/** Resolves once the first screen is drawn, or has failed: for what must not hold it up. */
export const firstScreenDrawn = (): Promise<void> => router.isReady().then(framePainted, framePainted)

let waiting: RouteRecordRaw[] = []

/**
 * Adds the screens. Adding all of them takes a slow phone as long as everything else until its first one shows:
 * a start on a tab or an entry page adds those, and the others once something is to be seen.
 */
export function installRoutes(routes: RouteRecordRaw[]): void {
  const isFirst = (route: RouteRecordRaw) => !route.meta || route.meta.index === 0
  const first = routes.filter(isFirst)
  for (const route of first) router.addRoute(route)
  waiting = routes.filter((route) => !isFirst(route))

  const openedPath = openedHash.slice(1).split('?')[0] || '/'
  if (first.some(({ path }) => path === openedPath)) void firstScreenDrawn().then(addWaiting)
  else addWaiting()
}

function addWaiting(): boolean {
  const added = waiting
  waiting = []
  for (const route of added) router.addRoute(route)
  return added.length > 0
}

// Whoever asks for another screen before that gets it as well.
router.beforeEach((to) => (to.matched.length === 0 && addWaiting() ? to.fullPath : true))

// A sheet that is just closing takes its step out of the history first. A push never rejects: a navigation that
// fails leaves the user where he is, and `onError` says so.
const { push, replace, go } = router
router.push = async (to) => {
  await historySettled()
  try {
    return await push(to)
  } catch (error) {
    return error as NavigationFailure
  }
}
router.replace = async (to) => {
  await historySettled()
  return replace(to)
}
router.go = (delta) => void historySettled().then(() => go(delta))
router.back = () => router.go(-1)

/**
 * Marks a navigation as the application's own. Every other move (the phone's Back key, a plain replace, the start)
 * is taken for Back on a tab screen.
 */
async function inApp(navigate: () => ReturnType<typeof push>): Promise<void> {
  sessionFlags.set('stopRouter', 'Y')
  const failure = await navigate()
  // Where no guard has decided on it, the mark would make the next Back look like a navigation of ours.
  // A newer navigation, though, has set it anew.
  if (failure && !isNavigationFailure(failure, NavigationFailureType.cancelled)) sessionFlags.remove('stopRouter')
}

/** Opens a screen from inside the application. */
export const $routPush = (to: RouteLocationRaw): Promise<void> => inApp(() => router.push(to))

/** Puts a screen in the place of the one that is shown, also of a tab. Rejects when it can't be loaded. */
export const $routReplace = (to: RouteLocationRaw): Promise<void> => inApp(() => router.replace(to))

/** The back arrow of a screen: one step back, or the home tab when the screen was opened directly. */
export function goBack(): void {
  if (window.history.state?.back) router.back()
  else void router.replace('/remindMeds')
}

/** Back from a screen after something that took its time: whoever has left it meanwhile stays where he is. */
export function goBackFrom(path: string): void {
  if (router.currentRoute.value.path === path) goBack()
}
