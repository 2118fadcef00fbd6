/*
 * Edits reminders that already ring on the phone and checks that the phone, the server and the
 * card agree afterwards. The first test saves twice: the first save is refused, so the phone has
 * to return to the old times, and the second goes through. The other closes the app while the
 * calendar still owes an answer. Ids matter as much as times, because the record must name the
 * entries that the phone holds now.
 */
import { expect, test } from 'vitest'
import type { Page } from 'playwright-core'
import type { ShellName } from '../../src/contract/native.ts'
import type { Remind } from '../../src/contract/remind.ts'
import { api } from '../setup/api.ts'
import { newLogin, openApp } from '../setup/openApp.ts'

const button = (page: Page, name: string) => page.getByRole('button', { name, exact: true })
const card = (page: Page) => page.getByRole('listitem').filter({ hasText: '华法林' })

/**
 * Gives the times for comparing with the plan, and the ids in the shape of the record's own
 * fields, so they can be matched against it directly.
 */
const phoneOf = (page: Page) =>
  page.evaluate(() => {
    const { calendar, reminders } = window.sandboxPhone
    // Cuts the day off: "2030-01-01 09:30" becomes "09:30". Sorting makes the result independent
    // of the order in which entries were made. An entry without a next time leaves an empty place
    // in the joined text, so it does not go unnoticed.
    const timesOf = (entries: { next: string | null }[]) =>
      entries
        .map(({ next }) => next?.slice(11))
        .sort()
        .join()
    const idsOf = (entries: { id: string }[]) => entries.map(({ id }) => id).join()
    return {
      times: [timesOf(calendar), timesOf(reminders)],
      ids: { calendarId: idsOf(calendar), localhostId: idsOf(reminders) },
    }
  })

/**
 * The digits are typed one by one on the screen's own keypad, without a colon: "0930" for 09:30. A
 * question about the next day follows and must be confirmed before the form can be used again.
 */
async function changeTime(page: Page, time: string, digits: string): Promise<void> {
  await button(page, `修改时间 ${time}`).tap()
  for (const digit of digits) await button(page, digit).tap()
  await button(page, '确定时间').tap()
  await page.getByText('若修改用药时间提醒次日生效').waitFor()
  await button(page, '确认').tap()
}

// The last column holds the times expected among the phone's own reminders. It is empty for
// Android, where the chosen way is a push and leaves nothing there.
test.each<[ShellName, way: string, local: string]>([
  ['Android', 'App 推送', ''],
  ['IOS', '本地提醒', '09:30,20:00'],
])('%s follows an edit, and keeps to the old times while it is refused', async (shell, way, local) => {
  const login = await newLogin({ registered: true })
  const token = login.token!
  const [{ id: takeUser }] = await api<[{ id: number }]>(token, '/remind/takeUserList')
  const { id } = await api<Remind>(token, '/remind/addRemind', {
    medicineName: '华法林',
    takeTime: '00:10;20:00',
    dose: '1',
    unit: '片',
    takeUser,
    remindTime: '2025-01-06',
    remindTimeEnd: '2037-01-06',
    remindWay: '',
  })
  const record = async () => (await api<Remind[]>(token, '/remind/getRemindList1')).find((remind) => remind.id === id)!
  const page = await openApp({ shell, path: '/remindMeds', stored: login })
  await card(page).waitFor()
  // Nobody aims at a new list as fast as a test.
  await page.waitForTimeout(500)
  // One dose is ticked off before the edit, so that the change of time has a taken dose to carry
  // along. The poll below waits until the server has it.
  await card(page).getByRole('checkbox').first().tap()
  await expect.poll(async () => (await record()).clockList?.length).toBe(1)

  const edit = async () => {
    await card(page).getByRole('button', { name: '更多操作' }).tap()
    await button(page, '编辑').tap()
    await page.getByRole('checkbox', { name: '不设提醒' }).waitFor()
  }
  await edit()
  await page.getByRole('checkbox', { name: way }).tap()
  await button(page, '更多提醒方式').tap()
  await page.getByRole('checkbox', { name: '日历提醒' }).tap()
  await button(page, '确定').tap()
  await card(page).waitFor()
  // The screen does not wait for all that follows a save.
  await expect.poll(record).toMatchObject((await phoneOf(page)).ids)

  await edit()
  await changeTime(page, '00:10', '0930')
  await page.getByRole('textbox', { name: '每次剂量' }).fill('2')
  const refusal = { code: 401, msg: "Data too long for column 'dose'" }
  // The page gets this answer in place of the server's, so the first save changes no record. It
  // holds for one request; the next save reaches the server.
  await page.route('**/remind/updateRemind', (route) => route.fulfill({ json: refusal }), { times: 1 })
  await button(page, '确定').tap()
  await page.getByText('剂量超出最大数值，请正确填写').waitFor()
  // The calendar is read until it shows the old times again, as putting it back takes more calls
  // to the phone.
  await expect.poll(async () => (await phoneOf(page)).times[0]).toBe('00:10,20:00')
  expect((await record()).takeTime).toBe('00:10;20:00')

  await button(page, '确定').tap()
  // The dose that was taken before counts for the new time, as it was taken.
  await expect.poll(() => card(page).getByRole('checkbox', { checked: true }).count()).toBe(1)
  await card(page).getByText('2片/次').waitFor()
  await expect.poll(async () => (await phoneOf(page)).times).toEqual(['09:30,20:00', local])
  // Read after the times have settled, since the entries may have been made anew and carry other
  // ids.
  const { ids } = await phoneOf(page)
  await expect.poll(record).toMatchObject({ takeTime: '09:30;20:00', dose: '2', ...ids })
})

test('who closes the app before the calendar has answered learns that it may hold a second entry', async () => {
  const login = await newLogin({ registered: true })
  const [{ id: takeUser }] = await api<[{ id: number }]>(login.token!, '/remind/takeUserList')
  const dose = { medicineName: '华法林', takeTime: '20:00', dose: '1', unit: '片', takeUser }
  const plan = { remindTime: '2025-01-06', remindTimeEnd: '2037-01-06', remindWay: '2', calendarId: '901' }
  const { id } = await api<Remind>(login.token!, '/remind/addRemind', { ...dose, ...plan })
  const page = await openApp({
    shell: 'HOM',
    path: `/editReminder?id=${id}`,
    stored: login,
    answers: { addCalendar: 'never' },
  })
  await page.getByRole('textbox', { name: '每次剂量' }).fill('2')
  await button(page, '确定').tap()
  // The entry is there although its answer never comes, so the app cannot learn the id.
  await expect.poll(() => page.evaluate(() => window.sandboxPhone.calendar.length)).toBe(1)
  await page.evaluate(() => window.sandboxPhone.answers('addCalendar', 'usual'))
  await page.reload()
  await page.getByText('日历里可能多出一份提醒：华法林').waitFor()
  await button(page, '确认').tap()
  // The question was confirmed, so a second start must not bring it again.
  await page.reload()
  // Counting does not wait. The form has to be on screen first, or zero would prove nothing.
  await page.getByRole('textbox', { name: '每次剂量' }).waitFor()
  expect(await page.getByText('可能多出一份').count()).toBe(0)
})
