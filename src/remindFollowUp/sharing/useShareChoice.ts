import { computed, shallowRef } from 'vue'
import { sameId } from '@/contract/core.ts'
import type { Id, YesNo } from '@/contract/core.ts'
import { localStore } from '@/shell/state/storage.ts'
import type { ShareChoice } from '@/shell/state/storage.ts'

/** Whoever can be chosen: a member with an account, or an account that was searched for. */
export interface Candidate {
  /** account */
  userId?: Id
  nickName?: string | null
  userNickName?: string | null
  userName?: string | null
  /** the user himself */
  isOneself?: YesNo
  /** only an account that was searched for has it */
  invitee?: object
}

/** The accounts with which a reminder will be shared, in the order in which they were chosen. The share sheet waits for them. */
export function useShareChoice() {
  const before = localStore.readJson('userItems') ?? []
  const userItems = shallowRef<readonly ShareChoice[]>(before)

  const isSame = (userId: Id | undefined) => (item: ShareChoice) => sameId(item.userId, userId)
  const itemOf = ({ userId }: Candidate) => userItems.value.find(isSame(userId))

  function toggle({ userId, userNickName, nickName, userName, invitee }: Candidate): void {
    if (!userId) return
    const name = userNickName || (invitee ? userName || nickName : nickName || userName) || ''
    userItems.value = userItems.value.some(isSame(userId))
      ? userItems.value.filter((item) => !isSame(userId)(item))
      : [...userItems.value, { userId, isPush: false, name }]
  }

  const setPush = ({ userId }: Candidate, isPush: boolean) =>
    (userItems.value = userItems.value.map((item) => (isSame(userId)(item) ? { ...item, isPush } : item)))

  function store(): void {
    localStore.writeJson(
      'selectUser',
      userItems.value.map(({ userId }) => userId),
    )
    localStore.writeJson('userItems', [...userItems.value])
  }

  const count = computed(() => userItems.value.length)
  /** Nobody is a choice too, for whoever takes an earlier one back. */
  const canStore = computed(() => count.value + before.length > 0)
  return { userItems, count, canStore, itemOf, toggle, setPush, store }
}

export type ShareChoices = ReturnType<typeof useShareChoice>
