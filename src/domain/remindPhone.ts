import { isYes, sameId } from '@/contract/core.ts'
import type { Id } from '@/contract/core.ts'
import type { Remind } from '@/contract/remind.ts'
import { dayNumber } from './days.ts'

/** In whose phone a reminder has its entries, and which ones. */

/** Of a reminder that is stored, or still to be created. */
type Fields = Omit<Partial<Remind>, 'id' | 'remindWay'>

/** "1" alarm, "2" calendar, "3" app. Old records name no way and have calendar entries all the same. */
export function remindWaysOf({ remindWay, calendarId }: { remindWay?: string | number; calendarId?: string }): string[] {
  const ways = String(remindWay ?? '').split(',').filter((way) => way && way !== '0')
  return ways.length || !calendarId ? ways : ['2']
}

const isKnown = (id: Id | undefined): id is Id => Boolean(id) && !['0', 'undefined'].includes(String(id))

/**
 * Whether the entries belong in the phone of this account: that of the person who takes the medicine, and where he has
 * none, that of whoever made the reminder. Every other phone leaves them alone.
 */
export function remindsHere(remind: Fields, account: Id | null): boolean {
  if (isYes(remind.isOneself) && !isYes(remind.isShare)) return true
  const holder = isKnown(remind.userId) ? remind.userId : remind.createBy
  return !isKnown(holder) || sameId(holder, account)
}

/** Whether anybody is to be reminded: not of what is paused, ended, past its last day or only recorded. */
export const isReminding = ({ isPause, isCutOff, isRecord, remindTimeEnd }: Fields, today: string): boolean =>
  ![isPause, isCutOff, isRecord].some(isYes) && !(dayNumber(remindTimeEnd) < dayNumber(today))

/** The phone's own reminders know weekdays, but no days of rest, and nothing of what the smart ones wait for. */
export const canBeLocal = ({ isSmart, executeFrequency, repeatFrequency }: Fields): boolean =>
  !isYes(isSmart) && !(Number(executeFrequency) > 1) && !(Number(repeatFrequency) > 0)
