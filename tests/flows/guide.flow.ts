/*
 * Walks through the onboarding guide, once as a new user and once per row as a preview. The first
 * test meets a failing login before it gets in, so it checks both that nothing is stored by the
 * failure and that the same button works afterwards. The preview test starts with a token and
 * counts login requests, of which there may be none. Both follow the app through the hash of the
 * URL, since that is where its routes live.
 */
import { expect, inject, test } from 'vitest'
import type { Page } from 'playwright-core'
import { openApp } from '../setup/openApp.ts'

const button = (page: Page, name: string) => page.getByRole('button', { name, exact: true })
/**
 * Null as long as nothing has been stored under the key, which is what the first test relies on
 * after the failed login.
 */
const scene = (page: Page) => page.evaluate(() => sessionStorage.getItem('onboardScene'))
/**
 * Compares the whole hash, so a route with a query behind it would not count as reached.
 */
const shows = (page: Page, path: string) => page.waitForURL((url) => url.hash === `#${path}`)

/** Draws a finger across the page. */
async function swipe(page: Page, dx: number) {
  // Raw touch events go through a DevTools session, which Chromium alone offers.
  const touch = await page.context().newCDPSession(page)
  const at = (x: number) => [{ x, y: 400 }]
  await touch.send('Input.dispatchTouchEvent', { type: 'touchStart', touchPoints: at(190) })
  // The finger starts at x = 190 and moves in three steps: with dx = -150 it passes 145 and 100
  // and ends at 40.
  for (const part of [0.3, 0.6, 1]) {
    await touch.send('Input.dispatchTouchEvent', { type: 'touchMove', touchPoints: at(190 + dx * part) })
  }
  // A touchEnd has to come with an empty list, as no finger is left on the page.
  await touch.send('Input.dispatchTouchEvent', { type: 'touchEnd', touchPoints: [] })
}

test('a new user looks around, says what for, and comes in', async () => {
  const page = await openApp({ shell: 'Android', path: '/guide' })
  await button(page, '看看能做什么').click()
  await page.getByText('每天准时提醒吃药').waitFor()
  await swipe(page, -150)

  // The button's name changes with the choice: once a purpose is picked it reads 添加一位家人, so this
  // locator serves only for the state before.
  const start = button(page, '请选择一个用途')
  expect(await start.isDisabled()).toBe(true)
  await page.getByRole('button', { name: '帮父母管理用药' }).click()
  await swipe(page, 150)
  await page.getByText('每天准时提醒吃药').waitFor()
  await button(page, '选择我的用途').click()

  // The backend is out of reach at first: the user stays, with what he chose.
  const { origin } = new URL(page.url())
  // Nothing here lifts the failure again, yet the second press of the button has to lead on.
  await page.request.post(`${origin}/sandbox-control/fail`, { data: { path: '/user/login', status: 500 } })
  await button(page, '添加一位家人').click()
  await page.getByText('未登录').waitFor()
  expect(await scene(page)).toBeNull()

  await button(page, '添加一位家人').click()
  await shows(page, '/memberFamily')
  await page.getByText('先从添加一位家人开始吧').waitFor()
  await button(page, '先看看').click()
  // One step back must land on the home screen and not in the guide that was just finished.
  await page.goBack()
  await shows(page, '/remindMeds')
  // The box of the other screen had opened while this one slid away. Nobody aims at what still slides in.
  await page.waitForTimeout(500)
  await button(page, '添加用药提醒').tap()
  await page.getByRole('button', { name: '添加日常用药' }).waitFor()
})

// Each row holds the purpose to pick, the name the start button then bears, and the route it leads
// to.
test.each([
  ['建立家庭健康档案', '建立第一份档案', '/medicalRecord'],
  ['记录孩子用药健康', '记录孩子用药', '/remindMeds'],
])('in the preview "%s" leads on without a login', async (purpose, action, path) => {
  const account = await fetch(`${inject('appUrl')}/sandbox-control/account`, { method: 'POST', body: '{}' })
  const page = await openApp({ path: '/remindMeds', stored: { token: (await account.json()).token } })
  const logins: string[] = []
  // Listens only from here on, so requests made while the app was opening are not counted.
  page.on('request', (request) => request.url().includes('/user/login') && logins.push(request.url()))
  await page.locator('.screen').waitFor()
  // Changing the hash moves the running app to the guide without loading the page anew, so the
  // listener covers the whole way through it.
  await page.evaluate(() => {
    sessionStorage.setItem('stopRouter', 'Y')
    location.hash = '#/guide?preview=1'
  })
  await button(page, '看看能做什么').click()
  await button(page, '选择我的用途').click()
  await page.getByRole('button', { name: purpose }).click()
  await button(page, action).click()
  await shows(page, path)
  expect(logins).toEqual([])
})
