import type { Remind } from '@/contract/remind.ts'
import { dayOfDate } from '@/domain/days.ts'
import { takerClock } from '@/domain/takerClock.ts'
import { now } from '@/shell/time/now.ts'
import * as tzAdapterState from '@/shell/time/tzAdapterState.ts'
import { accountId } from '@/shell/user/loginState.ts'

/** What the clock says where the doses of a day are taken, at the present moment or another one. */
export const takerNow = (remind: Remind, day: string, moment = now()): Date =>
  takerClock(remind, day, moment, accountId() ?? '', tzAdapterState.getState())

/** Whether a day has begun where its doses are taken: before, none can be ticked off. */
export const hasBegun = (remind: Remind, day: string): boolean => day <= dayOfDate(takerNow(remind, day))

/**
 * The clock by which a shown day is judged for one of its reminders: where its doses are taken the day may have begun before
 * it does here, but one that is over there stays open until it is over here as well.
 */
export function shownClock(remind: Remind, day: string, moment: Date): Date {
  const there = takerNow(remind, day, moment)
  return dayOfDate(there) > day ? moment : there
}
