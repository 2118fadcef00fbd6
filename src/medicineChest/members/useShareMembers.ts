/*
 * Shows who shares a chest or a case and what they did there, with names as the user knows them. A
 * reading fetches the content and the user's own people together; the members and the log rows are
 * computed from both. Accounts in the log that neither list explains are then looked up one after
 * another, and each one found renames its rows. Removing a member writes to the log and reads
 * everything again.
 */
import { computed, reactive, ref, shallowRef } from 'vue'
import { isYes, sameId } from '@/contract/core.ts'
import type { ShareMember } from '@/contract/sharing.ts'
import type { TakeUser } from '@/contract/takeUser.ts'
import { $read } from '@/shell/backend/http.ts'
import { accountId } from '@/shell/user/loginState.ts'
import { $modalOverlay } from '@/shell/popups/modalOverlay.ts'
import type { Failure } from '@/shell/backend/useReading.ts'
import { activityRows, strangers } from './activityRows.ts'
import type { Actor } from './activityRows.ts'
import type { Shared, SharedContent } from './shared.ts'

/** The members of something shared as the user knows them, and what they have done. */
export function useShareMembers(shared: Shared) {
  const content = shallowRef<SharedContent>()
  const hasFailed = ref<Failure>(false)
  const takeUsers = shallowRef<readonly TakeUser[]>([])
  /** accounts that were looked up; one that could not be found is looked up again with the next reading */
  const found = shallowRef<readonly Actor[]>([])

  // The nickname from the user's own list goes before the one stored with the member, which
  // remains for people he doesn't have.
  const known = (member: ShareMember): ShareMember => ({
    ...member,
    nickName: takeUsers.value.find(({ userId }) => sameId(userId, member.userId))?.nickName ?? member.nickName,
  })
  const members = computed(() => content.value?.userList.map(known) ?? [])
  // The order of the lists matters, since the first person with a matching account names the row:
  // members, then own people, then accounts looked up.
  const rows = computed(() =>
    activityRows(
      content.value?.activities ?? [],
      [...members.value, ...takeUsers.value, ...found.value],
      shared.linesOf,
    ),
  )
  // The list has its creator first, so being the creator means being the first entry.
  const mayRemove = computed(() => sameId(members.value[0]?.userId ?? members.value[0]?.id, accountId()))

  async function load(): Promise<void> {
    hasFailed.value = false
    const [read, family] = await Promise.all([shared.read(), $read('/remind/takeUserList', {}, { skipBizToast: true })])
    if (family)
      takeUsers.value = family.map((user) => (isYes(user.isOneself) ? { ...user, userId: user.createBy } : user))
    // Undefined is a failed reading and leaves the old content on screen; null means gone and
    // empties it.
    if (read !== undefined) content.value = read ?? undefined
    hasFailed.value = read === null ? 'gone' : !content.value
    // Not awaited: the rows appear at once, and names fill in later. It has to follow the
    // assignments above, from which it learns who is unknown.
    void findStrangers()
  }

  async function findStrangers(): Promise<void> {
    const unknown = strangers(content.value?.activities ?? [], [...members.value, ...takeUsers.value, ...found.value])
    for (const [account, id] of unknown) {
      // A failed or empty search leaves user undefined, and the account is passed over until the
      // next load.
      const [user] = (await $read('/medicine/searchUser', { id }, { skipBizToast: true })) ?? []
      // The number may be that of the member whom the entry is about.
      if (sameId(user?.id, account)) found.value = [...found.value, { ...user, userId: account }]
    }
  }

  const isRemoving = ref(false)
  async function remove(member: ShareMember): Promise<void> {
    const isSure = await $modalOverlay.confirm('确定执行此操作?')
    // Checked after the dialog, because another removal may have begun while it was open.
    if (!isSure || isRemoving.value) return
    isRemoving.value = true
    if (await shared.remove(member.userId)) shared.log('memberLeft', member, member.userId)
    // Read again after a failure too, so that the list shows what the server holds.
    await load()
    isRemoving.value = false
  }

  return reactive({ content, hasFailed, members, rows, mayRemove, isRemoving, load, remove })
}
