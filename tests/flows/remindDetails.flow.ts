/*
 * Follows one reminder from its card through its details: the calendar of days, the statistics,
 * pause and resume, sharing, and the way back home. The reminder starts 50 days ago and has a
 * single dose taken, yesterday's, which both the calendar and the statistics are checked against.
 */
import { expect, test } from 'vitest'
import { addDays, dayOfDate } from '../../src/domain/days.ts'
import { api } from '../setup/api.ts'
import { newLogin, openApp } from '../setup/openApp.ts'

const dayOf = (days: number) => addDays(dayOfDate(new Date()), days)

test('a reminder opens from its card: its days are seen, it is paused and resumed, and shared with the family', async () => {
  const login = await newLogin({ family: ['reminds'], registered: true })
  const dose = {
    medicineName: '叶酸片',
    takeTime: '12:00',
    dose: '1',
    unit: '片',
    remindTime: dayOf(-50),
    takeUser: '',
  }
  const { id: remindId } = await api<{ id: number }>(login.token!, '/remind/addRemind', dose)
  // Yesterday's noon dose is recorded only now, which is why the day reads as taken late further
  // down.
  await api(login.token!, '/remind/clockIn', { remindId, clockDate: dayOf(-1), clockTime: '12:00' })

  const page = await openApp({ shell: 'HOM', stored: login })
  const button = (name: string | RegExp) => page.getByRole('button', { name, exact: true })
  const shows = (text: string) => page.getByText(text).first().waitFor()
  const choose = async (name: string) => {
    await button('更多').tap()
    await button(name).tap()
    await page.getByRole('dialog').getByRole('button', { name: '确认' }).tap()
  }

  await button('叶酸片').tap()
  await shows('正在服用')
  // Number drops the leading zeros, as the label of a day has none: "2025-03-07" gives 3 and 7, so
  // "3月7日".
  const [, month, day] = dayOf(-1).split('-').map(Number)
  const yesterday = button(`${month}月${day}日，已打完`)
  // On the first of a month yesterday lies in the month before, and its day is then 28 or higher.
  // The same is true late in a month, when the day is in view already, so the button for the
  // previous month is tapped only if the day does not appear within two seconds.
  if (
    day! > 27 &&
    !(await yesterday.waitFor({ timeout: 2000 }).then(
      () => true,
      () => false,
    ))
  )
    await button('上个月').tap()
  await yesterday.tap()
  await expect.poll(() => page.getByRole('dialog').textContent()).toMatch(/已打完（有偏晚）12:00\d+月\d+日 \d\d:\d\d/)
  await button('关闭').tap()
  await button('查看统计').tap()
  await page.getByRole('radio', { name: '累计' }).tap()
  // One dose taken in 51 days, today included, is 1.96 percent. Without today it is 1 of 50, so
  // the result is 2 percent either way.
  await page.getByText('2%', { exact: true }).first().waitFor()
  await button('关闭').tap()

  await choose('暂停用药')
  await page.getByText('已暂停', { exact: true }).first().waitFor()
  await choose('继续用药')
  await shows('正在服用')

  await button(/添加家人/).tap()
  await button('选择').tap()
  await page.locator('.list-row', { hasText: '妈妈' }).getByRole('button').tap()
  await button('确定(1)').tap()
  await button('确定分享').tap()
  await shows('已共享给 李秀兰~')
  await button('共享成员').tap()
  await page.getByRole('switch', { name: '编辑权限' }).waitFor()
  await page.goBack()
  await page.getByText('用药记录').waitFor()
  await page.goBack()
  await button('叶酸片').waitFor()
})
