import { computed, ref, shallowRef } from 'vue'
import { isSuccess, sameId } from '@/contract/core.ts'
import type { Id } from '@/contract/core.ts'
import type { RemindShareUser } from '@/contract/remindShare.ts'
import type { TakeUser } from '@/contract/takeUser.ts'
import { $find, $post, $read } from '@/shell/backend/http.ts'
import { accountId } from '@/shell/user/loginState.ts'
import { $modalOverlay } from '@/shell/popups/modalOverlay.ts'
import { ToastError } from '@/shell/toast/toast.ts'
import type { Failure } from '@/shell/backend/useReading.ts'

type Rights = Pick<RemindShareUser, 'isEdit' | 'isPush'>

export type Member = RemindShareUser & Pick<Partial<TakeUser>, 'avatar'>

/** With the name and the picture that the user himself has given him. */
function known(person: RemindShareUser, takeUsers: readonly TakeUser[]): Member {
  const { nickName, avatar } = (takeUsers.find(({ userId }) => sameId(userId, person.id)) ?? person) as Member
  return { ...person, nickName, avatar }
}

/** The people of one reminder, and what creator and taker may change about those with whom it is shared. */
export function useMembers() {
  const remindId = ref('')
  const members = shallowRef<readonly Member[]>()
  const hasFailed = ref<Failure>(false)
  let latest = 0

  /** Of the same reminder unless another is named, whose people take the place of the last ones at once. */
  async function load(id = remindId.value): Promise<void> {
    if (id !== remindId.value) members.value = undefined
    remindId.value = id
    hasFailed.value = false
    const turn = ++latest
    const [people, takeUsers] = await Promise.all([
      $find('/remind/share/user/get', { remindId: id }),
      $read('/remind/takeUserList', {}, { skipBizToast: true }),
    ])
    if (turn !== latest) return
    hasFailed.value = people === null ? 'gone' : !people
    if (people !== undefined) members.value = people?.map((person) => known(person, takeUsers ?? []))
  }

  const canManage = computed(
    () => members.value?.some(({ id, shareType }) => Number(shareType) !== 2 && sameId(id, accountId())) ?? false,
  )

  /** accounts whose rights are being changed */
  const changing = shallowRef<readonly Id[]>([])
  /** A switch turns when the backend has agreed. */
  async function changeSelect(member: RemindShareUser, change: Partial<Rights>): Promise<void> {
    if (changing.value.includes(member.id)) return
    const remind = remindId.value
    changing.value = [...changing.value, member.id]
    const { isEdit = false, isPush = false } = { ...member, ...change }
    const rights = { isEdit, isPush }
    const response = await $post(
      '/remind/share/user/edit',
      { remindId: remind, userId: member.id, ...rights },
      { remind },
    ).catch(() => undefined)
    changing.value = changing.value.filter((id) => id !== member.id)
    if (remind !== remindId.value) return
    if (isSuccess(response?.data)) {
      latest++
      members.value = members.value?.map((other) => (other.id === member.id ? { ...other, ...rights } : other))
    } else if (response) ToastError(response.data.msg)
    // Without an answer it may have been done.
    else void load()
  }

  async function goDeleteShareMember({ id: userId }: RemindShareUser): Promise<void> {
    if (!(await $modalOverlay.confirm('确定执行此操作?'))) return
    const response = await $post('/remind/share/user/delete', { remindId: remindId.value, userId }).catch(
      () => undefined,
    )
    if (response && !isSuccess(response.data)) ToastError(response.data.msg)
    await load()
  }

  return { remindId, members, hasFailed, canManage, changing, load, changeSelect, goDeleteShareMember }
}
