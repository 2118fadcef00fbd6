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
  if (holds || localStore.get('token') !== token) return true
  // Whoever has come back from the login without one is left in peace.
  if (sessionFlags.get('loginExpired') === 'Y') return false
  ToastError(loginExpired, 2000)
  void openLogin()
  return false
}

let asking: Promise<boolean> | undefined

/**
 * A refusal (401) may be about the request, or mean that the login has expired: then a registered user is told so and led to
 * the login, and this resolves false. A visitor has nothing to log in with: the home screen gives him a new account.
 */
export const loginHolds = async (): Promise<boolean> =>
  localStore.get('loginCheckFlag') !== 'Y' || (asking ??= ask().finally(() => (asking = undefined)))
