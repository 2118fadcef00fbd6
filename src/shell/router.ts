import { createRouter, createWebHashHistory, isNavigationFailure, NavigationFailureType } from 'vue-router'
import type { RouteLocationRaw, RouteRecordRaw } from 'vue-router'
import { sessionFlags } from './storage.ts'

declare module 'vue-router' {
  interface RouteMeta {
    /** depth of the screen: decides the direction of the slide; screens without it change at once */
    index?: number
    /** the tab bar shows on this screen */
    showFooter?: boolean
    /** a hint only; the root screen's list decides which screens stay alive */
    keepAlive?: boolean
  }
}

/** The one router. `main.ts` gives it the table of screens, so that services here need not know any screen. */
export const router = createRouter({ history: createWebHashHistory(), routes: [] })

export function installRoutes(routes: RouteRecordRaw[]): void {
  for (const route of routes) router.addRoute(route)
}

/**
 * Opens a screen from inside the application. Every other move (the phone's Back key, a replace, the start)
 * is taken for Back on a tab screen. Never rejects: a navigation that fails leaves the user where he is.
 */
export async function $routPush(to: RouteLocationRaw): Promise<void> {
  sessionFlags.set('stopRouter', 'Y')
  try {
    const failure = await router.push(to)
    // Refused before any guard ran: the mark would make the next Back look like a navigation of ours.
    if (isNavigationFailure(failure, NavigationFailureType.duplicated)) sessionFlags.remove('stopRouter')
  } catch (error) {
    sessionFlags.remove('stopRouter')
    console.error('navigation failed', to, error)
  }
}

/** The back arrow of a screen: one step back, or the home tab when the screen was opened directly. */
export function goBack(): void {
  if (window.history.state?.back) router.back()
  else void router.replace('/remindMeds')
}
