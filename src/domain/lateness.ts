import type { Id } from '@/contract/core.ts'
import type { Remind } from '@/contract/remind.ts'
import { isReminding } from './remindPhone.ts'
import { takerOf } from './takerOf.ts'
import { delta } from './tzAdapter.ts'
import type { TzAdapter } from './tzAdapter.ts'

/**
 * Minutes by which the server reminds this account's user later than his phone shows it, 0 where all is right: he has
 * come to another zone, or home, or the clocks there were changed. "here" is the difference to the phone's present zone.
 */
export function lateBy(
  state: TzAdapter | undefined,
  reminds: readonly Remind[],
  here: number,
  today: string,
  account: Id | null,
): number {
  const own = reminds.filter((remind) => takerOf(remind, account ?? '') === 'own' && isReminding(remind, today))
  return own.map(({ takeUser }) => delta(state, takeUser) - here).find(Boolean) ?? 0
}

/** "会晚 7 小时". Reminders come every day: who is to take something at 8:00 and hears of it at 17:00 is not 15 hours early. */
export function latenessText(minutes: number): string {
  const nearest = ((((minutes + 720) % 1440) + 1440) % 1440) - 720 || minutes
  return `会${nearest < 0 ? '早' : '晚'} ${hoursText(nearest)}`
}

/** "2.5 小时" */
export const hoursText = (minutes: number): string => `${Math.round(Math.abs(minutes) / 6) / 10} 小时`
