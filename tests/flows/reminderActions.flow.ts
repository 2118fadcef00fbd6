/*
 * Takes one reminder through pause, resume, end, restart, sharing and copying, and compares after
 * the steps what the phone holds with what the server has stored. The phone's calendar entries and
 * local reminders are read from the sandbox, the record from the api. A second account then binds
 * the shared link and deletes its card, which must leave the owner's record alone. All runs once
 * for each of two shells, which hold different numbers of local reminders.
 */
import { expect, test } from 'vitest'
import type { Page } from 'playwright-core'
import type { Remind } from '../../src/contract/remind.ts'
import type { ShellName } from '../../src/contract/native.ts'
import { api } from '../setup/api.ts'
import { newLogin, openApp } from '../setup/openApp.ts'
import { pressLong } from '../setup/pressLong.ts'

const card = (page: Page) => page.getByRole('listitem').filter({ hasText: '华法林' })
const phone = (page: Page) =>
  page.evaluate(() => {
    // Joins the ids with commas, the form in which the record stores them, so that both can be
    // compared as they are. Nothing held gives an empty text.
    const idsOf = (entries: { id: string }[]) => entries.map(({ id }) => id).join()
    return { calendarId: idsOf(window.sandboxPhone.calendar), localhostId: idsOf(window.sandboxPhone.reminders) }
  })
const empty = { calendarId: '', localhostId: '' }

/**
 * Needs the card to be in view. Pass false for confirm where the action opens a screen or a sheet
 * of its own and has no question to answer.
 */
async function choose(page: Page, name: string, confirm = true): Promise<void> {
  await card(page).getByRole('button', { name: '更多操作' }).tap()
  await page.getByRole('button', { name, exact: true }).tap()
  if (confirm) await page.getByRole('button', { name: '确认' }).tap()
}

/**
 * Today and the day after tomorrow, so that the reminder is due on the day of the run. On a
 * Friday, 5 gives 五, and (5 + 2) % 7 is 0 and gives 日.
 */
const weekdays = [0, 2].map((days) => '日一二三四五六'[(new Date().getDay() + days) % 7])

// The plan has two times on two weekdays. IOS holds one local reminder for each pair, 2 × 2 = 4,
// while HOM holds 2. Calendar entries are two on both.
test.each<{ shell: ShellName; localReminders: number }>([
  { shell: 'HOM', localReminders: 2 },
  { shell: 'IOS', localReminders: 4 },
])('on $shell the phone follows what happens to a reminder', async ({ shell, localReminders }) => {
  const login = await newLogin({ registered: true })
  const token = login.token!
  const [{ id: takeUser }] = await api<[{ id: number }]>(token, '/remind/takeUserList')
  const { id } = await api<Remind>(token, '/remind/addRemind', {
    medicineName: '华法林',
    takeTime: '00:00;20:00',
    dose: '1',
    unit: '片',
    takeUser,
    remindTime: '2025-01-06',
    repeatWeekFrequency: JSON.stringify(weekdays),
    remindWay: '2,3',
    calendarId: '901,902',
    localhostId: '903,904',
  })
  // A day on which nothing is open would show its plant.
  await api(token, '/remind/addRemind', {
    medicineName: '鱼油',
    takeTime: '23:59',
    dose: '1',
    unit: '粒',
    takeUser,
    remindTime: '2025-01-06',
  })
  // Reads the list anew on each call, so it can be polled. The exclamation mark relies on the
  // reminder staying in the list, also when it is paused or ended.
  const record = async () => (await api<Remind[]>(token, '/remind/getRemindList1')).find((remind) => remind.id === id)!
  /** The record knows exactly what the phone holds. */
  async function isMirrored(): Promise<void> {
    // Waits until the phone has its full number before the ids are taken. Splitting an empty text
    // gives one part, so an empty phone passes for neither 2 nor 4.
    await expect.poll(async () => (await phone(page)).localhostId.split(',').length).toBe(localReminders)
    const held = await phone(page)
    expect(held.calendarId.split(',')).toHaveLength(2)
    // The phone's ids are now fixed, and the record is polled until it names the same ones in the
    // same order.
    await expect.poll(record).toMatchObject(held)
  }

  const page = await openApp({ shell, path: '/remindMeds', stored: login, phone: { token, notifications: 'granted' } })
  // Needed to read the shared link back from the clipboard further down.
  await page.context().grantPermissions(['clipboard-read', 'clipboard-write'])
  await choose(page, '暂停服用')
  // A paused reminder is looked for in the section of finished and stopped ones, which has to be
  // opened first.
  await page.getByRole('button', { name: '已完成和停服的用药' }).tap()
  await card(page).getByText('(停服中)').waitFor()
  expect(await record()).toMatchObject({ isPause: '1' })

  await choose(page, '继续服用')
  await card(page).getByText('(停服中)').waitFor({ state: 'detached' })
  await isMirrored()

  await choose(page, '结束用药')
  await card(page).getByText('(已完成)').waitFor()
  await expect.poll(() => phone(page)).toEqual(empty)

  await choose(page, '重启')
  await card(page).getByText('(已完成)').waitFor({ state: 'detached' })
  await isMirrored()

  await choose(page, '分享', false)
  await page.getByRole('radio', { name: '生成分享链接' }).tap()
  await page.getByRole('button', { name: '确定分享' }).tap()
  await page.getByText('分享链接已复制').waitFor()
  const link = await page.evaluate(() => navigator.clipboard.readText())

  const friend = await newLogin()
  // The code is what follows the first "i=" of the link: "…?i=AB12" gives "AB12". Binding it puts
  // the reminder on the friend's list.
  await api(friend.token!, `/remind/share/bind?code=${link.split('i=')[1]}`)
  const other = await openApp({ shell, path: '/remindMeds', stored: friend, phone: { token: friend.token } })
  await pressLong(other, card(other).getByText('华法林'))
  await other.getByRole('dialog', { name: '华法林' }).getByRole('button', { name: '删除' }).tap()
  await other.getByRole('button', { name: '确认' }).tap()
  await other.getByText('今天没有要吃的药').waitFor()
  // The friend has removed only her own view of it. For the owner the reminder still runs, and can
  // be ended in the next step.
  expect(await record()).toMatchObject({ isCutOff: 0 })

  await choose(page, '结束用药')
  await card(page).getByText('(已完成)').waitFor()
  await choose(page, '复制', false)
  await page.waitForURL((url) => url.hash === `#/addReminder?remindId=${id}&type=virtualMedicine`)
})
