import { onMounted, shallowRef } from 'vue'
import { escapeHtml } from '@/domain/text.ts'
import { $post, $read } from '@/shell/backend/http.ts'
import { $modalOverlay } from '@/shell/popups/modalOverlay.ts'
import { localStore } from '@/shell/state/storage.ts'
import { today } from '@/shell/time/now.ts'
import { isRegistered } from '@/shell/user/loginState.ts'
import { installCallback } from '@/shell/phone/nativeCallbacks.ts'
import * as nativeBridge from '@/shell/phone/nativeBridge.ts'
import { ToastSuccess } from '@/shell/toast/toast.ts'
import { visitorId } from './useLogin.ts'
import type { useLogin } from './useLogin.ts'

/** What the shell answers, unless it says "error". */
interface HuaweiAccount {
  nickname?: string
  mobileNumber?: string
  unionId: string
  headImgUrl?: string
  authorizationCode?: string
}

function readAnswer(answer: string): HuaweiAccount | undefined {
  try {
    const account = JSON.parse(answer) as HuaweiAccount | null
    return account?.unionId ? account : undefined
  } catch {
    return undefined
  }
}

/** Another account takes the place of the one in use: its reminders leave this phone, and a visitor's with them. */
async function mayReplace(next: string): Promise<boolean> {
  const account = `华为账号${next && `“${escapeHtml(next)}”`}`
  if (isRegistered()) {
    const present = escapeHtml(localStore.known('userName') || localStore.known('phone') || '原来的账号')
    return $modalOverlay.confirm({
      title: '换一个账号登录？',
      message: `现在登录的是“${present}”。要换成${account}吗？“${present}”的提醒会从这台手机移除。`,
      confirmButtonText: '换账号',
      cancelButtonText: '不换',
    })
  }
  if (!visitorId()) return true
  const reminds = await $read('/remind/getRemindList1', { clockDate: today.value }, { isUnseen: true })
  if (reminds && !reminds.length) return true
  return $modalOverlay.confirm({
    title: '用华为账号登录？',
    message: `现在没有登录，用药提醒只记在这台手机上。如果${account}是新账号，提醒会带过去；如果以前用过，提醒不会带过去，并从这台手机移除。`,
    confirmButtonText: '登录',
    cancelButtonText: '不登录',
  })
}

/** A shell that never answers must not keep the button for good. */
const patience = 60_000

/**
 * Logging in with the Huawei account of the phone. Every login screen begins so when it is opened with
 * ?huaweiLogin=huaweiLogin. `mayStart`: the agreement is ticked, where the screen asks for it.
 */
export function useHuaweiLogin({ login, query }: ReturnType<typeof useLogin>, mayStart = () => true) {
  const isAsking = shallowRef(false)

  /** `isTapped`: the user wants it. Else an address began it, which a touched tag or a link may have brought. */
  async function loginByHuawei({ isTapped = true } = {}): Promise<void> {
    if (isAsking.value || !mayStart()) return
    isAsking.value = true
    try {
      const answer = await new Promise<string>((resolve) => {
        installCallback('huaweiLoginResult', resolve)
        window.setTimeout(resolve, patience, 'error')
        nativeBridge.huaweiLogin()
      })
      const account = readAnswer(answer)
      if (!account) return ToastSuccess('登录失败')
      const {
        nickname: userName = '',
        headImgUrl: userSculpture = '',
        unionId: huaweiId,
        authorizationCode = '',
      } = account
      const phone = account.mobileNumber || String(query.phone ?? '')
      if (!isTapped && !(await mayReplace(userName || phone))) return
      const body = { phone, password: '', userName, accountSource: 1, huaweiId, userSculpture, authorizationCode }
      const request = () => $post('/user/login', isRegistered() ? body : { ...body, id: visitorId() })
      await login(request, { phone, userName, userSculpture, huaweiId, password: '', tookVisitor: !isRegistered() })
    } catch (error) {
      console.error('the shell offers no Huawei login', error)
      ToastSuccess('登录失败')
    } finally {
      isAsking.value = false
    }
  }

  onMounted(() => query.huaweiLogin === 'huaweiLogin' && void loginByHuawei({ isTapped: false }))
  return { isAsking, loginByHuawei }
}
