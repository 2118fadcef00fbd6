import { computed, onActivated, shallowRef } from 'vue'
import { isSuccess } from '@/contract/core.ts'
import type { User } from '@/contract/user.ts'
import { dayNumber, dayOf, dayOfDate } from '@/domain/days.ts'
import { accountNumber, getCurrentUserT } from '@/shell/user/loginState.ts'
import { now } from '@/shell/time/now.ts'
import { saveUser } from '@/shell/user/saveUser.ts'
import type { UserChange } from '@/shell/user/saveUser.ts'
import { localStore } from '@/shell/state/storage.ts'
import { ToastError } from '@/shell/toast/toast.ts'
import { shownPhone } from './shownPhone.ts'

/** The account as its owner sees and changes it. */
export function useProfile() {
  /** until it is read, what is stored of it */
  const user = shallowRef<Partial<User>>({
    userName: localStore.known('userName') ?? '',
    phone: localStore.known('phone') ?? '',
    userSculpture: localStore.known('headImgUrl') ?? '',
  })
  const number = shallowRef(localStore.known('accountNumberId') ?? '')
  const isRead = computed(() => user.value.id !== undefined)
  const hasFailed = shallowRef(false)

  async function getDetail(): Promise<void> {
    const read = await getCurrentUserT()
    if (read) user.value = read
    hasFailed.value = !isRead.value
  }
  onActivated(async () => {
    void getDetail()
    number.value = await accountNumber()
  })

  /** The day of creation is the first. */
  const joinText = computed(() => {
    const day = dayOf(user.value.createTime)
    const days = day ? Math.max(1, dayNumber(dayOfDate(now())) - dayNumber(day) + 1) : 0
    return days ? `已加入Dosiva ${days} 天 · ` : ''
  })

  /** Whether it is stored. A refusal is told; what the user typed is the caller's to keep. */
  async function change(part: UserChange): Promise<boolean> {
    const reply = await saveUser(part)
    if (isSuccess(reply)) {
      user.value = { ...user.value, ...part }
      void getDetail()
      return true
    }
    if (reply) ToastError(reply.msg)
    return false
  }

  return {
    user,
    isRead,
    hasFailed,
    number,
    joinText,
    phone: computed(() => shownPhone(user.value)),
    getDetail,
    change,
  }
}
