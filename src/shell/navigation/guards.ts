import type { NavigationGuard } from 'vue-router'
import { callDirect } from '../phone/phoneModel.ts'
import { localStore, sessionFlags } from '../state/storage.ts'
import { ToastError } from '../toast/toast.ts'

/** Screens that belong to the indicator screen: coming back from them changes nothing about where it was opened. */
export const indicatorScreens = [
  '/newFlagsDetails',
  '/flagRecordList',
  '/flagCustomMetrics',
  '/selectFlagList',
  '/listOfIndicators',
  '/editFlagValues',
]

/** Screens on which the phone's Back key leaves the app. */
const exitPaths = [
  '/reminder',
  '/reminder?type=add',
  '/remindMeds',
  '/my',
  '/virtualMedicine',
  '/medicalRecord',
  '/healthCalendar',
]

/**
 * A sheet that takes its own entry out of the history makes the router ask again for the route that is shown.
 * That is no navigation: nobody may hold it or take it for the Back key.
 */
const isSameRoute = (to: { fullPath: string }, from: { fullPath: string; matched: unknown[] }) =>
  from.matched.length > 0 && to.fullPath === from.fullPath

/** What opens after a log-out, until somebody logs in: signing in, the welcome guide, the legal pages. */
const signedOutScreens =
  /^\/(login|loginSelect|loginPassword|registeringAccount|forgotPassword|guide|sdkExplanation|personalListExplanation|\w*(privacyPolicy\w*|userAgree\w*))$/i

/** An expired login need not lead from there to the login: whoever fills in his number must not lose it. */
export const isSigningIn = (path: string): boolean => signedOutScreens.test(path)

/** First guard: remembers where the indicators were opened from, keeps elder mode, leads to the start decision or past it. */
export const routeRedirectGuard: NavigationGuard = (to, from) => {
  if (isSameRoute(to, from)) return true
  const hasLeft = sessionFlags.get('noLogin') === 'Y'
  if (hasLeft && !isSigningIn(to.path)) {
    // The first screen of a run, after the page was loaded anew.
    if (!from.matched.length) return '/login'
    return sessionFlags.get('stopRouter') === 'Y' ? false : leaveApp()
  }
  if (to.path === '/flags' && !indicatorScreens.includes(from.path)) sessionFlags.set('flagsFromPage', from.fullPath)
  if (localStore.get('miniRemind') === 'true') {
    const mayLogIn = (hasLeft || sessionFlags.get('loginExpired') === 'Y') && isSigningIn(to.path)
    return to.name === 'elderMode' || mayLogIn ? true : '/elderMode'
  }
  if (to.name === 'translate' && localStore.get('token')) return '/remindMeds'
  // Another screen came first, and nobody has decided yet how this user begins.
  if (to.name === 'remindMeds' && !localStore.get('token') && localStore.get('isGuide') !== 'true') return '/translate'
  return true
}

/** Second guard: tells the phone's Back key from navigation inside the application. */
export const backNavigationGuard: NavigationGuard = (to, from) => {
  if (isSameRoute(to, from)) return true
  const inApp = sessionFlags.get('stopRouter') === 'Y'
  sessionFlags.remove('stopRouter')

  if (from.fullPath.includes('/remindMeds') && to.fullPath === '/guidePage') return leaveApp()
  if (!inApp && exitPaths.includes(from.fullPath)) {
    return to.fullPath.includes('/addPushMessage') || to.fullPath.includes('/popupLogin') ? true : leaveApp()
  }
  return true
}

/** Last guard: a link to a screen that does not exist must not end on a blank page. */
export const unknownAddressGuard: NavigationGuard = (to, from) => {
  if (to.matched.length > 0) return true
  if (from.matched.length === 0) return '/'
  ToastError('没有找到这个页面')
  return false
}

/** Asks the shell to close the app, and holds the navigation: without such a shell the user stays on his tab. */
function leaveApp(): false {
  callDirect('exitsApp')
  return false
}
