import { onBeforeUnmount, shallowRef } from 'vue'
import { useRoute } from 'vue-router'
import { isSuccess } from '@/contract/core.ts'
import type { User } from '@/contract/user.ts'
import { afterLogin } from '@/shell/login/afterLogin.ts'
import type { PostResponse } from '@/shell/backend/http.ts'
import { isRegistered, keepLogin } from '@/shell/user/loginState.ts'
import { now } from '@/shell/time/now.ts'
import { noteEarlier } from '@/shell/phoneEntries/earlierEntries.ts'
import { localStore, sessionFlags } from '@/shell/state/storage.ts'
import { ToastError, ToastSuccess } from '@/shell/toast/toast.ts'

/** What the screen knows of the person, where the account has nothing. */
interface Typed {
  phone: string
  userName?: string
  userSculpture?: string
  huaweiId?: string
  /** as typed; missing: this way remembers no account */
  password?: string
  /** the request named the visitor's account, which a new one then takes over */
  tookVisitor?: boolean
}

const justNow = 10 * 60_000

/** Whether the new account is the visitor's, who has registered. */
function isVisitors({ phone, createTime }: User, { tookVisitor }: Typed): boolean {
  if (isRegistered()) return false
  if (phone && sessionFlags.get('registeredPhone') === phone) return true
  const made = createTime ? Date.parse(`${createTime.replace(' ', 'T')}+08:00`) : 0
  return Boolean(tookVisitor) && Math.abs(now().getTime() - made) < justNow
}

/** Keeps the account's password for the next login, enciphered, once for each phone number. */
async function rememberAccount({ phone, userName }: User, password: string): Promise<void> {
  const known = localStore.readJson('userList')
  const accounts = Array.isArray(known) ? known : []
  if (!phone || accounts.some((account) => account?.phone === phone)) return
  const { encipher } = await import('@/widgets/login/passwordCipher.ts')
  localStore.writeJson('userList', [...accounts, { userName, phone, password: encipher(password) }])
}

/** Every way to log in: sends the request, keeps the account and goes on to the home screen. */
export function useLogin() {
  const { query } = useRoute()
  const isBusy = shallowRef(false)
  let hasLeft = false
  onBeforeUnmount(() => (hasLeft = true))

  async function complete(response: PostResponse<User>, typed: Typed, isPhoneKnown: boolean): Promise<void> {
    const { data: reply } = response
    if (!isSuccess(reply)) return ToastError(reply.msg)
    const user = reply.data
    if (!keepLogin(response, { isSamePerson: isVisitors(user, typed) })) return ToastError('登录失败，请重试')
    sessionFlags.remove('registeredPhone')
    localStore.set('userName', user.userName || typed.userName || `药师${typed.phone.slice(7, 11)}`)
    if (typed.userSculpture && !user.userSculpture) localStore.set('headImgUrl', typed.userSculpture)
    if (typed.huaweiId) localStore.set('huaweiId', typed.huaweiId)
    if (query.isUserAdd === 'Y' && typed.password !== undefined)
      await rememberAccount(user, typed.password).catch(console.error)
    ToastSuccess('登录成功')
    // His own are found again with his reminders.
    await afterLogin({ mayLeaveEntries: !isPhoneKnown && localStore.has('entriesFollowedOn') })
  }

  /** A failure has been told centrally. What was typed stays, and the button is free again. */
  async function login(request: () => Promise<PostResponse<User>>, typed: Typed): Promise<void> {
    if (isBusy.value) return
    isBusy.value = true
    try {
      // What this phone holds for the account in use can be read for the last time.
      const isPhoneKnown = await noteEarlier()
      const response = await request()
      // Who has closed the screen meanwhile is busy with something else, as whoever he was.
      if (!hasLeft) await complete(response, typed, isPhoneKnown)
    } catch {
      // The user may try again.
    } finally {
      isBusy.value = false
    }
  }

  return { query, isBusy, login }
}

/** The visitor's account, for requests that may make a new one. */
export const visitorId = (): string | null => (isRegistered() ? null : localStore.known('noLoginId'))
