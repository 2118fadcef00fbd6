/*
 * Drives the "my" screen in a browser for three kinds of user: an account without a name, an
 * account that can't be read, and a visitor.
 */
import { expect, test } from 'vitest'
import { page } from 'vitest/browser'
import { $post, $read } from '@/shell/backend/http.ts'
import { localStore } from '@/shell/state/storage.ts'
import { failNext, signInRegistered, signInVisitor } from '../../../tests/setup/account.ts'
import { isAt, openScreen } from '../../../tests/setup/openScreen.ts'

test('an account without a name gets one', async () => {
  const { id } = await signInRegistered()
  await $post('/remind/modifyUserSculpture', { id, userName: '', userSculpture: '' })
  await openScreen('/my')
  await expect.element(page.getByText(/^手机用户 \d{6}$/)).toBeVisible()
  // The screen shows the new name before it is saved, so the backend is polled until it has it
  // too.
  await expect.poll(async () => (await $read('/remind/getCurrentUserT'))?.userName).toMatch(/^手机用户 \d{6}$/)
})

test('nobody is a visitor only because his account could not be read', async () => {
  await signInRegistered()
  localStore.set('userName', '小安')
  // With the account unread, the screen falls back on the stored name and the stored login, and
  // the tap must still lead to the profile.
  await failNext('/remind/getCurrentUserT', { status: 500 })
  await openScreen('/my')
  await page.getByText('小安').click()
  await isAt('/accountDetails')
})

test('a visitor is offered to register where an account has its profile', async () => {
  await signInVisitor()
  await openScreen('/my')
  await page.getByText('(点击登录/注册)').click()
  await expect.element(page.getByRole('dialog')).toBeVisible()
  // The dialog opens over the tab; the route must not change.
  await isAt('/my')
})
