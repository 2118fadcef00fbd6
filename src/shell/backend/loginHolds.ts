import { isSuccess } from '@/contract/core.ts'
import { localStore, sessionFlags } from '../state/storage.ts'
import { ToastError } from '../toast/toast.ts'
import { $get, loginExpired, openLogin, saysExpired } from './http.ts'

async function ask(): Promise<boolean> {
  const token = localStore.get('token')
  const holds = await $get('/remind/getCurrentUser', {}, { isUnseen: true }).then(
    isSuccess,
    (error) => !saysExpired(error),
  )
  return holds || localStore.get('token') !== token
}

let asking: Promise<boolean> | undefined

/**
 * A refusal (401) may be about the request, or mean that the login has expired: then a registered user is told so and led to
 * the login, and this resolves false. A visitor has nothing to log in with: the home screen gives him a new account.
 * `isAction`: he has just asked for something. Who only looks on, back from the login without one, is left in peace.
 */
export async function loginHolds({ isAction = false } = {}): Promise<boolean> {
  if (localStore.get('loginCheckFlag') !== 'Y') return true
  if (await (asking ??= ask().finally(() => (asking = undefined)))) return true
  if (!isAction && sessionFlags.get('loginExpired') === 'Y') return false
  ToastError(loginExpired, 2000)
  void openLogin()
  return false
}
