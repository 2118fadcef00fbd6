/*
 * Follows an account from phone to phone: the backend is filled first, then the application runs
 * in a simulated shell, and the calendar and reminders of that phone are compared with what the
 * plans call for. `newPatient` leaves ids of an earlier phone on the server, so a test can see
 * whether the new phone has replaced them. The later tests log out, with and without a network,
 * and look at what remains in the phone and on the screen. Much of this goes on after the screen
 * has changed, so such results are polled for.
 */
import type { Page } from 'playwright-core'
import { expect, test } from 'vitest'
import type { ShellName } from '../../src/contract/native.ts'
import type { Remind } from '../../src/contract/remind.ts'
import { api } from '../setup/api.ts'
import { logIn } from '../setup/logIn.ts'
import { newLogin, openApp } from '../setup/openApp.ts'
import type { Opening } from '../setup/openApp.ts'

const button = (page: Page, name: string) => page.getByRole('button', { name, exact: true })
const isHome = (page: Page) => page.waitForURL((url) => url.hash.startsWith('#/remindMeds'))

const drink = '多喝水，少生病'

/**
 * Runs inside the page. A reminder's title carries its dose after a colon, which is cut off so
 * that both lists hold plain names. Duplicates stay, because a plan with two times makes two
 * entries.
 */
const entriesOf = (page: Page) =>
  page.evaluate(() => ({
    calendar: window.sandboxPhone.calendar.map(({ title }) => title).sort(),
    reminders: window.sandboxPhone.reminders.map(({ title }) => title.replace(/:.*/, '')).sort(),
  }))

/** Somebody with reminders of every kind. His last phone, an iPhone, has stored its own ids. */
async function newPatient() {
  const { token, phone } = (await newLogin({ registered: true })) as { token: string; phone: string }
  const [self] = await api<[{ id: number }]>(token, '/remind/takeUserList')
  const member = { nickName: '宝宝', avatar: '1', birthday: '2022-01-01', userCategory: 1 }
  const child = await api<{ id: number }>(token, '/remind/addTakeUser', member)
  // Ids that mean nothing in the phone under test; they have to be replaced or cleared.
  const ids = { calendarId: '7', localhostId: 'IOS-9' }
  // `fields` is spread last, so each plan below states only how it differs from one at 08:00 and
  // 20:00.
  const add = (medicineName: string, fields: Partial<Remind>) => {
    const plan = {
      takeTime: '08:00;20:00',
      dose: '1',
      unit: '片',
      takeUser: self.id,
      remindTime: '2025-01-06',
      remindWay: '2,3',
      ...ids,
    }
    return api<Remind>(token, '/remind/addRemind', { medicineName, ...plan, ...fields })
  }
  await add('降压药', {})
  // Every other day: expected in the calendar, but not among the phone's own reminders.
  await add('隔天的药', { takeTime: '12:00', repeatFrequency: 1 })
  await add('孩子的药', { takeTime: '09:00', takeUser: child.id })
  // An alarm can't be carried over, so this plan appears in neither list, and the user is told its
  // name instead.
  await add('闹钟的药', { remindWay: '1', calendarId: '', localhostId: '' })
  // This plan has ended and the next one is paused, so neither may leave anything in the phone.
  await add('吃完的药', { remindTimeEnd: '2025-02-01' })
  const { id } = await add('暂停的药', {})
  await api(token, '/remind/pauseToggle', { id })
  // Two times, but with the check list "1;0" a single entry is expected.
  await api(token, '/drink/addDrink', { drinkTime: '10:00;15:00', drinkTimeCheckList: '1;0', remindWay: '2;3', ...ids })
  // Reads what the server holds now for the plan with two times. A phone that took it over has
  // stored two ids, and one that may not notify leaves none. The old "IOS-9" alone would count as
  // one and so fail in both cases.
  const localIds = async () =>
    (await api<Remind[]>(token, '/remind/getRemindList1')).find(({ medicineName }) => medicineName === '降压药')
      ?.localhostId ?? ''
  return { token, phone, localIds }
}

/**
 * Both lists stand in the order that sort() gives, by character code; a name added here has to
 * keep to it.
 */
const inCalendar = [drink, '孩子的药', '降压药', '降压药', '隔天的药']
const inPhone = [drink, '孩子的药', '降压药', '降压药']

// The calendar must come out the same in all three cases. Only the phone that may not notify ends
// without reminders of its own, and its message has to say why.
test.each<{ shell: ShellName; what: string; opening?: Opening; reminders: string[]; notice?: string }>([
  { shell: 'HOM', what: 'a new phone', reminders: inPhone },
  {
    shell: 'Android',
    what: 'a phone that may not notify',
    opening: { phone: { notifications: 'denied' } },
    reminders: [],
    notice: '没有通知权限',
  },
  {
    shell: 'OpenHarmony',
    what: 'a slow phone whose page is loaded anew',
    opening: { answers: { addLocalReminder: 'late' } },
    reminders: inPhone,
  },
])(
  '$what reminds as the old one did, or says what it can’t ($shell)',
  async ({ shell, opening, reminders, notice = '' }) => {
    const { phone, localIds } = await newPatient()
    // The phone starts with a visitor's login, and the patient logs in over it.
    const page = await openApp({ shell, path: '/login', stored: await newLogin(), ...opening })
    await logIn(page, phone)
    await page.getByText('是否同步日历到本设备?').waitFor()
    await button(page, '继续').tap()
    await isHome(page)
    // Applies to the slow phone only. The reload has to fall between asking for a reminder and its
    // answer, so the test first waits for the note of what was asked. The phone then answers
    // normally, and the question about the calendar is answered once more.
    if (opening?.answers) {
      // The calendar has answered: what it made without a word nobody could take out again.
      await expect.poll(() => page.evaluate(() => localStorage.askedOfPhone)).toMatch(/^{"local":/)
      await page.evaluate(() => window.sandboxPhone.answers('addLocalReminder', 'usual'))
      await page.reload()
      await button(page, '继续').tap()
    }
    const told = page.getByText('系统闹钟不会跟着账号走，请重新设置：闹钟的药')
    await told.waitFor()
    // Where a case names no notice this is the empty text, which any message contains.
    expect(await told.textContent()).toContain(notice)
    expect(await entriesOf(page)).toEqual({ calendar: inCalendar, reminders })
    // Without ids the server reminds.
    expect((await localIds()).split(',').filter(Boolean)).toHaveLength(reminders.length ? 2 : 0)
  },
)

// No login is stored in the page, so it has to come from the shell. The new ids have three digits,
// so the old "IOS-9" can't pass for one of them.
test('installed anew, with a login that only the shell has kept, the application reminds by itself again', async () => {
  const { token, localIds } = await newPatient()
  const page = await openApp({ shell: 'IOS', phone: { token } })
  await expect.poll(async () => (await entriesOf(page)).reminders).toEqual(inPhone)
  await expect.poll(localIds).toMatch(/^IOS-\d{3},IOS-\d{3}$/)
  // The calendar has kept its entries.
  expect((await entriesOf(page)).calendar).not.toContain('降压药')
})

// Logging out must empty both lists, and the next person's login must not fill them again. When
// the first one returns, both fill up without a question being answered.
test('after a log-out the phone is silent for the next person, and reminds the first one when he is back', async () => {
  const { phone } = await newPatient()
  const other = await newLogin({ registered: true })
  const page = await openApp({ shell: 'IOS', path: '/login', stored: await newLogin() })
  await logIn(page, phone)
  await button(page, '继续').tap()
  await button(page, '确认').tap()
  await page.getByRole('button', { name: '我的' }).tap()
  await page.getByRole('button', { name: '我的档案' }).tap()
  await button(page, '退出登录').tap()
  // The wait is set up before the tap that causes the reload; started afterwards, it could miss
  // the event.
  const reloaded = page.waitForEvent('load')
  await button(page, '确认').tap()
  await reloaded
  expect(await entriesOf(page)).toEqual({ calendar: [], reminders: [] })

  await logIn(page, other.phone!)
  await page.getByText('今天没有要吃的药').waitFor()
  expect(await entriesOf(page)).toEqual({ calendar: [], reminders: [] })

  await page.evaluate(() => window.sandboxPhone.tapCard('/login'))
  await logIn(page, phone)
  await page.getByText('降压药').first().waitFor()
  await expect.poll(() => entriesOf(page)).toEqual({ calendar: inCalendar, reminders: inPhone })
})

// The stored values tell of an earlier user but hold no token. The reload shows that merely
// standing at the login screen makes nobody a visitor: there is still no token until the button
// for looking around is tapped.
test.each<ShellName>(['Android', 'IOS'])(
  'whoever has logged out is asked to log in at the next start, and is a visitor only if he wants to be (%s)',
  async (shell) => {
    const page = await openApp({ shell, stored: { isGuide: 'true', loginUser: '5' } })
    await button(page, '手机验证码登录').waitFor()
    await page.reload()
    await button(page, '手机验证码登录').waitFor()
    expect(await page.evaluate(() => localStorage.getItem('token'))).toBeNull()
    await button(page, '不登录，先看看').tap()
    await page.getByText('今天没有要吃的药').waitFor()
  },
)

test('who logs out without a network gets to the login screen, and the page stays', async () => {
  const page = await openApp({
    shell: 'Android',
    path: '/accountDetails',
    stored: await newLogin({ registered: true }),
  })
  await button(page, '退出登录').waitFor()
  // Loading has to be over before the network goes, or the page itself would be incomplete.
  await page.waitForLoadState('networkidle')
  await page.context().setOffline(true)
  await button(page, '退出登录').tap()
  await button(page, '确认').tap()
  await page.getByText('没能读取提醒列表').waitFor()
  await button(page, '确认').tap()
  await button(page, '账号密码登录').waitFor()
  // A late reload or change of screen would fail without a network, so the button is looked for
  // again after a while.
  await page.waitForTimeout(1500)
  await button(page, '账号密码登录').waitFor()
})
