import { computed, shallowRef } from 'vue'
import { isYes, sameId } from '@/contract/core.ts'
import type { TakeUser } from '@/contract/takeUser.ts'
import { isLinked } from '@/domain/linkedAccount.ts'
import { offeredMembers } from '@/domain/members.ts'
import { $read } from '@/shell/backend/http.ts'
import { accountId } from '@/shell/user/loginState.ts'
import { now } from '@/shell/time/now.ts'
import type { ShownDay } from './shownDay.ts'

/** The record of a person: picture, remark, and whether the user may plan his medication. */
export function usePerson({ takeUser, userId }: Omit<ShownDay, 'day'>) {
  const takeUserData = shallowRef<TakeUser>()

  const isHis = (member: TakeUser) => {
    if (!isLinked({ userId })) return sameId(member.id, takeUser)
    return sameId(member.userId, userId) || (sameId(userId, accountId()) && isYes(member.isOneself))
  }

  let readings = 0
  async function getTakeUserList(): Promise<void> {
    const reading = ++readings
    const members = await $read('/remind/takeUserList')
    if (members && reading === readings) takeUserData.value = members.find(isHis)
  }

  return {
    takeUserData,
    isAddRemind: computed(
      () => takeUserData.value !== undefined && offeredMembers([takeUserData.value], null, now()).length > 0,
    ),
    getTakeUserList,
  }
}
