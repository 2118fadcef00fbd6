/*
 * Drives the login screens in a real browser, with a simulated phone where its entries matter, and
 * checks what a login, a log-out or a refusal does to the account, its token and the phone's
 * reminders. The tests about entries pick the phone first, then sign somebody in and create the
 * same reminder, so that its entries exist before the account changes. Afterwards they compare
 * counts or ids with those noted before. Much of this happens after the click that starts it, so
 * results are polled with `vi.waitFor` or `expect.element`.
 */
import { beforeEach, expect, test, vi } from 'vitest'
import { page } from 'vitest/browser'
import { $read } from '@/shell/backend/http.ts'
import { accountId, isRegistered } from '@/shell/user/loginState.ts'
import { leaveAccount } from '@/shell/login/leaveAccount.ts'
import { createRemind } from '@/shell/records/remindCreation.ts'
import { $routPush, $routReplace, router } from '@/shell/navigation/router.ts'
import { localStore, sessionFlags } from '@/shell/state/storage.ts'
import {
  expireLogin,
  failNext,
  holdNext,
  lastSmsCode,
  signInRegistered,
  signInVisitor,
} from '../../../tests/setup/account.ts'
import { hostedBy } from '../../../tests/setup/phone.ts'
import { openScreen } from '../../../tests/setup/openScreen.ts'

const button = (name: string) => page.getByRole('button', { name, exact: true })
const path = () => router.currentRoute.value.path
/**
 * Two times a day, hence the counts below: with `remindWay` '3' this one reminder puts 2 entries
 * on the phone, and with '2,3' it makes 4, two in the calendar and two reminders.
 */
const pill = {
  medicineName: '钙片',
  takeTime: '08:00;20:00',
  remindTime: '2026-01-01',
  remindWay: '3',
  dose: '1',
  unit: '片',
}

// The flag lives in session storage, so one set during a test would still be there for the next.
beforeEach(() => sessionFlags.remove('noLogin'))

/**
 * Logs in by SMS code from whatever account is in use. It returns right after the last click, not
 * when the login is done, so callers have to wait for an effect such as the new path.
 */
async function logIn(phone: string) {
  await openScreen('/loginSelect')
  await page.getByLabelText('手机号').fill(phone)
  await button('获取验证码').click()
  // The code exists only once the request has been answered; reading it straight after the click
  // could find none, or fill in nothing.
  await vi.waitFor(async () => expect(await lastSmsCode(phone)).toBeTruthy())
  await page.getByLabelText('验证码').fill((await lastSmsCode(phone))!)
  await button('登录').click()
}

test('a visitor who logs in with a new number keeps his reminders, and nothing rings twice', async () => {
  const phone = hostedBy('HOM')
  const visitor = await signInVisitor()
  await createRemind('/remind/addRemind', pill as never, true)
  const held = phone.reminders.length
  expect(held).toBe(2)
  // Makes an 11-digit number that differs for each visitor: id 42 becomes 13700000042. A number
  // used before would lead to an existing account instead of a new one.
  await logIn(`137${String(visitor.id).padStart(8, '0')}`)
  await vi.waitFor(() => expect(path()).toBe('/remindMeds'))
  // A registered account and no visitor id left: the visitor has become this account, rather than
  // living on beside it.
  expect([isRegistered(), localStore.get('noLoginId')]).toEqual([true, null])
  expect(await $read('/remind/getRemindList1')).toMatchObject([{ medicineName: '钙片' }])
  // Still 2. Had the login written the entries again without removing the old ones, there would be
  // 4.
  expect(phone.reminders).toHaveLength(held)
})

test('after a log-out the phone is silent; the next login has it remind again, with new entries', async () => {
  const phone = hostedBy('HOM')
  const user = await signInRegistered()
  await createRemind('/remind/addRemind', pill as never, true)
  // Ids, because the count is 2 both before the log-out and after the next login and could not
  // tell new entries from old ones.
  const before = phone.reminders.map(({ id }) => id)
  await leaveAccount()
  await vi.waitFor(() => expect(phone.reminders).toEqual([]))
  expect([path(), localStore.get('token')]).toEqual(['/login', null])

  await logIn(user.phone!)
  await vi.waitFor(() => expect(phone.reminders).toHaveLength(2))
  expect(phone.reminders.some(({ id }) => before.includes(id))).toBe(false)
  // The stored reminder has to name the new entries, joined by a comma in the phone's order; with
  // the old ids it would point to entries that are gone. Polled, as the phone may have them before
  // the account does.
  await vi.waitFor(async () =>
    expect((await $read('/remind/getRemindList1'))?.[0]?.localhostId).toBe(phone.reminders.map(({ id }) => id).join()),
  )
})

test('who renews an expired login keeps the entries that his phone has', async () => {
  const phone = hostedBy('IOS')
  const user = await signInRegistered()
  await createRemind('/remind/addRemind', { ...pill, remindWay: '2,3' } as never, true)
  // Calendar entries come first, so `before.slice(0, 2)` below holds exactly the ids expected in
  // `calendarId`.
  const idsOf = () => [...phone.calendar, ...phone.reminders].map(({ id }) => id)
  const before = idsOf()
  expect(before).toHaveLength(4)
  await expireLogin()
  await logIn(user.phone!)
  await vi.waitFor(() => expect(path()).toBe('/remindMeds'))
  expect(await $read('/remind/getRemindList1')).toMatchObject([{ calendarId: before.slice(0, 2).join() }])
  // The same ids in the same order, so nothing was removed and written anew, unlike after a
  // log-out.
  expect(idsOf()).toEqual(before)
})

test('another person finds neither the entries nor the drafts of the last one', async () => {
  const phone = hostedBy('HOM')
  // The other person is registered first, because the second sign-in then takes his place as the
  // account in use. Only his phone number and id are needed later.
  const other = await signInRegistered()
  await signInRegistered()
  await createRemind('/remind/addRemind', pill as never, true)
  // This draft is kept on the phone and not with the account, so a change of account has to clear
  // it explicitly.
  localStore.writeJson('medicineHistoryRecord', ['钙片'])
  await logIn(other.phone!)
  await vi.waitFor(() => expect(phone.reminders).toEqual([]))
  expect([String(accountId()), localStore.readJson('medicineHistoryRecord')]).toEqual([String(other.id), undefined])
  await expect.element(page.getByText('原来账号的1种提醒已从这台手机移除', { exact: true })).toBeVisible()
  await button('确认').click()
})

test('a touched tag replaces a registered user only when he agrees', async () => {
  const phone = hostedBy('HOM')
  const user = await signInRegistered()
  await createRemind('/remind/addRemind', pill as never, true)
  await openScreen('/remindMeds')
  // Goes home first, so that the login screen is mounted anew and its `onMounted` starts the
  // Huawei login again. `times` is the total of requests so far, as `phone.actions` keeps the
  // earlier ones. The answer is delivered only after the request is seen, when the callback for it
  // is installed.
  const touchTag = async (times: number) => {
    await $routReplace('/remindMeds')
    await $routPush('/loginSelect?huaweiLogin=huaweiLogin')
    await vi.waitFor(() => expect(phone.actions.filter(({ action }) => action === 'huaweiLogin')).toHaveLength(times))
    phone.deliver()
  }
  await touchTag(1)
  await expect.element(page.getByRole('dialog')).toHaveTextContent(/换成华为账号“华为用户”/)
  await button('不换').click()
  await expect.element(page.getByRole('dialog')).not.toBeInTheDocument()
  // Refusing must leave both the account and its 2 entries alone, although the shell has already
  // answered.
  expect([accountId(), phone.reminders.length]).toEqual([String(user.id), 2])

  await touchTag(2)
  await button('换账号').click()
  await vi.waitFor(() => expect(accountId()).not.toBe(String(user.id)))
  await vi.waitFor(() => expect(phone.reminders).toEqual([]))
  await button('确认').click()
})

test('a touched tag takes a visitor to another account only when he agrees, if he has reminders', async () => {
  const phone = hostedBy('HOM')
  const visitor = await signInVisitor()
  // The reminder is what brings up the question: a visitor whose list is read as empty is logged
  // in without being asked.
  await createRemind('/remind/addRemind', pill as never, true)
  await openScreen('/loginSelect', { huaweiLogin: 'huaweiLogin' })
  await vi.waitFor(() => expect(phone.actions.some(({ action }) => action === 'huaweiLogin')).toBe(true))
  phone.deliver()
  await expect.element(page.getByRole('dialog')).toHaveTextContent(/如果以前用过，提醒不会带过去/)
  await button('不登录').click()
  await expect.element(page.getByRole('dialog')).not.toBeInTheDocument()
  expect([accountId(), phone.reminders.length]).toEqual([String(visitor.id), 2])
})

test('a refused login leaves everything as it was', async () => {
  const user = await signInRegistered()
  const token = localStore.get('token')
  await openScreen('/loginPassword')
  await page.getByLabelText('手机号码').fill(user.phone!)
  await page.getByLabelText('密码', { exact: true }).fill('wrong')
  await button('立即登录').click()
  await expect.element(page.getByText('手机号或密码错误')).toBeVisible()
  expect([localStore.get('token'), path()]).toEqual([token, '/loginPassword'])
  // The button is locked while a request runs; after a refusal it has to be free for another try.
  await expect.element(button('立即登录')).toBeEnabled()
})

test('who closes the login before its answer is there stays who he was', async () => {
  const other = await signInRegistered()
  await signInVisitor()
  const token = localStore.get('token')
  await openScreen('/loginSelect')
  await page.getByLabelText('手机号').fill(other.phone!)
  await button('获取验证码').click()
  await vi.waitFor(async () => expect(await lastSmsCode(other.phone!)).toBeTruthy())
  await page.getByLabelText('验证码').fill((await lastSmsCode(other.phone!))!)
  // Held only now, with the code already filled in, so that just the login itself stays
  // unanswered.
  const release = await holdNext('/user/verificationLogin')
  await button('登录').click()
  // Proves that the request is under way before the screen is closed.
  await expect.element(button('请稍候…')).toBeVisible()
  await button('关闭').click()
  await vi.waitFor(() => expect(path()).toBe('/remindMeds'))
  await release()
  // Nothing visible marks an ignored answer. The half second gives a late one time to do harm;
  // without it the token would be compared too early and the test would pass regardless.
  await new Promise((resolve) => setTimeout(resolve, 500))
  expect(localStore.get('token')).toBe(token)
})

test('a phone without a Back key has a way back from the login', async () => {
  await signInVisitor()
  await openScreen('/login')
  await button('关闭').click()
  await vi.waitFor(() => expect(path()).toBe('/remindMeds'))
})

// Both refusals carry the same `msg`, but only 401 shows it. With 1005 the general text appears
// and a countdown stands where the button was.
test.each([
  { code: 401, isFree: true },
  { code: 1005, isFree: false },
])('after a refusal ($code) a code for a new account can be asked for at once: $isFree', async ({ code, isFree }) => {
  await signInVisitor()
  await openScreen('/registeringAccount')
  await page.getByLabelText('手机号码').fill('13700000001')
  await failNext('/user/getRegisterCode', { code, msg: '该手机号已注册' })
  await button('获取验证码').click()
  await expect.element(page.getByText(code === 401 ? '该手机号已注册' : '操作失败，请重试')).toBeVisible()
  await expect.element(isFree ? button('获取验证码') : page.getByRole('timer')).toBeVisible()
})

test('without a network a code can be asked for again at once', async () => {
  await signInVisitor()
  await openScreen('/loginSelect')
  await page.getByLabelText('手机号').fill('13700000001')
  const network = vi.spyOn(navigator, 'onLine', 'get').mockReturnValue(false)
  await button('获取验证码').click()
  await expect.element(page.getByText('网络不可用，请检查你的网络设置')).toBeVisible()
  await expect.element(button('获取验证码')).toBeVisible()
  // Otherwise the browser would go on reporting no network to whatever runs next in this page.
  network.mockRestore()
})
