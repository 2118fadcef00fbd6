import type { Id } from '@/contract/core.ts'
import type { Remind } from '@/contract/remind.ts'
import { dayOfDate } from './days.ts'
import { isLinked } from './linkedAccount.ts'
import { takerOf } from './takerOf.ts'
import { onServerClock, userInScope } from './tzAdapter.ts'
import type { TzAdapter } from './tzAdapter.ts'

/**
 * The present moment on the clock of whoever takes the doses of a day. The user has his phone's. The others are at home,
 * hours ahead of him or behind, unless their times were moved with his.
 */
export function takerClock(
  remind: Pick<Remind, 'isOneself' | 'userId' | 'takeUser'>,
  day: string,
  now: Date,
  account: Id,
  tz?: TzAdapter | null,
): Date {
  if (takerOf(remind, account) === 'own' || (tz?.on && userInScope(tz, remind.takeUser))) return now
  // Nobody has said who has come along. What a child there takes today must not go by the clock at home.
  const mayBeHere = !tz?.on && !isLinked(remind)
  return mayBeHere && day === dayOfDate(now) ? now : onServerClock(now)
}
