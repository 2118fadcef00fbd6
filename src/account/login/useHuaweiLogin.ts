import { onMounted, shallowRef } from 'vue'
import { $post } from '@/shell/backend/http.ts'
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

/** A shell that never answers must not keep the button for good. */
const patience = 60_000

/**
 * Logging in with the Huawei account of the phone. Every login screen begins so when it is opened with
 * ?huaweiLogin=huaweiLogin. `mayStart`: the agreement is ticked, where the screen asks for it.
 */
export function useHuaweiLogin({ login, query }: ReturnType<typeof useLogin>, mayStart = () => true) {
  const isAsking = shallowRef(false)

  async function loginByHuawei(): Promise<void> {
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

  onMounted(() => query.huaweiLogin === 'huaweiLogin' && void loginByHuawei())
  return { isAsking, loginByHuawei }
}
