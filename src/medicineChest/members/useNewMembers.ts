/*
 * Lists the user's own people who could join a shared chest or case, and adds them or invites an
 * account that was found. A reading fills the family and the present members together, and the
 * mark of each candidate is worked out from those members and from what was done since. Adding
 * goes through one entry point that lets a single request run at a time and then either binds the
 * account directly or sends an invitation.
 */
import { computed, reactive, ref, shallowRef } from 'vue'
import { isSuccess, isYes, sameId } from '@/contract/core.ts'
import type { Id } from '@/contract/core.ts'
import type { FoundUser, Invitee, ShareMember } from '@/contract/sharing.ts'
import type { TakeUser } from '@/contract/takeUser.ts'
import { isLinked } from '@/domain/linkedAccount.ts'
import { $read } from '@/shell/backend/http.ts'
import type { Failure } from '@/shell/backend/useReading.ts'
import { accountId, accountNumber } from '@/shell/user/loginState.ts'
import { ToastError, ToastSuccess } from '@/shell/toast/toast.ts'
import type { Shared } from './shared.ts'

/** Somebody who may join: one of the user's own people, or an account that was found. */
export type Candidate = Pick<TakeUser, 'nickName' | 'userId' | 'userNumId'> & Partial<TakeUser>
/**
 * The invitee field is what add looks at to choose between asking somebody and joining him
 * directly.
 */
export type FoundAccount = FoundUser & { userId: Id; invitee: Invitee }

/** 添加, 已添加, 已发送 */
export type Mark = 'new' | 'member' | 'invited'

/** Who can be taken into something shared, and how far that has come for each. */
export function useNewMembers(shared: Shared) {
  // Stays undefined until a first reading succeeds, which is how isRead tells "not read yet" from
  // an empty family.
  const family = shallowRef<readonly TakeUser[]>()
  const members = shallowRef<readonly ShareMember[]>()
  const hasFailed = ref<Failure>(false)
  // Both lists hold ids as strings, so a numeric 7 and a "7" count as the same account.
  const joined = ref<string[]>([])
  const invited = ref<string[]>([])
  /** the account that is being added */
  const busyId = ref<Id>()

  async function load(): Promise<void> {
    hasFailed.value = false
    const [people, content, ownNumber] = await Promise.all([
      $read('/remind/takeUserList'),
      shared.read(),
      accountNumber(),
    ])
    // Both are set or neither is: a family without the members would mark people as new who have
    // long joined.
    if (people && content) {
      members.value = content.userList
      family.value = people.map((user) =>
        isYes(user.isOneself) ? { ...user, userId: accountId() ?? '', userNumId: ownNumber } : user,
      )
    }
    // Null from the shared reading means gone, even if a family is still held. Otherwise a failed
    // repeat counts as no failure as long as an earlier family can be shown.
    hasFailed.value = content === null ? 'gone' : !family.value
  }

  /** Only who has an account can share. */
  const shownFamily = computed(() => family.value?.filter((user) => isLinked(user) && user.userNumId) ?? [])

  function markOf({ userId, isOneself }: Pick<Candidate, 'userId' | 'isOneself'>): Mark {
    // The user himself counts as a member whatever the list says. Joined accounts are checked
    // separately because the member list is not read again after an addition.
    const isMember =
      isYes(isOneself) ||
      joined.value.includes(String(userId)) ||
      members.value?.some((member) => sameId(member.userId, userId))
    if (isMember) return 'member'
    return invited.value.includes(String(userId)) ? 'invited' : 'new'
  }

  async function add(person: Candidate | FoundAccount): Promise<void> {
    // The check and the assignment below run before the first await, so a second tap finds the id
    // already set and is dropped.
    if (busyId.value !== undefined || markOf(person) !== 'new') return
    busyId.value = person.userId
    if ('invitee' in person) await invite(person)
    else await addRouteInShare(person)
    busyId.value = undefined
  }

  /** The user's own people are there at once. */
  async function addRouteInShare({
    userId = '',
    userNumId = '',
    userNickName = '',
    nickName,
  }: Candidate): Promise<void> {
    const reply = await shared.bind(userId)
    // No reply means that the request itself failed; the mark stays "new", so the person can be
    // added again.
    if (!reply) return
    if (!isSuccess(reply)) return ToastSuccess(reply.msg || '加入失败，请稍后再试')
    joined.value.push(String(userId))
    shared.log('memberJoined', { userNumId, userNickName, nickName })
    ToastSuccess('加入成功')
  }

  /** Anybody else is asked first. */
  async function invite({ userId, invitee, nickName, userName }: FoundAccount): Promise<void> {
    const reply = await shared.invite(invitee)
    if (!reply) return
    if (!isSuccess(reply)) return ToastError(reply.msg || '邀请失败，请稍后再试')
    // Only an accepted request gets here. After a refusal the mark remains "new" and the
    // invitation can be repeated.
    invited.value.push(String(userId))
    ToastSuccess(`已共享给${nickName || userName || '成员'}~`)
  }

  return reactive({
    family: shownFamily,
    isRead: computed(() => family.value !== undefined),
    hasFailed,
    busyId,
    load,
    markOf,
    add,
  })
}
