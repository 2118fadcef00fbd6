import { ref, watch } from 'vue'
import { isSuccess, sameId } from '@/contract/core.ts'
import { settings } from '@/settings.ts'
import { isSigningIn } from '../navigation/guards.ts'
import { $get, $post, saysExpired } from '../backend/http.ts'
import { accountId, isRegistered } from '../user/loginState.ts'
import * as nativeBridge from '../phone/nativeBridge.ts'
import { $routPush, router } from '../navigation/router.ts'
import { localStore, sessionFlags } from '../state/storage.ts'
import { useAppStore } from '../state/store.ts'
import { ToastError } from '../toast/toast.ts'
import { visitorLogin } from './visitorLogin.ts'

const secondLook = 3000

/**
 * The account in use. `onLogin` runs when what was refused can be read again: the login holds after all, or another
 * visitor's account has taken its place.
 */
export function useAccount(onLogin: () => void) {
  const loginUser = ref(accountId() ?? '')
  const isPhone = ref(false)
  /** the account may see which medicines don't go together */
  const isPermission = ref(false)

  function readLogin(): void {
    loginUser.value = accountId() ?? ''
    isPhone.value = Boolean(localStore.known('phone'))
  }
  readLogin()
  /** the registered user's login has expired */
  const isExpired = ref(isRegistered() && sessionFlags.get('loginExpired') === 'Y')
  /** That leads to the log-in screen once a run. Who comes back without a login is left in peace. */
  let wasSentToLogin = isExpired.value

  const store = useAppStore()
  watch(() => store.bindRefreshTick, readLogin)

  /** The question that is under way, with its second look. */
  let asking: Promise<boolean> | undefined

  /** False when the backend no longer knows the login. */
  const getCurrentUser = () => (asking ??= askTwice().finally(() => (asking = undefined)))

  /** One refusal may be a mishap of the backend's, and a visitor's account is lost with its login. */
  async function askTwice(): Promise<boolean> {
    const token = localStore.get('token')
    if (await isKnown(token)) return true
    await new Promise((resolve) => window.setTimeout(resolve, secondLook))
    if (await isKnown(token)) {
      onLogin()
      return true
    }
    void renewLogin()
    return false
  }

  async function isKnown(token: string | null): Promise<boolean> {
    // Another login may be in use by now, and without an answer nobody knows.
    if (localStore.get('token') !== token) return true
    const reply = await $get('/remind/getCurrentUser').catch((error: unknown) =>
      saysExpired(error) ? { code: 401 as const } : undefined,
    )
    if (!reply || localStore.get('token') !== token) return true
    if (!isSuccess(reply)) return false
    isExpired.value = false
    sessionFlags.remove('loginExpired')
    if (!reply.data) return true
    const number = String(reply.data)
    if (!localStore.get('initSwitch')) void getInitPushStatus()
    isPermission.value = settings.interactionAccounts.includes(number)
    localStore.set('accountNumberId', number)
    try {
      nativeBridge.saveConvertId(number)
    } catch {
      // This version of the shell has no use for it.
    }
    return true
  }

  /** A refusal is told to the user, unless it only means that his login has expired. */
  async function explainRefusal(message: string): Promise<void> {
    if (await getCurrentUser()) ToastError(message)
  }

  /** The backend no longer knows this login. A visitor gets a new account; a registered user has to log in himself. */
  async function renewLogin(): Promise<void> {
    if (!isRegistered()) {
      const lost = accountId()
      if (!(await visitorLogin('noNavigater'))) return
      onLogin()
      // He may have logged in himself meanwhile.
      if (isRegistered() || sameId(lost, accountId())) return
      const { offerLogin, tellLostRecords } = await import('./lostRecords.ts')
      return lost ? tellLostRecords() : offerLogin()
    }
    isExpired.value = true
    sessionFlags.set('loginExpired', 'Y')
    if (wasSentToLogin) return
    wasSentToLogin = true
    // He may be typing his number there already.
    if (isSigningIn(router.currentRoute.value.path)) return
    ToastError('登录已过期，请重新登录')
    openLogin()
  }

  const openLogin = () => void $routPush({ path: '/login', query: { redirect: '/remindMeds' } })

  return { loginUser, isPhone, isPermission, isExpired, readLogin, openLogin, getCurrentUser, explainRefusal }
}

/** Gives a new account its notification switches: all on, but for medicines that run low. */
async function getInitPushStatus(): Promise<void> {
  const token = localStore.get('token')
  // What was begun for one account must not end with another one's switches.
  const isOver = () => localStore.get('token') !== token
  try {
    let known = await $get('/push/getSwitchInfo')
    if (!isSuccess(known) || isOver()) return
    if (!known.data?.id) {
      const allOn = {
        remindOneSwitch: 0,
        remindTwoSwitch: 0,
        medicineCountSwitch: 0,
        medicineExpirationSwitch: 0,
      } as const
      const { data: made } = await $post('/push/initSwitch', allOn)
      if (!isSuccess(made) || isOver()) return
      known = await $get('/push/getSwitchInfo')
      if (!isSuccess(known) || !known.data?.id || isOver()) return
      await $post('/push/changeSwitch', { ...known.data, medicineCountSwitch: 1 })
      if (isOver()) return
    }
    localStore.set('initSwitch', '1')
  } catch {
    // Tried again when the screen is shown next.
  }
}
