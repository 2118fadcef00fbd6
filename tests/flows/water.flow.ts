/*
 * Checks that the water settings of one account reach the entries of two phones. The first phone
 * saves them without and then with permission, and the second removes one time. The first learns
 * of that through the backend when it is reloaded, so the order of the steps matters.
 */
import { expect, test } from 'vitest'
import type { Page } from 'playwright-core'
import { newLogin, openApp } from '../setup/openApp.ts'

const button = (page: Page, name: string) => page.getByRole('button', { name, exact: true })
/** How many reminders to drink the phone's calendar and its own list hold. */
const held = (page: Page) =>
  page.evaluate(() => [window.sandboxPhone.calendar.length, window.sandboxPhone.reminders.length])

test('a phone reminds of water once it may, and follows when another one changes the times', async () => {
  const stored = await newLogin({ registered: true })
  const first = await openApp({ shell: 'IOS', stored, phone: { notifications: 'denied' } })
  await first.getByRole('tab', { name: '喝水(0)' }).tap()
  await button(first, '打卡').tap()
  await first.getByRole('tab', { name: '喝水(1)' }).waitFor()

  await button(first, '喝水设置').tap()
  await first.getByRole('switch', { name: '系统日历' }).tap()
  await first.getByRole('switch', { name: '应用通知' }).tap()
  await button(first, '保存设置').tap()
  await first.getByText('暂无应用通知权限，请前往设置开启权限！').waitFor()
  // Without the permission the calendar stays empty too, although only the notifications were
  // refused.
  await expect.poll(() => held(first)).toEqual([0, 0])
  await first.evaluate(() => window.sandboxPhone.set({ notifications: 'granted' }))
  await button(first, '保存设置').tap()
  await first.getByText('修改成功').waitFor()
  // One entry for each of the eight drinking times, in both lists.
  expect(await held(first)).toEqual([8, 8])

  // This shell opens the settings as a page of their own, and hears when they are done.
  const second = await openApp({ shell: 'HOM', stored, path: '/water' })
  await second.getByText('已设置 8 个提醒').waitFor()
  await button(second, '编辑').tap()
  await button(second, '删除 07:00').tap()
  await button(second, '确认').tap()
  await button(second, '保存设置').tap()
  await second.getByText('修改成功').waitFor()
  expect(await held(second)).toEqual([7, 7])
  expect(await second.evaluate(() => window.sandboxPhone.actions.map(({ action }) => action))).toContain(
    'drinkSettingDone',
  )

  // The reload makes the first phone read the settings again and drop its eighth entry from both
  // lists. The drink ticked off at the start still counts, now out of seven.
  await first.reload()
  await expect.poll(() => held(first)).toEqual([7, 7])
  await first.getByRole('tab', { name: '喝水(1)' }).tap()
  await first.getByText('今日喝水1/7').waitFor()
})
