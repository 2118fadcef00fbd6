import { shallowRef } from 'vue'
import { isSuccess } from '@/contract/core.ts'
import { $get, $post, saysExpired } from '@/shell/backend/http.ts'
import { leaveAccount } from '@/shell/login/leaveAccount.ts'
import { $modalOverlay } from '@/shell/popups/modalOverlay.ts'
import { mayBeLeft, noteEarlier } from '@/shell/phoneEntries/earlierEntries.ts'
import { ToastError, ToastSuccess } from '@/shell/toast/toast.ts'
import { endsWithAccount } from '../plansThatEnd.ts'

/** Logging out, and closing the account. */
export function useLeave() {
  // Who leaves without a network needs a screen to go to.
  import('../login/LoginScreen.vue').catch(() => {})
  const isLeaving = shallowRef(false)

  /** Without its records nobody can tell what an earlier version of the application has left in the phone. */
  async function tellUnknown(isKnown: boolean): Promise<void> {
    if (!isKnown) await $modalOverlay.alert(mayBeLeft)
  }

  async function leave(run: () => Promise<void>): Promise<void> {
    if (isLeaving.value) return
    isLeaving.value = true
    await run().finally(() => (isLeaving.value = false))
  }

  const signOut = () =>
    leave(async () => {
      // Without a network they do not learn that this phone no longer rings.
      const others = navigator.onLine
        ? '此账号的其他手机打开应用后会继续提醒'
        : '现在没有网络，此账号的其他手机可能不会接着提醒'
      if (!(await $modalOverlay.confirm(`将清空所有的应用提醒，<br>闹钟需自行删除<br>${others}`))) return
      await tellUnknown(await noteEarlier())
      await leaveAccount()
    })

  async function isGone(): Promise<boolean> {
    try {
      return !isSuccess(await $get('/remind/getCurrentUser', {}, { skipBizToast: true }))
    } catch (error) {
      return saysExpired(error)
    }
  }

  const logOff = () =>
    leave(async () => {
      const message = `注销账号将清空账号信息，<br>闹钟需自行删除。${await endsWithAccount()}`
      const question = { title: '温馨提示', message, confirmButtonClass: 'danger' } as const
      if (!(await $modalOverlay.confirm(question))) return
      const isKnown = await noteEarlier()
      const response = await $post('/remind/logOff').catch(() => undefined)
      if (response && !isSuccess(response.data)) return ToastError(response.data.msg)
      // Not answered: an account that the backend no longer knows was closed all the same.
      if (!response && !(await isGone())) return
      await tellUnknown(isKnown)
      ToastSuccess('注销成功')
      await leaveAccount({ isClosed: true })
    })

  return { isLeaving, signOut, logOff }
}
