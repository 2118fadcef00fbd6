import { isYes, sameId } from '@/contract/core.ts'
import type { Id } from '@/contract/core.ts'
import type { Remind } from '@/contract/remind.ts'
import { isLinked } from './linkedAccount.ts'

type Taken = Pick<Remind, 'isOneself' | 'userId' | 'takeUser'> & Pick<Partial<Remind>, 'isShare'>

/**
 * Names the person who takes the medicine of a reminder: "own", the user himself, an account, or a member without one.
 * What others have planned for the user names his account, what he has planned himself may not. `ownMember`: the user's own
 * among the members, for lists that don't say `isOneself`.
 */
export function takerOf(remind: Taken, loginUser: Id, ownMember?: Id): string {
  const userId = isLinked(remind) ? remind.userId! : ''
  const isOneself = ownMember === undefined ? isYes(remind.isOneself) : sameId(remind.takeUser, ownMember)
  if ((userId && sameId(userId, loginUser)) || (isOneself && !isYes(remind.isShare))) return 'own'
  return userId ? `account ${userId}` : `member ${remind.takeUser}`
}

/** Whether another account shares it, and somebody else takes it. */
export const isOthers = (remind: Taken, loginUser: Id): boolean =>
  isYes(remind.isShare) && takerOf(remind, loginUser) !== 'own'

export const others = '他人'

/**
 * Its name for the person who takes it: "本人" for the user himself, whatever others call him who have planned something for
 * him, and for nobody else: whoever shares a reminder may call its taker so, too.
 */
export function personOf(remind: Taken & Pick<Remind, 'nickName'>, loginUser: Id): string {
  if (takerOf(remind, loginUser) === 'own') return '本人'
  const name = remind.nickName ?? ''
  return isYes(remind.isShare) && ['', '本人'].includes(name.trim()) ? others : name
}
