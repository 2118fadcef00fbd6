/*
 * Walks through the profile screen in a browser: changing name, birthday and phone number, and the
 * question before logging out. Failures are arranged for the next request to a path, so repeating
 * the same click shows that the user can go on from where he was.
 */
import { expect, test, vi } from 'vitest'
import { page } from 'vitest/browser'
import { $read } from '@/shell/backend/http.ts'
import { localStore } from '@/shell/state/storage.ts'
import { failNext, lastSmsCode, signInRegistered } from '../../../tests/setup/account.ts'
import { openScreen } from '../../../tests/setup/openScreen.ts'

const button = (name: string | RegExp) => page.getByRole('button', { name, exact: true })

test('name and birthday are changed one by one, and a refused name stays typed', async () => {
  await signInRegistered()
  await openScreen('/accountDetails')
  await page.getByText('请设置').click()
  // Confirmed without choosing a date, so the picker's starting value is what gets saved.
  await button('确定').click()
  await expect.element(page.getByText('1990-01-01')).toBeVisible()
  await button(/^昵称/).click()
  await page.getByPlaceholder('请输入昵称').fill('🌷小安')
  await failNext('/remind/modifyUserSculpture', { code: 401, msg: '昵称不可用' })
  await button('保存').click()
  await expect.element(page.getByText('昵称不可用')).toBeVisible()
  // Saved again without typing: this succeeds with the right name only if the refusal left the
  // field as it was.
  await button('保存').click()
  await expect.element(page.getByRole('heading', { name: '🌷小安' })).toBeVisible()
  // The emoji takes two UTF-16 units, so cutting the name after one unit would show a broken
  // character.
  await expect.element(button('更换头像')).toHaveTextContent(/^🌷$/)
  expect(await $read('/remind/getCurrentUserT')).toMatchObject({
    userName: '🌷小安',
    birthday: expect.stringContaining('1990-01-01'),
  })
})

test('another phone number needs the code that was sent to it; a wrong code is emptied, the number is not', async () => {
  await signInRegistered()
  // 137 and the last eight digits of the clock make eleven digits, a number that differs between
  // runs.
  const phone = `137${String(Date.now()).slice(-8)}`
  await openScreen('/accountDetails')
  await button(/^手机号/).click()
  await page.getByPlaceholder('输入新手机号').fill(phone)
  await failNext('/remind/getModifyPhoneCode', { code: 1005 })
  await button('发送验证码').click()
  await expect.element(page.getByText('操作失败，请重试')).toBeVisible()
  // The failure was for one request only, so this one sends the code and starts the timer.
  await button('发送验证码').click()
  await expect.element(page.getByRole('timer')).toBeVisible()
  const code = page.getByPlaceholder('输入验证码')
  await code.fill('1')
  await button('确认').click()
  // Emptied for another try, while the number beside it must survive.
  await expect.element(code).toHaveValue('')
  await expect.element(page.getByPlaceholder('输入新手机号')).toHaveValue(phone)
  await code.fill((await lastSmsCode(phone))!)
  await button('确认').click()
  // Three digits, four stars and the last four: 13712345678 would show as 137****5678.
  await expect.element(page.getByText(`${phone.slice(0, 3)}****${phone.slice(7)}`, { exact: true })).toBeVisible()
  expect(localStore.get('phone')).toBe(phone)
})

test.each([
  [true, /其他手机打开应用后会继续提醒/],
  [false, /其他手机可能不会接着提醒/],
])('who logs out reads what becomes of his other phones (network: %s)', async (isOnline, words) => {
  await signInRegistered()
  await openScreen('/accountDetails')
  const leave = button('退出登录')
  // Waits until the screen is ready, so that only the question meets the changed network state.
  await expect.element(leave).toBeEnabled()
  const network = vi.spyOn(navigator, 'onLine', 'get').mockReturnValue(isOnline)
  await leave.click()
  await expect.element(page.getByText(words)).toBeVisible()
  // Cancelled, because only the wording is tested and the login should stay.
  await button('取消').click()
  // Restored so that the faked network state doesn't reach the next case.
  network.mockRestore()
})
