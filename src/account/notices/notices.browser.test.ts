import { expect, test } from 'vitest'
import { page } from 'vitest/browser'
import { expireLogin, failNext, signInRegistered } from '../../../tests/setup/account.ts'
import { isAt, openScreen } from '../../../tests/setup/openScreen.ts'

test('a refusal may be one, or an expired login: that is told, and leads to the login once', async () => {
  await signInRegistered()
  await failNext('/pushMessage/findMessage', { code: 401, msg: '请稍后再试' })
  await openScreen('/notice')
  await expect.element(page.getByText('通知没有加载出来')).toBeVisible()

  await expireLogin()
  await page.getByRole('button', { name: '重试' }).click()
  await isAt('/login')
  await page.getByRole('button', { name: '关闭' }).click()
  await expect.element(page.getByText('登录已过期', { exact: true })).toBeVisible()
  await isAt('/notice')
})
