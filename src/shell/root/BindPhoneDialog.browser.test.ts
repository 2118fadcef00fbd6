/*
 * Takes a visitor through the prompt to bind a phone number, against a backend that the account
 * helpers can ask for the last code or make fail. Each test signs in a visitor on /my, and
 * `openPrompt` fills the store before it renders the dialog. The results are read from the route,
 * the store and the local storage, where `noLoginId` is the visitor's id.
 */
import { beforeAll, beforeEach, expect, test, vi } from 'vitest'
import { page } from 'vitest/browser'
import { render } from 'vitest-browser-vue'
import { failNext, lastSmsCode, signInVisitor } from '../../../tests/setup/account.ts'
import { installRoutes, router } from '../navigation/router.ts'
import { localStore } from '../state/storage.ts'
import { AppStore, useAppStore } from '../state/store.ts'
import type { RegisterData } from '../state/store.ts'
import BindPhoneDialog from './BindPhoneDialog.vue'

const path = () => router.currentRoute.value.fullPath
const button = (name: string) => page.getByRole('button', { name })
const field = (name: string) => page.getByRole('textbox', { name })
/**
 * A random 0.48217309561 gives 138 and then 48217309, eleven digits. With a number of its own, a
 * test finds no code that was sent for another.
 */
const newPhone = () => `138${String(Math.random()).slice(2, 10)}`

beforeAll(() =>
  installRoutes(
    ['/my', '/login', '/addReminder', '/userAgreement'].map((path) => ({ path, component: { template: '<p />' } })),
  ),
)
beforeEach(async () => {
  Object.assign(useAppStore(), new AppStore())
  await signInVisitor()
  await router.push('/my')
})

/**
 * The data is merged over the store's defaults, so a test names only what matters to it. The store
 * is returned for the checks afterwards.
 */
function openPrompt(data: Partial<RegisterData>) {
  const store = useAppStore()
  store.setRegisterData(data)
  store.setBindTouch(true)
  render(BindPhoneDialog, { global: { plugins: [router] } })
  return store
}

test('a visitor who binds his number is registered and goes on to where he wanted', async () => {
  const store = openPrompt({ mode: 'interrupt', routePath: '/addReminder?fromroute=healthCalendar' })
  const phone = newPhone()
  await button('注册账号，长期使用').click()
  await field('手机号').fill(phone)

  await button('发送验证码').click()
  await expect.element(page.getByText('请勾选我已阅读并同意', { exact: true })).toBeVisible()
  // Without the tick in the checkbox the button only shows the message, and no code has gone out.
  expect(await lastSmsCode(phone)).toBeUndefined()

  await page.getByRole('checkbox').click()
  await button('发送验证码').click()
  // A second may pass before the text is read, so 59 will do as well as 60.
  await expect.element(page.getByText(/^(60|59)秒后重试$/)).toBeVisible()

  await field('验证码').fill('1')
  await button('确认').click()
  await expect.element(page.getByText('验证码错误')).toBeVisible()
  // A wrong code changes nothing: the visitor's id is still there for another try.
  expect(localStore.get('noLoginId')).not.toBeNull()

  await field('验证码').fill((await lastSmsCode(phone))!)
  await button('确认').click()
  await vi.waitFor(() => expect(path()).toBe('/addReminder?fromroute=healthCalendar'))
  expect(store.bindTouch).toBe(false)
  expect(store.bindRefreshTick).toBe(1)
  // The wanted path has been used and is cleared, so a later prompt does not lead there again.
  expect(store.registerData).toMatchObject({ mode: 'entry', routePath: '' })
  expect([localStore.get('phone'), localStore.get('loginCheckFlag'), localStore.get('noLoginId')]).toEqual([
    phone,
    'Y',
    null,
  ])
})

test("the visitor's id stays until the registered account is known", async () => {
  const store = openPrompt({})
  const phone = newPhone()
  await button('注册账号，长期使用').click()
  await field('手机号').fill(phone)
  await page.getByRole('checkbox').click()
  await button('发送验证码').click()
  // The code exists only when the backend has handled the request, so this waits before it is
  // typed in.
  await expect.poll(() => lastSmsCode(phone)).toBeDefined()
  await field('验证码').fill((await lastSmsCode(phone))!)
  // Set just before confirming, so that the failure hits the reading of the account and not an
  // earlier request. The binding itself succeeds and the tick still rises to 1, but the id has to
  // stay.
  await failNext('/remind/getCurrentUserT', { status: 500 })
  await button('确认').click()
  await vi.waitFor(() => expect(store.bindRefreshTick).toBe(1))
  expect(localStore.get('noLoginId')).not.toBeNull()
})

test('who goes on as a visitor gets what he wanted, once', async () => {
  const callback = vi.fn()
  const store = openPrompt({ mode: 'interrupt', callback })
  await button('暂不登录').click()
  expect(callback).toHaveBeenCalledOnce()
  // The callback is removed after its one call, so that nothing can run it a second time.
  expect(store.registerData.callback).toBeUndefined()
  expect([store.bindTouch, path()]).toEqual([false, '/my'])
})

test('who has an account goes to log in and nowhere else', async () => {
  const store = openPrompt({ routePath: '/addReminder' })
  await button('我有账号，回到它').click()
  await vi.waitFor(() => expect(path()).toBe('/login'))
  // The path is dropped: after logging in he is not taken to /addReminder.
  expect(store.registerData.routePath).toBe('')
})

test('reading an agreement keeps what was typed', async () => {
  openPrompt({})
  await button('注册账号，长期使用').click()
  await field('手机号').fill('138')
  await button('《用户协议》').click()
  // Proves that the field was really gone, so the 138 found after going back was kept elsewhere
  // than in the visible field.
  await expect.element(field('手机号')).not.toBeInTheDocument()
  router.back()
  await expect.element(field('手机号')).toBeVisible()
  await expect.element(field('手机号')).toHaveValue('138')
})
