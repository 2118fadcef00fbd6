import { reactive, ref } from 'vue'
import type { Ref } from 'vue'
import { isSuccess } from '@/contract/core.ts'
import type { Reply } from '@/contract/core.ts'
import { $post } from '../backend/http.ts'
import { getCurrentUserT, knowsRegistered } from '../user/loginState.ts'
import { localStore } from '../state/storage.ts'
import { useAppStore } from '../state/store.ts'
import { ToastError, ToastSuccess } from '../toast/toast.ts'
import { useCodeCountdown } from '../login/useCodeCountdown.ts'
import { isNullToast, isPhoneNumToast, phoneNumber } from '../toast/validation.ts'

/** Turns the visitor's account into a registered one by binding a phone number; `onBound` then goes on. */
export function useBindPhone(onBound: () => void) {
  const store = useAppStore()
  /** the sheet is open */
  const isEditPhone = ref(false)
  const newPhoneData = reactive({ phone: '', code: '' })
  /** the agreement is ticked */
  const checkValFlag = ref(false)
  const isSending = ref(false)
  const isBinding = ref(false)
  const { codeShow, count, getPhoneCode, stop } = useCodeCountdown()

  function openSheet(): void {
    Object.assign(newPhoneData, { phone: '', code: '' })
    checkValFlag.value = false
    isEditPhone.value = true
  }

  function isAgreed(): boolean {
    if (!checkValFlag.value) ToastSuccess('请勾选我已阅读并同意')
    return checkValFlag.value
  }

  /** One request at a time. A failure has been told centrally, a refusal is told here. */
  async function request(isBusy: Ref<boolean>, send: () => Promise<{ data: Reply<unknown> }>): Promise<boolean> {
    if (isBusy.value) return false
    isBusy.value = true
    try {
      const { data: reply } = await send()
      if (!isSuccess(reply)) ToastError(reply.msg)
      return isSuccess(reply)
    } catch {
      return false
    } finally {
      isBusy.value = false
    }
  }

  async function getVcCode(): Promise<void> {
    const phone = phoneNumber(newPhoneData.phone)
    if (!isAgreed() || !isPhoneNumToast(phone)) return
    if (!(await request(isSending, () => $post('/user/getBindCode', {}, { phone })))) return
    ToastSuccess('发送成功~')
    getPhoneCode()
  }

  async function changeEditPhone(): Promise<void> {
    const { code } = newPhoneData
    const phone = phoneNumber(newPhoneData.phone)
    if (!isAgreed() || !isPhoneNumToast(phone) || !isNullToast(code, '验证码不能为空')) return
    const id = localStore.known('noLoginId') ?? ''
    const isBound = await request(isBinding, async () => {
      const response = await $post('/user/bindPhone', { id, phone }, { code })
      // Whatever comes next asks whether this is a registered account.
      if (isSuccess(response.data)) await getCurrentUserT({ isSamePerson: true })
      return response
    })
    if (!isBound) return

    isEditPhone.value = false
    checkValFlag.value = false
    store.setBindTouch(false)
    stop()
    ToastSuccess('绑定成功')
    // The visitor's id goes only when the registered one is known.
    if (knowsRegistered()) localStore.remove('noLoginId')
    store.setBindRefreshTick()
    onBound()
  }

  return { isEditPhone, newPhoneData, checkValFlag, isBinding, codeShow, count, openSheet, getVcCode, changeEditPhone }
}
