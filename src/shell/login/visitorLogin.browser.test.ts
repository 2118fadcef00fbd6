/*
 * Runs the real visitor login with the router and its back guard in a browser, while helpers
 * decide how `/user/login` answers. Each test starts on `/guide`, lets the login run, and then
 * looks at its result, the stored values and the open path. The routes are empty paragraphs, since
 * only the path counts here.
 */
import { beforeEach, expect, test, vi } from 'vitest'
import { page } from 'vitest/browser'
import { answerNext, failNext, holdNext } from '../../../tests/setup/account.ts'
import { hostedBy } from '../../../tests/setup/phone.ts'
import { backNavigationGuard } from '../navigation/guards.ts'
import { $routPush, installRoutes, router } from '../navigation/router.ts'
import { localStore, sessionFlags } from '../state/storage.ts'
import { visitorLogin } from './visitorLogin.ts'

installRoutes(
  ['/guide', '/remindMeds', '/my', '/memberFamily'].map((path) => ({ path, component: { template: '<p />' } })),
)
router.beforeEach(backNavigationGuard)
const path = () => router.currentRoute.value.path

beforeEach(() => $routPush('/guide'))

test('a visitor account opens the chosen screen above the home tab, whatever the last account left', async () => {
  localStore.set('loginUser', '5')
  sessionFlags.set('noLogin', 'Y')
  // Both calls start in the same turn. The first sets its session flag before it waits for
  // anything, so the second finds the flag and gives false without a request of its own.
  const [first, second] = await Promise.all([visitorLogin('isNewUser', '添加家人', '/memberFamily'), visitorLogin()])
  expect([first, second]).toEqual([true, false])
  expect(localStore.get('token')).toMatch(/^[\da-f-]{36}$/)
  expect([localStore.get('loginUser'), localStore.get('isGuide')]).toEqual([null, 'true'])
  await vi.waitFor(() => expect(path()).toBe('/memberFamily'))
  // `/remindMeds` had replaced `/guide` before `/memberFamily` was pushed, so one step back ends
  // there.
  router.back()
  await vi.waitFor(() => expect(path()).toBe('/remindMeds'))
})

test('a login that comes late takes the place of a tab without leaving the app', async () => {
  const phone = hostedBy('HOM')
  await $routPush('/my')
  expect(await visitorLogin()).toBe(true)
  expect(path()).toBe('/remindMeds')
  expect(phone.actions.map(({ action }) => action)).not.toContain('exitsApp')
})

test.each([
  ['no answer', () => failNext('/user/login', { lost: true }), '未登录'],
  ['a refusal', () => failNext('/user/login', { code: 401, msg: '暂停注册' }), '暂停注册'],
  ['a login without a token', () => answerNext('/user/login', { id: 1, accountSource: 3 }), '未登录'],
])('%s leaves the visitor where he is, told so, and free to try again', async (_case, prepare, message) => {
  await prepare()
  expect(await visitorLogin('isNewUser')).toBe(false)
  await expect.element(page.getByText(message)).toBeVisible()
  expect([localStore.get('token'), localStore.get('isGuide'), path()]).toEqual([null, null, '/guide'])
  // The flag of a login under way is removed even after a failure; otherwise this second try would
  // give false at once.
  expect(await visitorLogin('noNavigater')).toBe(true)
  expect(path()).toBe('/guide')
})

test('who has logged in while the answer was on its way stays so', async () => {
  const release = await holdNext('/user/login')
  const visitor = visitorLogin('noNavigater')
  // The token changes from none to "own" while the request waits. The late answer is then dropped
  // before anything of it is stored.
  localStore.set('token', 'own')
  await release()
  expect([await visitor, localStore.get('token'), localStore.get('noLoginId')]).toEqual([true, 'own', null])
})
