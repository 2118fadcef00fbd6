import type { Locator, Page } from 'playwright-core'
import { expect, test } from 'vitest'
import { addDays, dayOfDate, weekdayOf } from '../../src/domain/days.ts'
import { api } from '../setup/api.ts'
import { newLogin, openApp } from '../setup/openApp.ts'

const today = dayOfDate(new Date())
/** Another day of the present week. */
const otherDay = addDays(today, weekdayOf(today) === 0 ? -1 : 1)

/** The day of the seeded family is there. In the evening its medicines are taken, and folded away. */
const cards = (page: Page) => page.getByText('二甲双胍片').waitFor({ state: 'attached' })

/** In old web views, too: there it comes by margins. */
const roomBesideIcon = (button: Locator) =>
  button.evaluate(({ children: [icon, words] }) => {
    return words!.getBoundingClientRect().left - icon!.getBoundingClientRect().right
  })

test.each(['Android', 'HOM'] as const)('from the day on show to a new reminder and back, on %s', async (shell) => {
  const page = await openApp({ shell, stored: await newLogin({ family: true }) })
  const day = page.getByRole('button', { name: `${Number(otherDay.slice(5, 7))}月${Number(otherDay.slice(8))}日` })
  await cards(page)
  await expect.poll(() => roomBesideIcon(page.getByRole('button', { name: '筛选' }))).toBeGreaterThan(3)
  await day.tap()
  await expect.poll(() => day.getAttribute('aria-current')).toBe('date')
  const scrolled = await page.locator('.remindMeds').evaluate((screen) => {
    screen.scrollTop = 60
    return screen.scrollTop
  })

  // A visitor with some reminders is asked to register first.
  await page.getByRole('button', { name: '添加用药提醒' }).tap()
  await page.getByRole('button', { name: '添加日常用药' }).tap()
  await page.getByText('当前未登录，数据有丢失风险').waitFor()
  await page.getByRole('button', { name: '暂不登录' }).tap()
  await page.waitForURL((url) => url.hash === `#/addReminder?time=${otherDay}`)

  await page.goBack()
  await expect.poll(() => day.getAttribute('aria-current')).toBe('date')
  await expect.poll(() => page.locator('.remindMeds').evaluate((screen) => screen.scrollTop)).toBe(scrolled)
  const asked = await page.evaluate(() => window.sandboxPhone.actions.map(({ action }) => action))
  expect(asked).toContain(shell === 'HOM' ? 'updateCard' : 'refreshCardData')
})

test('a login that the iOS shell brings late takes the place of the visitor’s, on the screen and in the shell', async () => {
  const { token } = await newLogin({ registered: true, family: true })
  const page = await openApp({
    shell: 'IOS',
    phone: { token },
    // Not before it is asked for below: on a busy machine it would come before anything is filled in, and lead home.
    answers: { getNativeToken: { after: 600_000 } },
    stored: { isGuide: 'true' },
  })
  await page.getByText('今天没有要吃的药').waitFor()

  // What is being filled in belongs to the visitor, and stays until he leaves it.
  await page.evaluate(() => window.sandboxPhone.tapCard('/addReminder'))
  const name = page.getByRole('textbox', { name: '药名' })
  await name.fill('钙片')
  await page.evaluate(() => window.sandboxPhone.deliver())
  await page.waitForTimeout(500)
  expect(await name.inputValue()).toBe('钙片')
  await page.evaluate(() => history.back())
  await page.getByRole('button', { name: '放弃修改' }).tap()
  await cards(page)
  await expect.poll(() => page.evaluate(() => window.sandboxPhone.settings.token)).toBe(token)
})

test('a start asks for the day’s reminders once, before the screen is there', async () => {
  const page = await openApp({ stored: await newLogin({ registered: true, family: true }) })
  await cards(page)
  const asked: string[] = []
  page.on('request', (request) => asked.push(new URL(request.url()).pathname))
  await page.route(/assets\/RemindMeds.*\.js/, (route) => setTimeout(() => void route.continue(), 500))
  await page.reload()
  await cards(page)
  expect(asked.filter((path) => path.endsWith('/getRemindClockList'))).toHaveLength(1)
  expect(asked.find((path) => /\/getRemind(ClockList|List1)$/.test(path))).toMatch(/ClockList$/)
})

test('a take time is ticked off and taken back as one, and the phone’s own card follows', async () => {
  const login = await newLogin()
  for (const [medicineName, takeTime] of [
    ['钙片', '21:00'],
    ['铁片', '21:00'],
    ['鱼油', '22:00'],
  ]) {
    await api(login.token!, '/remind/addRemind', {
      medicineName,
      takeTime,
      dose: '1',
      unit: '片',
      takeUser: '',
      // After midnight a tap asks whether yesterday's dose is meant, where there is one.
      remindTime: today,
    })
  }
  const page = await openApp({ shell: 'Android', stored: login })
  await page.getByText('铁片').waitFor()
  await page.getByRole('button', { name: '筛选' }).tap()
  await page.getByText('时间视图（列表）').tap()
  await page.getByRole('button', { name: '确认' }).tap()

  const taken = () => page.getByRole('checkbox', { name: /^21:00/, checked: true }).count()
  const cardRefreshes = () =>
    page.evaluate(() => window.sandboxPhone.actions.filter(({ action }) => action === 'refreshCardData').length)
  await page.getByRole('button', { name: /^21:00 一键/ }).waitFor()
  const refreshes = await cardRefreshes()
  await page.getByRole('button', { name: /^21:00 一键/ }).tap()
  await expect.poll(taken).toBe(2)
  await expect.poll(cardRefreshes).toBeGreaterThan(refreshes)

  // What was taken is stored, and lies below the rest.
  await page.reload()
  await page.getByText('已完成与停服').waitFor()
  expect(await taken()).toBe(2)
  await page.getByRole('button', { name: '21:00 取消全部' }).tap()
  await page.getByText('取消 21:00 这一档已打卡的记录。').waitFor()
  await page.getByRole('button', { name: '取消打卡' }).tap()
  await expect.poll(taken).toBe(0)
  await page.reload()
  await page.getByRole('button', { name: /^21:00 一键/ }).waitFor()
  expect(await taken()).toBe(0)
})
