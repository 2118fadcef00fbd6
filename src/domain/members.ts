import { isYes } from '@/contract/core.ts'
import type { TakeUser } from '@/contract/takeUser.ts'
import { ageOf } from './age.ts'
import { isLinked } from './linkedAccount.ts'

/** The people whose medication the user may plan. */

export interface Member extends TakeUser {
  age?: number
}

export const ageGroup = (age: number | undefined): string =>
  age === undefined ? '' : age < 12 ? '儿童' : age < 18 ? '青少年' : '成人'

/** An account that is linked to a member decides itself who may add reminders for it. */
const allowsReminders = ({ remindAllowList, userCategory }: TakeUser) =>
  Boolean(remindAllowList?.some((entry) => isYes(entry.allow) && Number(entry.userCategory) === Number(userCategory)))

/** `ownBirthday` is the account's: the member record of the user himself has none. */
export const offeredMembers = (list: TakeUser[], ownBirthday: string | null | undefined, now: Date): Member[] =>
  list
    .filter((member) => isYes(member.isOneself) || !isLinked(member) || allowsReminders(member))
    .map((member) => ({ ...member, age: ageOf(isYes(member.isOneself) ? ownBirthday : member.birthday, now) }))
