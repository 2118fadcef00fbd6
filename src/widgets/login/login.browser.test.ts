/*
 * Runs the password field in a real browser and the account id refresh against a signed-in
 * session. The field takes an enciphered password as its prop but reports edits in plain text. The
 * refresh tests share the device's local storage, where the id must change only after a successful
 * answer.
 */
import { expect, test, vi } from 'vitest'
import { render } from 'vitest-browser-vue'
import { localStore } from '@/shell/state/storage.ts'
import { failNext, signInRegistered, signInVisitor } from '../../../tests/setup/account.ts'
import { encipher } from './passwordCipher.ts'
import PasswordField from './PasswordField.vue'
import { refreshLoginUser } from './refreshLoginUser.ts'

test('a remembered password is filled in; one that can not be read changes nothing', async () => {
  const screen = await render(PasswordField, { props: { userPassword: encipher('秘密123') } })
  const field = screen.getByPlaceholder('密码')
  await expect.element(field).toHaveValue('秘密123')
  // These seven characters decode to five bytes, less than one AES block, so deciphering throws;
  // the next password must still get in.
  await screen.rerender({ userPassword: 'garbage' })
  await screen.rerender({ userPassword: encipher('other') })
  await expect.element(field).toHaveValue('other')
  await screen.rerender({ userPassword: '' })
  await expect.element(field).toHaveValue('')
})

test('the eye shows the characters, and an edit is told once it is finished', async () => {
  const onChangePassword = vi.fn()
  const onOnBlur = vi.fn()
  const screen = await render(PasswordField, { props: { onChangePassword, onOnBlur } })
  const field = screen.getByPlaceholder('密码')
  await field.fill('abc12345')
  expect(onChangePassword).not.toHaveBeenCalled()
  // A button elsewhere, on a phone where it does not take the focus.
  document.body.dispatchEvent(new PointerEvent('pointerdown', { bubbles: true }))
  // Nothing is awaited after the dispatch, so the edit has to be told during the event itself.
  expect(onChangePassword.mock.calls).toEqual([['abc12345']])
  await screen.getByRole('button', { name: '显示密码' }).click()
  // Pressing the eye ends no new edit, so the count stays at one.
  expect(onChangePassword).toHaveBeenCalledOnce()
  expect(onOnBlur).toHaveBeenCalledWith(field.element())
  await expect.element(field).toHaveAttribute('type', 'text')
  await screen.getByRole('button', { name: '隐藏密码' }).click()
  await expect.element(field).toHaveAttribute('type', 'password')
})

test('the account id is read again for whoever has signed in', async () => {
  await signInVisitor()
  // A plain false, not a promise: a visitor has neither a phone number nor a Huawei id stored.
  expect(refreshLoginUser()).toBe(false)
  const { id } = await signInRegistered()
  localStore.set('loginUser', 'stale')
  await refreshLoginUser()
  expect(localStore.get('loginUser')).toBe(String(id))
})

test('an id that could not be read stays as it was, and the caller learns of it', async () => {
  await signInRegistered()
  localStore.set('loginUser', 'known')
  await failNext('/remind/getCurrentUserT', { code: 401 })
  // The refresh logs its own failure, yet the returned promise still rejects for a caller that
  // waits.
  await expect(refreshLoginUser()).rejects.toThrow()
  expect(localStore.get('loginUser')).toBe('known')
})
