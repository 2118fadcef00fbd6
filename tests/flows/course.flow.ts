/*
 * Builds a treatment course from stages on the screen and checks when it reaches the phone and the
 * server. While the course is being put together, its stages live in the app alone; finishing it
 * creates the entries and the records together. The first test goes back, changes a stage before
 * and after that point, and compares both sides. The second leaves a stage for a new case and must
 * find its way back to the stage and its course.
 */
import { expect, test } from 'vitest'
import type { Page } from 'playwright-core'
import type { TreatmentCourse } from '../../src/contract/remind.ts'
import { api } from '../setup/api.ts'
import { newLogin, openApp } from '../setup/openApp.ts'

const button = (page: Page, name: string | RegExp) => page.getByRole('button', { name, exact: true })

/**
 * Starts and ends on the list of stages. Waiting for the heading makes sure that the stage is in
 * the list before the caller goes on. An empty list of ways leaves the stage without reminders.
 */
async function addStage(page: Page, medicineName: string, dose: string, ways: string[]): Promise<void> {
  await button(page, '添加阶段').tap()
  await page.getByRole('switch', { name: '总览' }).tap()
  await page.getByRole('textbox', { name: '药名' }).fill(medicineName)
  await page.getByRole('textbox', { name: '每次剂量' }).fill(dose)
  for (const way of ways) await page.getByRole('checkbox', { name: way }).tap()
  await button(page, '保存').tap()
  await page.getByRole('heading', { name: medicineName }).waitFor()
}

/**
 * Returns only ids, in the order the phone holds them, so that they can be joined and compared
 * with the record.
 */
const phoneOf = (page: Page) =>
  page.evaluate(() => {
    const { calendar, reminders } = window.sandboxPhone
    return { calendar: calendar.map(({ id }) => id), reminders: reminders.map(({ id }) => id) }
  })

test('a course, from its name to a stage that is changed later', async () => {
  const login = await newLogin({ registered: true })
  const page = await openApp({ shell: 'HOM', path: '/remindMeds', stored: login })
  await page.locator('.add_icon').tap()
  await button(page, /^添加多阶段用药/).tap()
  await page.getByRole('textbox', { name: '疗程名称' }).fill('激素减量')
  await button(page, '下一步').tap()
  await addStage(page, '泼尼松片', '4', ['日历提醒', '本地提醒'])
  await addStage(page, '钙片', '1', [])

  // Who goes back to the name finds his stages again.
  await button(page, '返回').tap()
  // The second stage has no way of reminding, so leaving brings a question that has to be
  // confirmed first.
  await page.getByText('到点不会提醒').waitFor()
  await button(page, '确认').tap()
  await page.getByRole('textbox', { name: '疗程名称' }).fill('激素减量方案')
  await button(page, '下一步').tap()
  await button(page, /^第1阶段/).tap()
  await page.getByRole('textbox', { name: '每次剂量' }).fill('3')
  await button(page, '保存').tap()
  await page.getByText('每天2次 · 每次3单位').waitFor()
  // Two stages are saved by now, yet nothing may ring for a course that is not finished.
  expect(await phoneOf(page)).toEqual({ calendar: [], reminders: [] })

  await button(page, '完成').tap()
  await page.waitForURL((url) => url.hash.startsWith('#/remindMeds'))
  await page.getByRole('listitem').filter({ hasText: '泼尼松片' }).getByText('激素减量方案').waitFor()
  const [course] = await api<TreatmentCourse[]>(login.token!, '/remind/getCourseRemindClockList')
  const phone = await phoneOf(page)
  // The first stage has two times a day and two ways, which makes two calendar entries and two
  // reminders. The second adds none.
  expect([phone.calendar.length, phone.reminders.length]).toEqual([2, 2])
  // The dose is 3, not the 4 that was first entered: the change made before finishing must be what
  // is stored.
  expect(course!.childRemindList).toMatchObject([
    { medicineName: '泼尼松片', dose: '3', calendarId: phone.calendar.join(), localhostId: phone.reminders.join() },
    { medicineName: '钙片', dose: '1', calendarId: '', localhostId: '' },
  ])

  // Changing the hash moves the running app to another screen without loading the page anew.
  await page.evaluate((path) => {
    sessionStorage.setItem('stopRouter', 'Y')
    location.hash = path
  }, `/treatmentSettings?id=${course!.id}`)
  await button(page, /^第2阶段/).tap()
  await page.getByRole('textbox', { name: '每次剂量' }).fill('2')
  await button(page, '确定').tap()
  await page.getByText('每天2次 · 每次2单位').waitFor()
  // The change must alter its stage in place; a third stage here would mean that it was added as a
  // new one.
  await page.getByText('共2个阶段，长期有效').waitFor()
})

test('a case made on the way from a stage belongs to the stage, which still leads back to its course', async () => {
  const page = await openApp({
    shell: 'Android',
    path: '/createTreatment?time=2030-01-01',
    stored: await newLogin({ registered: true }),
  })
  await page.getByRole('textbox', { name: '疗程名称' }).fill('激素减量')
  await button(page, '下一步').tap()
  await button(page, '添加阶段').tap()
  await page.getByRole('switch', { name: '总览' }).tap()
  await page.getByRole('textbox', { name: '药名' }).fill('泼尼松片')
  await page.getByRole('textbox', { name: '每次剂量' }).fill('4')
  await button(page, /^诊籍/).tap()
  await button(page, '+ 新增诊籍').tap()
  await page.getByPlaceholder('名称(必填)').fill('哮喘')
  await button(page, '创建诊籍').tap()

  await button(page, '诊籍 哮喘').waitFor()
  await button(page, '保存').tap()
  // Opening the saved stage again shows that the case was stored with it and not just shown on the
  // form.
  await button(page, /^第1阶段/).tap()
  await button(page, '诊籍 哮喘').waitFor()
  // Back from the stage must lead to the course with its one stage, not into the case form that
  // was visited in between.
  await page.goBack()
  await page.getByText('共1个阶段').waitFor()
})
