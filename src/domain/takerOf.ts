import { isYes, sameId } from '@/contract/core.ts'
import type { Id } from '@/contract/core.ts'
import type { Remind } from '@/contract/remind.ts'
import { isLinked } from './linkedAccount.ts'

/**
 * Names the person who takes the medicine of a reminder: "own", the user himself, an account, or a member without one.
 * What others have planned for the user names his account, what he has planned himself may not.
 */
export function takerOf(remind: Pick<Remind, 'isOneself' | 'userId' | 'takeUser'>, loginUser: Id): string {
  const userId = isLinked(remind) ? remind.userId! : ''
  if (isYes(remind.isOneself) || sameId(userId, loginUser)) return 'own'
  return userId ? `account ${userId}` : `member ${remind.takeUser}`
}
