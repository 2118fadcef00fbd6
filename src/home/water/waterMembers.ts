import { isYes } from '@/contract/core.ts'
import type { Id } from '@/contract/core.ts'
import type { TakeUser } from '@/contract/takeUser.ts'
import { isLinked } from '@/domain/linkedAccount.ts'
import type { Owner } from './useDrinkRecords.ts'

/** A person whose water can be shown. */
export type WaterMember = Pick<TakeUser, 'nickName'> & Partial<Omit<TakeUser, 'id'>> & { id: Id }

/** The user himself, until his members are known. */
export const oneself: WaterMember = { id: '', nickName: '本人', isOneself: 1 }

/** Only who has an account has a water record. */
export function waterMembers(takeUsers: readonly TakeUser[]): readonly TakeUser[] {
  const able = takeUsers.filter((member) => isYes(member.isOneself) || isLinked(member))
  return able.length ? able : takeUsers
}

export const ownerOf = (member: WaterMember): Owner =>
  !isYes(member.isOneself) && isLinked(member) ? String(member.userId) : ''

/** Whose cards show: those that the record names, in its order, and the user's own first. Without a choice only that. */
export function chosenMembers(members: readonly WaterMember[], drinkUser: string): WaterMember[] {
  const ids = drinkUser.split(';').filter(Boolean)
  const own = members.find(({ isOneself }) => isYes(isOneself)) ?? members[0]
  const chosen = ids.length ? ids.map((id) => members.find((member) => String(member.id) === id)) : [own]
  const known = chosen.filter((member) => member !== undefined)
  const isOwn = ({ isOneself }: WaterMember) => isYes(isOneself)
  return [...known.filter(isOwn), ...known.filter((member) => !isOwn(member))]
}
