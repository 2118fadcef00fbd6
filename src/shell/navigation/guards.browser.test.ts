/*
 * Asks the three navigation guards directly what they answer for a move from one address to
 * another, without navigating. Their inputs are the stored values and session flags that each test
 * sets beforehand. Their effects are read from the return value, the flags left behind and the
 * actions recorded by the simulated phone.
 */
import { expect, test, vi } from 'vitest'
import type { NavigationGuard, RouteLocationNormalizedLoaded } from 'vue-router'
import { hostedBy } from '../../../tests/setup/phone.ts'
import { backNavigationGuard, routeRedirectGuard, unknownAddressGuard } from './guards.ts'
import { router } from './router.ts'
import { sessionFlags } from '../state/storage.ts'

const names = [
  'translate',
  'elderMode',
  'remindMeds',
  'virtualMedicine',
  'healthCalendar',
  'my',
  'login',
  'setting',
  'flags',
  'flagRecordList',
  'userAgreement',
]
// The guards read `name` and `matched` of a resolved route, so these addresses need records. The
// component can stay empty because nothing is rendered.
for (const name of names) router.addRoute({ path: `/${name}`, name, component: {} })

const at = (path: string) => router.resolve(path) as RouteLocationNormalizedLoaded
/**
 * The guards answer by returning a value. `next` is there only because the signature asks for it.
 */
const ask = (guard: NavigationGuard, to: string, from: string) => guard.call(undefined, at(to), at(from), vi.fn())

// Elder mode is decided before the token: the first row has both and still goes to `/elderMode`.
// That address itself must pass, or the redirect would lead to itself again and again.
test.each([
  { stored: { miniRemind: 'true', token: 't' }, to: '/my', result: '/elderMode' },
  { stored: { miniRemind: 'true' }, to: '/elderMode', result: true },
  { stored: { miniRemind: 'true' }, to: '/login', result: '/elderMode' },
  { stored: { miniRemind: 'false' }, to: '/my', result: true },
  { stored: { token: 't' }, to: '/translate', result: '/remindMeds' },
  { stored: {}, to: '/translate', result: true },
])('with $stored, $to leads to $result', ({ stored, to, result }) => {
  for (const [key, value] of Object.entries(stored)) localStorage.setItem(key, value)
  expect(ask(routeRedirectGuard, to, '/setting')).toBe(result)
})

// Either flag is enough. With `noLogin` the log-out branch is passed over as well, because
// `/login` is one of the screens open to signed-out users.
test.each(['loginExpired', 'noLogin'] as const)('elder mode lets its user log in: %s', (flag) => {
  localStorage.setItem('miniRemind', 'true')
  sessionFlags.set(flag, 'Y')
  expect(ask(routeRedirectGuard, '/login', '/elderMode')).toBe(true)
})

test('an expired login leaves elder mode for nothing but the login', () => {
  localStorage.setItem('miniRemind', 'true')
  sessionFlags.set('loginExpired', 'Y')
  expect(ask(routeRedirectGuard, '/my', '/elderMode')).toBe('/elderMode')
})

test('the indicators remember the screen that they were opened from, not their own sub-screens', () => {
  ask(routeRedirectGuard, '/flags', '/healthCalendar?day=1')
  // This origin is recognised by its path without the query, while what gets remembered is the
  // full address, `?day=1` included.
  ask(routeRedirectGuard, '/flags', '/flagRecordList?id=2')
  expect(sessionFlags.get('flagsFromPage')).toBe('/healthCalendar?day=1')
})

// The tab is compared with its query: `/remindMeds` is in the list of exits, `/remindMeds?time=1`
// is not and so passes. The move from there to `/guidePage` is a rule of its own, checked before
// the list and regardless of the in-app mark.
test.each([
  // Back on a tab leaves the app; from everywhere else, and on a tab that a link opened, it goes back.
  { from: '/remindMeds', to: '/setting', passes: false, leaves: true },
  { from: '/healthCalendar', to: '/', passes: false, leaves: true },
  { from: '/remindMeds?time=1', to: '/setting', passes: true },
  { from: '/setting', to: '/my', passes: true },
  { from: '/my', to: '/addPushMessage', passes: true },
  { from: '/remindMeds?time=1', to: '/guidePage', passes: false, leaves: true },
  // In-app navigation
  { from: '/my', to: '/setting', inApp: true, passes: true },
])('$from to $to, in-app $inApp: passes $passes', (move) => {
  const { from, to, inApp, passes, leaves = false } = move
  const phone = hostedBy('HOM')
  if (inApp) sessionFlags.set('stopRouter', 'Y')
  expect(ask(backNavigationGuard, to, from)).toBe(passes)
  expect(phone.actions.some(({ action }) => action === 'exitsApp')).toBe(leaves)
  // The guard takes the mark away whichever way it decides, so one mark covers one move.
  expect(sessionFlags.get('stopRouter')).toBeNull()
})

// Both refused moves return false, but only the one without the in-app mark also asks the phone to
// close the app.
test.each([
  { to: '/login', result: true },
  { to: '/userAgreement', result: true },
  { to: '/healthCalendar', inApp: true, result: false },
  { to: '/setting', result: false, leaves: true },
])('after a log-out, $to: $result', ({ to, inApp, result, leaves = false }) => {
  const phone = hostedBy('HOM')
  sessionFlags.set('noLogin', 'Y')
  if (inApp) sessionFlags.set('stopRouter', 'Y')
  expect(ask(routeRedirectGuard, to, '/login')).toBe(result)
  expect(phone.actions.some(({ action }) => action === 'exitsApp')).toBe(leaves)
  // The page was loaded anew.
  expect(routeRedirectGuard.call(undefined, at('/my'), { ...at('/my'), matched: [] } as never, vi.fn())).toBe('/login')
})

test('a sheet that leaves the history on a tab screen neither closes the app nor uses up the mark', () => {
  const phone = hostedBy('HOM')
  sessionFlags.set('stopRouter', 'Y')
  sessionFlags.set('noLogin', 'Y')
  // Equal full paths with a matched origin end both guards at their first line. Otherwise
  // `noLogin` would make the first one hold the move, and the second would remove the mark.
  for (const guard of [routeRedirectGuard, backNavigationGuard]) expect(ask(guard, '/my', '/my')).toBe(true)
  expect(phone.actions).toEqual([])
  expect(sessionFlags.get('stopRouter')).toBe('Y')
})

test('an address without a screen leaves the user where he is', () => {
  // The router itself warns about each address that it cannot match.
  vi.spyOn(console, 'warn').mockReturnValue()
  // Staying needs a screen to stay on. When the origin has none either, the answer is the root
  // address.
  expect(ask(unknownAddressGuard, '/nowhere', '/my')).toBe(false)
  expect(ask(unknownAddressGuard, '/nowhere', '/nowhere-either')).toBe('/')
  expect(ask(unknownAddressGuard, '/my', '/setting')).toBe(true)
})
