/*
 * Records a dose on the timeline of a case and checks that the same dose is ticked at home and
 * leaves the stock only once. The reminder is made for the user of the case, and its medicine is
 * then added to that case. Home is opened first and the case from there, so that the way back
 * shows whether the home screen learns of the change.
 */
import { expect, test } from 'vitest'
import type { Case } from '../../src/contract/case.ts'
import type { Medicine } from '../../src/contract/medicine.ts'
import type { Remind } from '../../src/contract/remind.ts'
import { dayOfDate } from '../../src/domain/days.ts'
import { api } from '../setup/api.ts'
import { newLogin, openApp } from '../setup/openApp.ts'

test('a dose recorded on the timeline of a case is ticked off at home, and taken from the stock once', async () => {
  const login = await newLogin({ registered: true, family: ['reminds', 'cases'] })
  const token = login.token!
  const { id: caseId, caseUser } = (await api<Case[]>(token, '/case/caseList?type=1')).find(
    ({ caseName }) => caseName === '高血压随访',
  )!
  // Times and doses pair up by position: 2 tablets at 23:57 and 2 at 23:58. Both lie so late that
  // they are still ahead for nearly the whole day.
  const plan = {
    medicineName: '硝苯地平片',
    takeTime: '23:57;23:58',
    dose: '2;2',
    unit: '片',
    medicineCount: 10,
    remindTime: dayOfDate(new Date()),
  }
  const { medicineId } = await api<Remind>(token, '/remind/addRemind', { ...plan, takeUser: caseUser, caseId })
  await api(token, `/case/addCaseMe?caseId=${caseId}&medicineId=${medicineId}`, {})

  const page = await openApp({ shell: 'Android', stored: login })
  const dose = page.getByRole('listitem').filter({ hasText: '硝苯地平片' }).getByRole('checkbox', { name: '23:57' })
  await dose.waitFor()
  expect(await dose.isChecked()).toBe(false)
  await page.evaluate((path) => window.sandboxPhone.tapCard(path), `/caseCourse?id=${caseId}`)
  await page.getByRole('button', { name: '更多记录' }).tap()
  await page.getByRole('menuitem', { name: '记录用药' }).tap()
  await page.getByRole('button', { name: '硝苯地平片', exact: true }).tap()
  // The first open dose is expected to be selected already, so the test saves without choosing
  // one.
  await page.getByRole('button', { name: '23:57 2片 未打卡', pressed: true }).waitFor()
  await page.getByRole('button', { name: '记下' }).tap()
  await page.getByRole('button', { name: '现在吃' }).tap()
  await page.getByText('已打卡', { exact: true }).waitFor()
  await page.getByRole('button', { name: '记下' }).waitFor({ state: 'hidden' })

  await page.getByRole('button', { name: '返回' }).tap()
  // The locator looks the box up anew on each poll, so it works although another screen was open
  // in between.
  await expect.poll(() => dose.isChecked()).toBe(true)
  // One dose of 2 from a stock of 10 leaves 8. If timeline and home both took it, 6 would be left.
  expect(await api<Medicine>(token, `/medicine/findById?id=${medicineId}`)).toMatchObject({ medicineCount: 8 })
})
