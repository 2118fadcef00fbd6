/*
 * Tests the notices screen in a browser: how it tells a plain refusal from an expired login, and
 * that a long list is drawn only in part.
 */
import { expect, test, vi } from 'vitest'
import { page } from 'vitest/browser'
import { answerNext, expireLogin, failNext, signInRegistered } from '../../../tests/setup/account.ts'
import { isAt, openScreen } from '../../../tests/setup/openScreen.ts'

test('a refusal may be one, or an expired login: that is told, and leads to the login once', async () => {
  await signInRegistered()
  // The login is still valid here, so code 401 has to show the error with its retry button and not
  // lead to the login.
  await failNext('/pushMessage/findMessage', { code: 401, msg: '请稍后再试' })
  await openScreen('/notice')
  await expect.element(page.getByText('通知没有加载出来')).toBeVisible()

  await expireLogin()
  await page.getByRole('button', { name: '重试' }).click()
  await isAt('/login')
  await page.getByRole('button', { name: '关闭' }).click()
  await expect.element(page.getByText('登录已过期', { exact: true })).toBeVisible()
  // Closing the login must return to the notices without being sent to the login again.
  await isAt('/notice')
})

test('of thousands of notices those are drawn that can be seen, and the next ones on the way to them', async () => {
  await signInRegistered()
  const notice = { pushLevel: 13, createTime: '2025-03-04 08:00:00', createBy: 1, updateBy: 1, isRead: 1 } as const
  const notices = Array.from({ length: 3000 }, (_, at) => ({ ...notice, id: at + 1, message: `第${at + 1}条` }))
  await answerNext('/pushMessage/findMessage', notices)
  await openScreen('/notice')
  const rows = page.getByRole('listitem')
  await expect.element(page.getByText('第1条', { exact: true })).toBeVisible()
  expect(rows.elements().length).toBeLessThan(60)
  // Each attempt scrolls the last drawn row into view, which makes further rows appear, until more
  // than 80 are there.
  await vi.waitFor(() => {
    rows.elements().at(-1)!.scrollIntoView()
    expect(rows.elements().length).toBeGreaterThan(80)
  })
})
