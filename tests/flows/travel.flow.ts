/*
 * Takes the time zone page through two journeys and checks the take times that the backend holds,
 * not those on the screen. The page changes the plans while the api helper reads them with the
 * same account's token. The steps build on each other, since each zone change meets the state that
 * the steps before it left. Berlin and New York have summer time, so their checks accept two
 * results.
 */
import type { Page } from 'playwright-core'
import { expect, test } from 'vitest'
import type { Remind } from '../../src/contract/remind.ts'
import { api } from '../setup/api.ts'
import { newLogin, openApp } from '../setup/openApp.ts'

/** Takes the phone of a page to other zones. */
async function travelling(page: Page): Promise<(timezoneId: string) => Promise<void>> {
  const session = await page.context().newCDPSession(page)
  return async (timezoneId) => {
    await session.send('Emulation.setTimezoneOverride', { timezoneId })
    // An emulated zone change raises no event by itself; the focus event stands for the user
    // coming back to the application.
    await page.evaluate(() => window.dispatchEvent(new Event('focus')))
  }
}

async function addPlan(token: string, medicineName: string, takeTime: string): Promise<number> {
  const [{ id: takeUser }] = await api<[{ id: number }]>(token, '/remind/takeUserList')
  const plan = { medicineName, takeTime, dose: '1', unit: '片', takeUser, remindTime: '2025-01-06', remindWay: '3' }
  return (await api<Remind>(token, '/remind/addRemind', plan)).id
}

test('take times follow a traveller abroad and come home with him, whatever is lost on the way', async () => {
  const login = await newLogin({ registered: true })
  const token = login.token!
  const ids = [await addPlan(token, '华法林', '08:00;23:30'), await addPlan(token, '碳酸钙片', '20:00')]
  // Looked up by id, so that the first entry belongs to the first plan, whatever order the list
  // has.
  const times = async () => {
    const reminds = await api<Remind[]>(token, '/remind/getRemindList1')
    return ids.map((id) => reminds.find((remind) => remind.id === id)!.takeTime)
  }

  const page = await openApp({
    shell: 'IOS',
    path: '/tzAdapter',
    stored: login,
    phone: { token },
    mayFail: true,
    travels: true,
  })
  const travelTo = await travelling(page)
  await page.getByText('无需平移（已在东八区）').waitFor()
  await travelTo('Europe/Berlin')
  await page.getByText(/^\+[67] 小时$/).waitFor()

  // The first answer is lost on the way, and the second reminder is refused.
  let requests = 0
  // The plans are updated in the order they were added. route.fetch lets the backend store the
  // first change before abort drops its answer; the second is answered here and never reaches the
  // backend.
  await page.route('**/api/remind/updateRemind', async (route) => {
    requests++
    if (requests === 2) return route.fulfill({ json: { code: 1005 } })
    await route.fetch()
    await route.abort()
  })
  await page.getByRole('button', { name: '开启适配' }).tap()
  await page.getByText('回国后回到这里关闭即可恢复').waitFor()
  // He has nobody at home with a phone of his own.
  expect(await page.getByText('家人手机上显示').count()).toBe(0)
  await page.getByRole('button', { name: '开启', exact: true }).tap()
  await page.getByText('1 条提醒调整失败，可稍后回到本页重试').waitFor()
  const [moved, refused] = await times()
  // With six hours added, 08:00 becomes 14:00 and 23:30 passes midnight to 05:30; in winter seven
  // give 15:00 and 06:30. The slots keep their order.
  expect(moved).toMatch(/^1[45]:00;0[56]:30$/)
  expect(refused).toBe('20:00')

  await page.unroute('**/api/remind/updateRemind')
  await page.getByRole('button', { name: '重新调整' }).tap()
  await page.getByText('已按当地时间对齐提醒').waitFor()
  expect((await times())[1]).toMatch(/^0[23]:00$/)

  await travelTo('Asia/Tokyo')
  await page.getByRole('button', { name: '按当前时区重新对齐' }).tap()
  await page.getByRole('button', { name: '确认' }).tap()
  await page.getByText('已按当前时区重新对齐').waitFor()
  // Tokyo is one hour ahead of home, so 08:00 gives 07:00: the shift starts from the home times,
  // not from Berlin's.
  expect(await times()).toEqual(['07:00;22:30', '19:00'])

  // Back at home the application is closed when only one of them has its own times again: the next start goes on.
  await travelTo('Asia/Shanghai')
  let isFirst = true
  // Requests after the first are neither continued nor aborted. They hang, which keeps the second
  // plan at 19:00 until the reload.
  await page.route('**/api/remind/updateRemind', (route) => {
    if (isFirst) void route.continue()
    isFirst = false
  })
  await page.getByRole('button', { name: '关闭适配' }).tap()
  await page.getByRole('button', { name: '关闭', exact: true }).tap()
  await expect.poll(times).toEqual(['08:00;23:30', '19:00'])
  await page.unroute('**/api/remind/updateRemind')
  await page.reload()
  await expect.poll(times, { timeout: 10_000 }).toEqual(['08:00;23:30', '20:00'])
  // The backend may hold the last time before the page has noted that it is off, so wait for that
  // before reloading again.
  await expect.poll(() => page.evaluate(() => localStorage.getItem('tzAdapterState'))).toContain('"on":false')
  await page.reload()
  await page.getByText('未开启').waitFor()
})

test('a phone and a tablet both follow the traveller, and the times are the first ones again', async () => {
  const login = await newLogin({ registered: true })
  await addPlan(login.token!, '华法林', '08:00;20:00')
  const times = async () => (await api<Remind[]>(login.token!, '/remind/getRemindList1'))[0]!.takeTime

  // Returns right after the confirming tap, because the devices go on differently: the second has
  // one more question to answer.
  async function switchOn(): Promise<Page> {
    const page = await openApp({ shell: 'IOS', path: '/tzAdapter', stored: login, travels: true })
    await page.getByText('本人').waitFor()
    await (
      await travelling(page)
    )('America/New_York')
    await page.getByText(/^\+1[23] 小时$/).waitFor()
    await page.getByRole('button', { name: '开启适配' }).tap()
    await page.getByRole('button', { name: '开启', exact: true }).tap()
    return page
  }
  async function switchOff(page: Page): Promise<void> {
    await page.getByRole('button', { name: '关闭适配' }).tap()
    await page.getByRole('button', { name: '关闭', exact: true }).tap()
    await page.getByText('已恢复原时间').waitFor()
  }
  const phone = await switchOn()
  await phone.getByText('已按当地时间对齐提醒').waitFor()
  const abroad = await times()
  expect(abroad).toMatch(/^2[01]:00;0[89]:00$/)

  const tablet = await switchOn()
  await tablet.getByRole('button', { name: '开启过' }).tap()
  await tablet.getByText('已按当地时间对齐提醒').waitFor()
  // Shifting twice would show here: twelve more hours turn 20:00;08:00 into 08:00;20:00.
  expect(await times()).toBe(abroad)
  await switchOff(phone)
  await switchOff(tablet)
  // The phone has already restored the times; taking twelve hours off again for the tablet would
  // leave 20:00;08:00.
  expect(await times()).toBe('08:00;20:00')
})
