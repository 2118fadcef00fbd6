/*
 * Checks the frame around the screens: which screen a start leads to, where the login comes from,
 * how invitations and Back behave, and what happens when code loads late or not at all. A start is
 * shaped by what the browser has stored, what the shell keeps and how the shell answers, and each
 * test sets these through openApp. Results are read from the address, from local storage and from
 * the list of actions that the sandbox phone was asked for. Several tests reload the page, because
 * a start is the thing they examine.
 */
import { expect, test } from 'vitest'
import type { Page } from 'playwright-core'
import type { ShellName } from '../../src/contract/native.ts'
import { shells } from '../../sandbox/phone/shells.ts'
import { newLogin, openApp } from '../setup/openApp.ts'

/**
 * A string must equal the whole hash, so "/my" does not accept "#/my?time=1". A pattern is tested
 * against the hash with its leading "#".
 */
const at = (page: Page, path: string | RegExp) =>
  page.waitForURL((url) => (typeof path === 'string' ? url.hash === `#${path}` : path.test(url.hash)))
const tab = (page: Page, name: string) => page.getByRole('button', { name, exact: true })
/**
 * Names of all actions that the phone has recorded so far, in order; it is a snapshot and does not
 * wait.
 */
const sent = (page: Page) => page.evaluate(() => window.sandboxPhone.actions.map(({ action }) => action))
const stored = (page: Page, key: string) => page.evaluate((name) => localStorage.getItem(name), key)
const invitation = { chesetId: 7, createBy: 1, name: '%E6%84%9F%E5%86%92', username: '%E5%A6%88%E5%A6%88' }

// The undefined case is a plain browser without a shell.
test.each([undefined, ...shells])('a first start in %s leads to the welcome guide', async (shell) => {
  const page = await openApp({ shell })
  await at(page, '/guide')
  expect(await stored(page, 'token')).toBeNull()
})

test('an iOS shell that never answers does not keep the guide back', async () => {
  const page = await openApp({ shell: 'IOS', answers: { getNativeToken: 'never' } })
  await at(page, '/guide')
})

// Each shell is tried with its usual answer, and one of them again with an answer that comes as a
// promise. The token sits in the shell alone, so finding it in local storage shows that it was
// fetched.
test.each([...shells.map((shell) => [shell, 'usual'] as const), ['OpenHarmony', 'promise'] as const])(
  'a token that %s keeps opens the home tab (answer: %s)',
  async (shell, way) => {
    const { token } = await newLogin()
    const page = await openApp({ shell, phone: { token }, answers: { getNativeToken: way } })
    await at(page, '/remindMeds')
    expect(await stored(page, 'token')).toBe(token)
  },
)

test('a login that the shell tells late leaves nothing ringing that was set as a visitor', async () => {
  const { token } = await newLogin({ registered: true })
  const page = await openApp({
    shell: 'IOS',
    phone: { token },
    answers: { getNativeToken: 'late' },
    stored: { isGuide: 'true', isViewSelect: 'true' },
  })
  // The visitor's id must exist first, because the entry prepared below is to belong to that
  // account.
  await expect.poll(() => stored(page, 'noLoginId')).toBeTruthy()
  await page.evaluate(() => {
    const localhostId = window.sandboxPhone.leaveReminder('钙片:1片', '08:00')
    // The record ties the medicine to the reminder just left on the phone through its id. With
    // that the app can find and remove it when the account changes.
    const held = { kind: 'remind', id: 1, marks: { medicineName: '钙片' }, calendarId: '', localhostId, madeFor: '' }
    localStorage.setItem('heldEntries', JSON.stringify([{ ...held, account: localStorage.getItem('noLoginId') }]))
    // Only now does the held-back token arrive, after the visitor has something that rings.
    window.sandboxPhone.deliver()
  })
  await page.getByText(/不会再响.*请重新添加：钙片/).waitFor()
  // The message alone would not be enough: the reminder itself must be gone from the phone.
  expect(await page.evaluate(() => window.sandboxPhone.reminders.length)).toBe(0)
  expect(await stored(page, 'token')).toBe(token)
})

test('who comes back with an expired login that only the shell has kept is offered to log in', async () => {
  const page = await openApp({ shell: 'IOS', phone: { token: 'of last year' }, stored: { isViewSelect: 'true' } })
  await tab(page, '去登录').tap()
  await at(page, '/login')
})

test('who has seen the guide and has no login gets a visitor account, which the shell keeps as well', async () => {
  // The stored token is the word "undefined", which must count as no login at all.
  const page = await openApp({ shell: 'Android', stored: { isGuide: 'true', token: 'undefined' } })
  await at(page, '/remindMeds')
  const token = await stored(page, 'token')
  expect(token).toMatch(/^[\da-f-]{36}$/)
  // The same token must be in the shell, or browser and shell would stand for two accounts.
  expect(await page.evaluate(() => window.sandboxPhone.settings.token)).toBe(token)
})

test.each(['Android', 'IOS'] as const)(
  'an %s shell that lacks every action, and broken stored values, stop no start',
  async (shell) => {
    // Texts that break off or are no JSON at all; a start that parses one of them unguarded would
    // stop there.
    const broken = { voiceSet: '{', inviteResult: '[', userList: 'x', todayPlantClockIn_: '{', userAgent: '' }
    const page = await openApp({ shell, stored: { isGuide: 'true', ...broken }, mayFail: true })
    await at(page, '/remindMeds')
    // An init script runs before the page's own scripts on each load, so it takes effect with the
    // reload below.
    await page.addInitScript(() => {
      // The bridges exist but offer no action, which is harder on the app than a missing bridge: a
      // check for the object alone passes.
      const bare = { AndroidWebView: {}, webkit: { messageHandlers: {} } }
      // The empty setter swallows later assignments. Without it, strict code that assigns to the
      // name would throw, and a plain value could be replaced by the working bridge.
      for (const [name, value] of Object.entries(bare))
        Object.defineProperty(window, name, { get: () => value, set() {} })
    })
    // With the token removed, one that appears after the reload must come from the new start.
    await page.evaluate(() => localStorage.removeItem('token'))
    await page.reload()
    await expect.poll(() => stored(page, 'token')).toBeTruthy()
  },
)

test('a page that the shell opens by itself asks for no login and follows no link', async () => {
  const phone = { token: 'from-the-shell', link: { type: 'case', ...invitation } }
  const page = await openApp({ shell: 'Android', path: '/water', phone })
  // The absence of actions means something only once the screen is up, so this wait comes before
  // the list is read.
  await page.getByRole('main').waitFor()
  const actions = await sent(page)
  expect(actions).toContain('getDeviceInfo')
  expect(actions).not.toContain('getDosivaToken')
  expect(actions).not.toContain('getSchemeParamesCallback')
  await at(page, '/water')
})

test.each([true, false])(
  'from such a page the way leads home with the login that the shell keeps (%s), else to the guide',
  async (isKept) => {
    // The page starts without a stored login; an empty token in the shell stands for having none
    // there either.
    const page = await openApp({
      shell: 'Android',
      path: '/water',
      phone: { token: isKept ? (await newLogin()).token : '' },
    })
    await page.getByRole('button', { name: '关闭' }).tap()
    await at(page, isKept ? '/remindMeds' : '/guide')
  },
)

test.each<{ shell: ShellName; type: string; path: string; name: string }>([
  { shell: 'Android', type: 'case', path: '/medicalRecord', name: '诊籍' },
  { shell: 'HOM', type: 'chest', path: '/virtualMedicine', name: '药箱' },
  { shell: 'IOS', type: 'takeUser', path: '/remindMeds', name: '提醒' },
])('an invitation of type $type opens its tab on $shell', async ({ shell, type, path, name }) => {
  const page = await openApp({ shell, stored: await newLogin(), phone: { link: { type, ...invitation } } })
  // An invitation adds a time to the address, while a tap on the tab leads to the bare path. That
  // is how the two can be told apart here.
  await at(page, new RegExp(`^#${path}\\?time=\\d+$`))
  expect(JSON.parse((await stored(page, 'inviteResult'))!)).toMatchObject({ type, chesetId: 7 })
  await expect.poll(() => tab(page, name).getAttribute('aria-current')).toBe('page')

  // The question of the tab lies over the bar until it is answered.
  if (type !== 'case') await tab(page, '拒绝').tap()
  await tab(page, name).tap()
  // Back on the bare path, so that the time in the address after the next link can only come from
  // that link.
  await at(page, path)
  // The later key wins over the one that was spread in, so this is an invitation to chest 8
  // instead of 7.
  await page.evaluate((link) => window.sandboxPhone.openLink(link), { type, ...invitation, chesetId: 8 })
  await at(page, new RegExp(`^#${path}\\?time=\\d+$`))
})

test('an invitation opens its tab once, and waits for a form that is being filled in', async () => {
  const page = await openApp({ shell: 'Android', stored: await newLogin() })
  await at(page, '/remindMeds')
  // The link is built in the test and passed in, as the page cannot see these constants. The given
  // id replaces the 7 of the shared invitation.
  const openLink = (chesetId: number) =>
    page.evaluate((link) => window.sandboxPhone.openLink(link), { type: 'chest', ...invitation, chesetId })
  await openLink(7)
  await at(page, /^#\/virtualMedicine/)

  await page.evaluate(() => window.sandboxPhone.tapCard('/addReminder'))
  await page.getByRole('heading', { name: '添加提醒' }).waitFor()
  await page.getByRole('switch', { name: '总览' }).tap()
  // This tap makes the form a changed one. It must not be torn away by an invitation, and leaving
  // it brings the question answered further down.
  await page.getByRole('button', { name: '药片', exact: true }).tap()
  // Number 7 was opened already; number 8 is new. Both arrive while the form is open, and 8 is the
  // one that must be kept.
  await openLink(7)
  await openLink(8)
  await page.getByText('收到一个邀请，离开本页后再为您打开').waitFor()
  await at(page, '/addReminder')
  // Leaving the form is what lets the waiting invitation through, once the changes are given up.
  await page.evaluate(() => history.back())
  await page.getByRole('button', { name: '放弃修改' }).tap()
  await at(page, /^#\/virtualMedicine\?time=\d+$/)
  expect(JSON.parse((await stored(page, 'inviteResult'))!)).toMatchObject({ chesetId: 8 })
})

test('an invited newcomer sees the guide first and keeps the invitation', async () => {
  const page = await openApp({ shell: 'HOM', phone: { link: { type: 'case', ...invitation } } })
  await at(page, '/guide')
  // Nothing is opened yet, but the invitation has to be in storage, or it would be lost by the
  // time the guide is done.
  expect(await stored(page, 'inviteResult')).toContain('case')
})

test('Back leaves the app on a tab and goes back elsewhere', async () => {
  // One that nobody knows would bring a question after some seconds, and Back would close that.
  const page = await openApp({ shell: 'HOM', stored: await newLogin() })
  await at(page, '/remindMeds')
  await tab(page, '我的').tap()
  await at(page, '/my')
  await page.evaluate(() => window.sandboxPhone.tapCard('/setting'))
  await at(page, '/setting')

  await page.evaluate(() => history.back())
  // The address changes before the screen: the tabs come with it.
  await tab(page, '我的').waitFor()
  await at(page, '/my')
  // The first Back was a step inside the app. This is checked before the second one, after which
  // the action is expected.
  expect(await sent(page)).not.toContain('exitsApp')
  await page.evaluate(() => history.back())
  await expect.poll(() => sent(page)).toContain('exitsApp')
  // Leaving is the shell's business; the address must still be that of the tab.
  await at(page, '/my')
})

test('an app closed in elder mode starts there, counts it once a day, and lets the user out', async () => {
  const page = await openApp({ stored: { token: 'anything', miniRemind: 'true' } })
  await at(page, '/elderMode')
  // The day of the first count is written during the start. Waiting for it keeps that write from
  // overwriting the old date set next.
  await expect.poll(() => stored(page, 'miniRemindTime')).toBeTruthy()
  await page.evaluate(() => localStorage.setItem('miniRemindTime', '2025-01-01'))
  // The wait is set up before the reload, since a request sent during loading could otherwise be
  // missed. Requests without a body count as no match.
  const counted = page.waitForRequest((request) => request.postData()?.includes('长辈模式') ?? false)
  await page.reload()
  await counted
  await page.getByRole('button', { name: '退出长辈模式' }).tap()
  await page.getByRole('button', { name: '退出', exact: true }).tap()
  await at(page, '/remindMeds')
})

test('a day whose doses are all taken shows its plant again after a restart', async () => {
  // The Swedish locale writes dates as year-month-day. The zone matters near midnight: 17:00 UTC
  // on 6 January is already 2025-01-07 in Shanghai.
  const date = new Date().toLocaleDateString('sv', { timeZone: 'Asia/Shanghai' })
  const taken = { isAllCompleted: true, view: 'list', plantData: { id: 3 } }
  // Two accounts have the same finished day, but only account 5 is logged in. Its view must change
  // to the plant, while that of account 6 stays a list.
  const page = await openApp({
    stored: {
      token: 'anything',
      loginUser: '5',
      todayPlantClockIn_5: JSON.stringify({ ...taken, date }),
      todayPlantClockIn_6: JSON.stringify({ ...taken, date }),
      recordList: 'stale',
    },
  })
  await at(page, '/remindMeds')
  expect(JSON.parse((await stored(page, 'todayPlantClockIn_5'))!)).toMatchObject({
    date,
    isAllCompleted: true,
    view: 'plant',
  })
  expect(JSON.parse((await stored(page, 'todayPlantClockIn_6'))!).view).toBe('list')
  expect(await stored(page, 'recordList')).toBeNull()
})

test('an expired login leads to the login screen and knows the way back', async () => {
  const page = await openApp({ stored: { token: 'anything' }, path: '/my' })
  // The answer is replaced only after the first load, so the login seems good until the reload,
  // when code 1001 marks it as expired.
  await page.route('**/api/user/getVersionList', (route) => route.fulfill({ json: { code: 1001 } }))
  await page.reload()
  await at(page, '/login?redirect=/my')
})

test('a newer app is offered until the user declines', async () => {
  const page = await openApp({ shell: 'Android', stored: { token: 'anything' }, phone: { version: '5.1.9' } })
  const dialog = page.getByRole('dialog', { name: '新版本更新' })
  await dialog.getByRole('button', { name: '立即升级' }).tap()
  // The dialog stays open after the upgrade was chosen, so it can still be declined in the next
  // step.
  expect(await sent(page)).toContain('downloadApp')
  await dialog.getByRole('button', { name: '暂不升级' }).tap()
  await dialog.waitFor({ state: 'hidden' })
  expect(await stored(page, 'updateVersion')).toBe('yes')
})

test('a page that the shell asks for during the start has a way back', async () => {
  const page = await openApp({ shell: 'HOM', stored: { token: 'anything' } })
  // A promise runs its function at once, so release already holds the real resolve before any
  // route can need it.
  let release = () => {}
  const held = new Promise<void>((resolve) => (release = resolve))
  // Scripts whose names begin with index, shared or rolldown load as usual and bring up the frame.
  // All others, the screens among them, wait for release.
  await page.route(/assets\/(?!index|shared|rolldown).*\.js/, (route) => held.then(() => route.continue()))
  await page.reload()
  await tab(page, '提醒').waitFor()
  // Called as the shell would call it, while the first screen is still held back.
  await page.evaluate(() => (window as unknown as { goPrivacyPolicy: () => void }).goPrivacyPolicy())
  release()
  await at(page, '/privacyPolicy')
  // The home tab never got to show, yet it must lie beneath the asked page so that there is
  // something to return to.
  await page.getByRole('button', { name: '返回' }).tap()
  await at(page, '/remindMeds')
})

test('the tab bar does not wait for the screen', async () => {
  const page = await openApp({ stored: { token: 'anything' } })
  await at(page, '/remindMeds')
  let release = () => {}
  const held = new Promise<void>((resolve) => (release = resolve))
  // Holds back just the script of this one screen; the rest of the app loads.
  await page.route(/assets\/RemindMeds.*\.js/, (route) => held.then(() => route.continue()))
  await page.reload()
  await tab(page, '提醒').waitFor()
  // Counting does not wait, so this sees the moment when the tab bar stands and the screen does
  // not.
  expect(await page.getByRole('main').count()).toBe(0)
  release()
  await page.getByRole('main').first().waitFor()
})

test('a first screen that does not load says so and can be tried again', async () => {
  const page = await openApp({ stored: { token: 'anything' }, mayFail: true })
  await at(page, '/remindMeds')
  await page.route(/assets\/(?!index|shared|rolldown).*\.js/, (route) => route.abort())
  await page.reload()
  await page.getByRole('heading', { name: '页面没有加载出来' }).waitFor()
  // The retry needs working requests. The pattern has to be the same as in the route above, or the
  // route would stay in force.
  await page.unroute(/assets\/(?!index|shared|rolldown).*\.js/)
  await page.getByRole('button', { name: '重试' }).tap()
  // The message must go away without another reload of the page, by the button alone.
  await page.getByRole('heading', { name: '页面没有加载出来' }).waitFor({ state: 'detached' })
  await tab(page, '提醒').waitFor()
})
