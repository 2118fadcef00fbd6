import { loginDecided } from './startLogin.ts'
import { localStore } from '../state/storage.ts'
import { hasLoggedOut } from '../user/loginState.ts'
import { visitorLogin } from './visitorLogin.ts'

/**
 * Whether there is a login, if need be a new visitor's. On a first start the welcome guide comes before it, and after a
 * log-out the login.
 */
export async function hasLogin(): Promise<boolean> {
  await loginDecided()
  if (localStore.known('token')) return true
  return localStore.get('isGuide') === 'true' && !hasLoggedOut() && visitorLogin('noNavigater')
}
