/*
 * Checks that the health calendar agrees with the screens around it. One test ticks a dose in the
 * calendar and looks for it on a home screen that had already loaded its list. The other plans a
 * re-visit from the calendar and finds it under the right day. Data is prepared through the API or
 * the login, and all that is being tested goes through the page.
 */
import { expect, test } from 'vitest'
import { addDays, dayOfDate } from '../../src/domain/days.ts'
import { api } from '../setup/api.ts'
import { newLogin, openApp } from '../setup/openApp.ts'

test('a dose ticked off in the calendar is taken on the home screen as well', async () => {
  const login = await newLogin({ registered: true })
  // Two take times in one string, parted by a semicolon; the test follows the later one.
  const plan = { takeTime: '00:10;12:50', dose: '1', unit: '片', takeUser: '', remindTime: '2025-01-06' }
  await api(login.token!, '/remind/addRemind', { medicineName: '降压片', ...plan })
  // At 10:20 the dose of 12:50 is two and a half hours ahead, within the three hours for which the
  // taps in meantDose.flow.ts expect no question.
  const at = `${dayOfDate(new Date())}T10:20:00+08:00`
  const page = await openApp({ shell: 'Android', stored: { ...login, screenType: '4,1,1' }, at })
  // The home screen has read its reminders before.
  const atHome = page.locator('.remind_row').getByRole('checkbox', { name: '12:50' })
  await atHome.waitFor()
  // Without this the last check would prove nothing, as the box might have been ticked from the
  // start.
  expect(await atHome.isChecked()).toBe(false)

  await page.getByRole('button', { name: '日历', exact: true }).tap()
  const dose = page.getByRole('checkbox', { name: '12:50 降压片' })
  await dose.tap()
  await expect.poll(() => dose.isChecked()).toBe(true)

  await page.getByRole('button', { name: '提醒', exact: true }).tap()
  await expect.poll(() => atHome.isChecked()).toBe(true)
})

test('a re-visit planned from the calendar is found there on its day', async () => {
  const login = await newLogin({ registered: true, family: ['cases'] })
  const page = await openApp({ shell: 'Android', stored: login, path: '/healthCalendar' })
  await page.getByRole('button', { name: '添加复诊' }).tap()
  await page.getByPlaceholder('复诊内容').fill('复查血脂')
  await page.getByRole('button', { name: '关联诊籍' }).tap()
  // Takes whichever case comes first, so the login has to bring at least one along.
  await page.locator('.option-menu-item').first().tap()
  await page.getByRole('button', { name: '添加', exact: true }).tap()
  await page.getByRole('heading', { name: '健康日历' }).waitFor()

  const today = dayOfDate(new Date())
  // No date is filled in above, so the test counts on the form proposing the day three days ahead.
  const day = addDays(today, 3)
  // The year comes first in the text, so comparing strings is enough: from 2025-12-30 the day is
  // 2026-01-02, and "2026-01" is greater than "2025-12".
  if (day.slice(0, 7) > today.slice(0, 7)) {
    await page.getByRole('button', { name: '用药详细月历' }).tap()
    await page.getByRole('button', { name: '下个月' }).tap()
    await page.getByRole('button', { name: '返回' }).tap()
  }
  // Number drops the leading zeros, so 2026-01-02 is sought as 1月2日. The ^ keeps a search for 1月2日
  // from finding 11月2日.
  await page
    .getByRole('button', { name: new RegExp(`^${Number(day.slice(5, 7))}月${Number(day.slice(8))}日，.*有复诊`) })
    .tap()
  await page.getByRole('button', { name: /复查血脂/ }).tap()
  await page.getByRole('heading', { name: '复诊信息' }).waitFor()
  await page.getByRole('heading', { name: /复查血脂/ }).waitFor()
})
