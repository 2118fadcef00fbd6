/*
 * Reads the user's list of members and picks the record of one person from it. Both results are
 * computed from that reading, so they follow each new one; until a record is found, adding a
 * reminder is not offered.
 */
import { computed } from 'vue'
import { isYes, sameId } from '@/contract/core.ts'
import type { TakeUser } from '@/contract/takeUser.ts'
import { isLinked } from '@/domain/linkedAccount.ts'
import { offeredMembers } from '@/domain/members.ts'
import { $get } from '@/shell/backend/http.ts'
import { useReading } from '@/shell/backend/useReading.ts'
import { accountId } from '@/shell/user/loginState.ts'
import { now } from '@/shell/time/now.ts'
import type { ShownDay } from './shownDay.ts'

/** The record of a person: picture, remark, and whether the user may plan his medication. */
export function usePerson({ takeUser, userId }: Omit<ShownDay, 'day'>) {
  // A linked person is matched by account, others by member id. The user's own entry also counts
  // by its `isOneself` mark.
  const isHis = (member: TakeUser) => {
    if (!isLinked({ userId })) return sameId(member.id, takeUser)
    return sameId(member.userId, userId) || (sameId(userId, accountId()) && isYes(member.isOneself))
  }

  const members = useReading(() => $get('/remind/takeUserList'))
  const takeUserData = computed(() => members.data?.find(isHis))

  return {
    takeUserData,
    isAddRemind: computed(
      () => takeUserData.value !== undefined && offeredMembers([takeUserData.value], null, now()).length > 0,
    ),
    getTakeUserList: members.read,
  }
}
