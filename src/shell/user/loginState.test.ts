/*
 * Drives the login code against a faked backend and reads the outcome from local storage, whose
 * keys decide who counts as registered. A test sets `backend.user` before it has the account read
 * again.
 */
import { beforeEach, expect, test, vi } from 'vitest'
import type { User } from '@/contract/user.ts'
import { localStore } from '../state/storage.ts'
import { getCurrentUserT, isRegistered, keepLogin } from './loginState.ts'

/**
 * Vitest lifts `vi.mock` above the imports, so an object that its factory uses has to be hoisted
 * too.
 */
const backend = vi.hoisted(() => ({ user: {} as Partial<User> }))
vi.mock('../backend/http.ts', () => ({
  $get: async () => ({ code: 200, data: backend.user }),
  $read: async () => null,
}))
vi.mock('../backend/usage.ts', () => ({ getUploadErrorLog: () => {} }))
vi.mock('../phone/nativeBridge.ts', () => ({ loginToken: () => {} }))

beforeEach(() => localStorage.clear())
const logIn = (user: Partial<User>, isVisitor = false) =>
  keepLogin({ status: 200, headers: { token: 't' }, data: { code: 200, data: user as User } }, { isVisitor })

test('a visitor stays one when no answer names the kind of his account, until he has registered', async () => {
  logIn({ id: 7, userName: '游客7' }, true)
  expect([isRegistered(), localStore.get('noLoginId'), localStore.get('loginUser')]).toEqual([false, '7', null])
  // Without a kind or a phone number, the id 7 still equals the stored `noLoginId`, so the reply
  // is marked 3. The phone number further down ends that.
  backend.user = { id: 7, userName: '游客7' }
  expect(await getCurrentUserT()).toMatchObject({ accountSource: 3 })
  expect(isRegistered()).toBe(false)
  backend.user = { id: 7, phone: '13900000007' }
  await getCurrentUserT()
  expect([isRegistered(), localStore.get('loginUser')]).toEqual([true, '7'])
})

test('whoever logs in with his number is registered, also where the answer does not say so', () => {
  logIn({ id: 7 }, true)
  logIn({ id: 8, phone: '13900000008' })
  expect([isRegistered(), localStore.get('loginUser'), localStore.get('noLoginId')]).toEqual([true, '8', null])
})
