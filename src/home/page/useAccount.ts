import { ref, watch } from 'vue'
import { isSuccess } from '@/contract/core.ts'
import { settings } from '@/settings.ts'
import { $get, $post } from '@/shell/http.ts'
import { accountId, isRegistered } from '@/shell/loginState.ts'
import * as nativeBridge from '@/shell/phone/nativeBridge.ts'
import { $routPush } from '@/shell/router.ts'
import { localStore } from '@/shell/storage.ts'
import { useAppStore } from '@/shell/store.ts'
import { ToastError } from '@/shell/toast.ts'
import { visitorLogin } from '@/shell/visitorLogin.ts'

/** The account in use. `onNewVisitor` runs when another visitor's account has taken the place of an expired one. */
export function useAccount(onNewVisitor: () => void) {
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
  const isExpired = ref(false)
  /** That leads to the log-in screen once a run. Who comes back without a login is left in peace. */
  let wasSentToLogin = false

  const store = useAppStore()
  watch(() => store.bindRefreshTick, readLogin)

  /** False when the backend no longer knows the login. */
  async function getCurrentUser(): Promise<boolean> {
    const token = localStore.get('token')
    const reply = await $get('/remind/getCurrentUser').catch(() => undefined)
    // Another login may be in use by now.
    if (!reply || localStore.get('token') !== token) return true
    if (!isSuccess(reply)) {
      void renewLogin()
      return false
    }
    isExpired.value = false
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
      if (await visitorLogin('noNavigater')) onNewVisitor()
      return
    }
    isExpired.value = true
    if (wasSentToLogin) return
    wasSentToLogin = true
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
      const allOn = { remindOneSwitch: 0, remindTwoSwitch: 0, medicineCountSwitch: 0, medicineExpirationSwitch: 0 } as const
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
