import { isYes, sameId } from '@/contract/core.ts'
import type { Id } from '@/contract/core.ts'
import type { Case } from '@/contract/case.ts'
import type { MedicineChest } from '@/contract/medicine.ts'
import type { Remind } from '@/contract/remind.ts'
import type { RemindShareUser } from '@/contract/remindShare.ts'
import type { ShareMember } from '@/contract/sharing.ts'
import type { TakeUser } from '@/contract/takeUser.ts'
import { isLinked } from '@/domain/linkedAccount.ts'

/** What the user and one of his members manage together: found by the ids that reminders, cases and chests carry. */

export interface Shared {
  id: Id
  name: string
  /** who shares it with whom */
  shareText: string
}

const given = '我共享给TA · 可编辑'
const received = 'TA共享给我 · 可编辑'

/** The member has this account, or this is his record. */
const isHis = ({ id, userId }: TakeUser, shared: Id) =>
  (isLinked({ userId }) && sameId(userId, shared)) || sameId(id, shared)

/** How the user and his member manage a reminder together, if they do. `users`: who sees it. */
function relationOf(
  member: TakeUser,
  { createBy, isShare, takeUser }: Remind,
  users: readonly RemindShareUser[],
  own: Id | null,
): string | undefined {
  const accountsOf = (isCreator: boolean) =>
    users
      .filter(({ shareType }) => (shareType === 0) === isCreator)
      .flatMap(({ id, userId }) => [id, userId])
      .filter((id): id is Id => Boolean(id) && !sameId(id, own))
  const isAmong = (accounts: readonly Id[]) => accounts.some((id) => isHis(member, id))
  const creators = accountsOf(true)
  const isTaker = sameId(takeUser, member.id)
  // One that is shared with the user may name him as its creator all the same.
  if (sameId(createBy, own) && !(isYes(isShare) && creators.length)) {
    if (isAmong(accountsOf(false))) return given
    return isTaker ? '我在帮TA记录 · 可编辑' : undefined
  }
  const isFromHim = (isLinked(member) && sameId(createBy, member.userId)) || (isYes(isShare) && isAmong(creators))
  return isTaker || isFromHim ? 'TA共享给我 · 可查看' : undefined
}

/** `shares`: who sees each reminder, by its id, as far as that was read. */
export function remindsWith(
  member: TakeUser,
  reminds: readonly Remind[],
  shares: ReadonlyMap<number, readonly RemindShareUser[]>,
  own: Id | null,
): Shared[] {
  if (isYes(member.isOneself)) return []
  return reminds.flatMap((remind) => {
    const shareText = !isYes(remind.isCutOff) && relationOf(member, remind, shares.get(remind.id) ?? [], own)
    return shareText ? { id: remind.id, name: remind.medicineName, shareText } : []
  })
}

/** `own` cases are the user's, `shared` ones somebody's who shares them with him. */
export function casesWith(
  member: TakeUser,
  { own, shared }: { own: readonly Case[]; shared: readonly Case[] },
  account: Id | null,
): Shared[] {
  if (isYes(member.isOneself) || !isLinked(member)) return []
  const isMember = ({ userId }: { userId: Id }) => sameId(userId, member.userId) && !sameId(userId, account)
  const creatorOf = ({ caseCreateUser, createBy }: Case & { caseCreateUser?: Id; createBy?: Id }) =>
    caseCreateUser ?? createBy
  const known = new Set(own.map(({ id }) => String(id)))
  const fits = (one: Case, isOwn: boolean) => {
    const users = one.userList ?? []
    if (isMember({ userId: creatorOf(one) ?? '' })) return true
    return isOwn
      ? users.some(isMember)
      : isMember(users.find(({ userRuler }) => Number(userRuler) === 1) ?? { userId: '' }) ||
          isMember(users[0] ?? { userId: '' })
  }
  const text = (one: Case, isOwn: boolean) => (isOwn || sameId(creatorOf(one), account) ? given : received)
  const pick = (list: readonly Case[], isOwn: boolean) =>
    list
      .filter((one) => fits(one, isOwn))
      .map((one) => ({ id: one.id, name: one.caseName, shareText: text(one, isOwn) }))
  return [
    ...pick(own, true),
    ...pick(
      shared.filter(({ id }) => !known.has(String(id))),
      false,
    ),
  ]
}

/** `members`: of the user's own shared chests, by chest id. */
export function chestsWith(
  member: TakeUser,
  chests: readonly MedicineChest[],
  members: ReadonlyMap<string, readonly ShareMember[]>,
  own: Id | null,
): Shared[] {
  if (isYes(member.isOneself) || !isLinked(member)) return []
  return chests.flatMap((chest) => {
    if (Number(chest.type) !== 2) return []
    const isOwn = !chest.createBy || sameId(chest.createBy, own)
    const users = (members.get(String(chest.id)) ?? [])
      .map(({ userId, id }) => userId || (id ?? ''))
      .filter((id) => !sameId(id, own))
    const fits = isOwn ? users.some((id) => isHis(member, id)) : isHis(member, chest.createBy!)
    return fits
      ? { id: chest.id, name: chest.medicineChestName || '家庭药箱', shareText: isOwn ? given : received }
      : []
  })
}
