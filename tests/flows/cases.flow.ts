/*
 * Drives cases and re-visits through the real screens, then reads the result back from the server
 * and from the sandbox phone's calendar. Each test gets a fresh login, so lists can be compared
 * whole without entries from another test. The path is the same in each: open a form, leave it or
 * change it, save, and check that the data ended up with the right owner. The API is called with
 * the token of the login that the page uses, so both look at the same account.
 */
import { expect, test } from 'vitest'
import type { Page } from 'playwright-core'
import type { Case } from '../../src/contract/case.ts'
import type { Consultation } from '../../src/contract/consultation.ts'
import type { ShellName } from '../../src/contract/native.ts'
import type { Remind } from '../../src/contract/remind.ts'
import { api } from '../setup/api.ts'
import { newLogin, openApp } from '../setup/openApp.ts'

/**
 * With exact set, a string must equal the whole accessible name; a pattern ignores exact, so its
 * own anchors decide.
 */
const button = (page: Page, name: string | RegExp) => page.getByRole('button', { name, exact: true })

test('a case made on the way from a new reminder belongs to its person, and the reminder to the case', async () => {
  const stored = await newLogin({ registered: true, family: ['reminds'] })
  const page = await openApp({ shell: 'Android', path: '/addReminder', stored })
  await page.getByRole('textbox', { name: '药名' }).fill('美林')
  await button(page, /^用药人/).click()
  await button(page, '小宝').click()
  await button(page, /^诊籍/).click()
  await button(page, '+ 新增诊籍').click()

  await page.getByText('儿童发烧').click()
  await page.getByPlaceholder('名称(必填)').fill('小宝发烧')
  // The new case must take over the person chosen on the reminder form, who is not typed again
  // here.
  expect(await page.locator('.addCase-input').inputValue()).toBe('小宝')
  await button(page, '创建诊籍').click()

  await button(page, '诊籍 小宝发烧').waitFor()
  // The name typed before the detour must still be there, else the half-filled reminder was lost
  // on the way.
  expect(await page.getByRole('textbox', { name: '药名' }).inputValue()).toBe('美林')
  await page.getByRole('switch', { name: '总览' }).click()
  await page.getByRole('textbox', { name: '每次剂量' }).fill('5')
  await button(page, '保存').click()
  await page.waitForURL((url) => url.hash.startsWith('#/remindMeds'))

  const cases = await api<Case[]>(stored.token!, '/case/caseList?type=1')
  // Splitting off the rest catches a case that was made twice: others must be empty.
  const [made, ...others] = cases.filter(({ caseName }) => caseName === '小宝发烧')
  expect(others).toEqual([])
  expect(made).toMatchObject({ nickName: '小宝', modelId: 1 })
  const reminds = await api<Remind[]>(stored.token!, '/remind/getRemindList1')
  // Both ids are turned into text, so a number and a string with the same digits count as equal.
  expect(String(reminds.find(({ medicineName }) => medicineName === '美林')?.caseId)).toBe(String(made!.id))
})

test.each<{ shell: ShellName; isRefused: boolean }>([
  { shell: 'HOM', isRefused: false },
  { shell: 'Android', isRefused: true },
])(
  'a re-visit that is moved on $shell has its entry there, unless the calendar refuses: $isRefused',
  async ({ shell, isRefused }) => {
    const stored = await newLogin({ registered: true })
    const { id: caseId } = await api<{ id: number }>(stored.token!, '/case/addCase', { caseName: '儿科随访' })
    const page = await openApp({ shell, path: `/recheckList?id=${caseId}`, stored })
    const visits = () => api<Consultation[]>(stored.token!, `/consultation/getShareConsultationList?caseId=${caseId}`)
    // Each entry is reduced to its id and its next time, in the order the calendar holds them.
    const entries = () => page.evaluate(() => window.sandboxPhone.calendar.map(({ id, next }) => [id, next]))

    await button(page, '添加复诊').click()
    await page.getByLabel('复诊内容').fill('儿科复查')
    await button(page, '添加').click()
    await button(page, /^第1次 儿科复查/).click()
    const [planned] = await visits()
    // The first 16 characters end at the minute: "2030-01-01 08:00:00" becomes "2030-01-01 08:00",
    // the form in which the calendar gives its times.
    expect(await entries()).toEqual([[planned!.calendarId, planned!.remindTime.slice(0, 16)]])

    // The refusal starts only after the first entry was made, so the move meets a calendar that
    // already holds the old time.
    if (isRefused) await page.evaluate(() => window.sandboxPhone.answers('addCalendar', 'noPermission'))
    await button(page, '1个月后').click()
    await button(page, '保存').click()
    if (isRefused) await button(page, '不提醒，保存').click()
    await button(page, '添加复诊').waitFor()
    const [moved, ...others] = await visits()
    expect(others).toEqual([])
    expect(moved!.consultationTime > planned!.consultationTime).toBe(true)
    expect(moved!.remindWay).toBe(isRefused ? '' : '2')
    // Polled, because the calendar may follow after the list is back on screen. After a refusal
    // the old entry must be gone too, or it would ring at the old time.
    await expect.poll(entries).toEqual(isRefused ? [] : [[moved!.calendarId, moved!.remindTime.slice(0, 16)]])
  },
)

test('who makes a case on the way to a re-visit finds his form as he left it, and ends where he came from', async () => {
  const stored = await newLogin({ registered: true })
  const page = await openApp({ shell: 'Android', path: '/randomNotes', stored })
  await button(page, '添加随记').waitFor()
  await page.evaluate(() => window.sandboxPhone.tapCard('/addRecheck'))
  await page.getByLabel('复诊内容').fill('复查血压')
  await button(page, '新增诊籍').click()
  await page.getByPlaceholder('名称(必填)').fill('高血压')
  await button(page, '创建诊籍').click()
  await button(page, '关联诊籍 高血压').waitFor()
  await button(page, '添加').click()
  // The exact hash shows that neither the case form nor the re-visit form is left as the last
  // stop.
  await page.waitForURL((url) => url.hash === '#/randomNotes')
})
