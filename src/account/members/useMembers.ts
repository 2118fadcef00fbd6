/*
 * Reads the members the user looks after and serves them as one reactive object, split by category
 * and by linked account. `read` is the entry point: it refreshes the list, the stored phone
 * numbers and the pending link, and the computed lists follow from these. `userCategory` decides
 * which category the two link lists show.
 */
import { computed, reactive, ref, shallowRef } from 'vue'
import { isYes, sameId } from '@/contract/core.ts'
import type { Id } from '@/contract/core.ts'
import type { TakeUser } from '@/contract/takeUser.ts'
import type { User } from '@/contract/user.ts'
import { isLinked } from '@/domain/linkedAccount.ts'
import { $get } from '@/shell/backend/http.ts'
import { useReading } from '@/shell/backend/useReading.ts'
import { getCurrentUserT } from '@/shell/user/loginState.ts'
import { localStore, sessionFlags } from '@/shell/state/storage.ts'
import { isMobileNumber } from '@/shell/toast/validation.ts'

/** The people whose medication the user looks after, by kind and by whether they have an account. */
export function useMembers() {
  const user = shallowRef<User>()
  const list = useReading(() => $get('/remind/takeUserList'))
  const members = computed(() => list.data)
  const userCategory = ref<1 | 2>(1)
  const phones = shallowRef<Record<string, string>>({})
  /** whose account was asked to be linked last in this run */
  const pending = ref(sessionFlags.get('pendingLinkTakeUser'))

  /** False when the members could not be read; what was there stays. */
  async function read(): Promise<boolean> {
    // Not awaited, so a slow account never delays the members. A reply without an account keeps
    // the user already held.
    void getCurrentUserT().then((account) => (user.value = account ?? user.value))
    if (!(await list.read())) return false
    const known = members.value ?? []
    phones.value = localStore.readJson('memberPhones') ?? {}
    // With nobody left in category 2 the selection returns to 1, or the lists would stay on an
    // empty category.
    if (!known.some((member) => Number(member.userCategory) === 2)) userCategory.value = 1
    // Read again here because the flag may have been set since this composable was created.
    pending.value = sessionFlags.get('pendingLinkTakeUser')
    // Once the awaited member is linked, the flag has done its work and goes from both the session
    // and the ref.
    if (known.some((member) => sameId(member.id, pending.value) && isLinked(member))) {
      sessionFlags.remove('pendingLinkTakeUser')
      pending.value = null
    }
    return true
  }

  // Counts the user's own entry too if it has this category; `shown` leaves that entry out.
  const countOf = (category: 1 | 2) =>
    (members.value ?? []).filter((member) => Number(member.userCategory) === category).length
  const shown = computed(() =>
    (members.value ?? []).filter(
      (member) => !isYes(member.isOneself) && Number(member.userCategory) === userCategory.value,
    ),
  )

  /** By which he can be found: a mobile number, or the number of his account. */
  function numberOf(member: TakeUser): { label: string; number: string } | undefined {
    const { phone, mobile, userPhone, linkPhone, id, userName = '' } = member
    // `||` passes over empty strings as well as missing values, so the first number with content
    // wins. The stored `memberPhones` come after the member's own fields and before `linkPhone`.
    const given = phone || mobile || userPhone || phones.value[String(id)] || linkPhone
    // A user name counts only for a linked member, and only if it has the form of a mobile number.
    const number = given || (isLinked(member) && isMobileNumber(userName) ? userName : '')
    return number ? { label: isMobileNumber(number) ? '手机号' : 'Dosiva号', number } : undefined
  }

  return reactive({
    user,
    members,
    hasFailed: computed(() => list.hasFailed),
    userCategory,
    read,
    self: computed(() => members.value?.find(({ isOneself }) => isYes(isOneself))),
    familyNum: computed(() => countOf(1)),
    doctorNum: computed(() => countOf(2)),
    linkList: computed(() => shown.value.filter(isLinked)),
    noLinkList: computed(() => shown.value.filter((member) => !isLinked(member))),
    numberOf,
    isPendingLink: (member: TakeUser) => !isLinked(member) && sameId(member.id, pending.value as Id | null),
  })
}
export type Members = ReturnType<typeof useMembers>
