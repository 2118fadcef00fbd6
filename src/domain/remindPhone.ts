import { isYes, sameId } from '@/contract/core.ts'
import type { Id } from '@/contract/core.ts'
import type { PhoneModel } from '@/contract/native.ts'
import type { Remind } from '@/contract/remind.ts'
import { dayNumber } from './days.ts'
import { isLinked } from './linkedAccount.ts'
import { repeatOf } from './repeat.ts'

/** In whose phone a reminder has its entries, and which ones. */

/** Of a reminder that is stored, or still to be created. */
type Fields = Omit<Partial<Remind>, 'id' | 'remindWay'>

/** "1" alarm, "2" the phone's calendar, "3" app: pushed by the server, or a local reminder of the phone. */
export const remindWays = ['1', '2', '3'] as const
export type RemindWay = (typeof remindWays)[number]

/** Old records name no way and have calendar entries all the same. */
export function remindWaysOf({
  remindWay,
  calendarId,
}: {
  remindWay?: string | number
  calendarId?: string
}): string[] {
  const ways = String(remindWay ?? '')
    .split(',')
    .filter((way) => way && way !== '0')
  return ways.length || !calendarId ? ways : ['2']
}

/**
 * Whether the entries belong in the phone of this account: that of the person who takes the medicine, and where he has
 * none, that of whoever made the reminder. Every other phone leaves them alone.
 */
export function remindsHere(remind: Fields, account: Id | null): boolean {
  if (isYes(remind.isOneself) && !isYes(remind.isShare)) return true
  const holder = isLinked(remind) ? remind.userId : remind.createBy
  return !isLinked({ userId: holder }) || sameId(holder, account)
}

/** Whether anybody is to be reminded: not of what is paused, ended, past its last day or only recorded. */
export const isReminding = ({ isPause, isCutOff, isRecord, remindTimeEnd }: Fields, today: string): boolean =>
  ![isPause, isCutOff, isRecord].some(isYes) && !(dayNumber(remindTimeEnd) < dayNumber(today))

/** The phone's own reminders know weekdays, but no days of rest, and nothing of what the smart ones wait for. */
export const canBeLocal = (remind: Fields): boolean => !isYes(remind.isSmart) && !repeatOf(remind).restDays

/** The native ids of a record, whatever phone they come from. */
export const localIdList = (ids: string | null | undefined): string[] =>
  (ids ?? '')
    .split(/[,;]/)
    .map((id) => id.trim())
    .filter(Boolean)

/** Those of this phone, as far as they tell: only what an iOS phone has made holds "IOS". */
export function ownLocalIds(ids: string | null | undefined, shell: PhoneModel | null): string[] {
  const isOwn = (id: string) => {
    if (shell === 'IOS') return id.includes('IOS')
    return !(shell === 'HOM' || shell === 'OpenHarmony') || !id.includes('IOS')
  }
  return localIdList(ids).filter(isOwn)
}

/** The phone for which a reminder is judged. */
export interface ThisPhone {
  shell: PhoneModel | null
  account: Id | null
  today: string
}

/**
 * Who reminds this phone's user in the name of the app (way "3"): the phone by itself, whose native ids the record keeps, or
 * the server, which pushes nothing while there are such ids. "nobody": there are, but this phone can't remind by them.
 * Undefined: nobody is to be reminded here.
 */
export function appReminder(
  remind: Fields & Pick<Partial<Remind>, 'remindWay'>,
  phone: ThisPhone,
): 'phone' | 'server' | 'nobody' | undefined {
  const isWanted =
    remindWaysOf(remind).includes('3') && isReminding(remind, phone.today) && remindsHere(remind, phone.account)
  if (!isWanted) return undefined
  if (!localIdList(remind.localhostId).length) return 'server'
  const isAble = phone.shell !== 'Android' && canBeLocal(remind)
  return isAble && ownLocalIds(remind.localhostId, phone.shell).length ? 'phone' : 'nobody'
}

/** Why a reminder that is not paused reminds of nothing today. */
export function scheduleState(
  { isRecord, isCutOff, remindTime, remindTimeEnd }: Fields,
  today: string,
): 'stopped' | 'ended' | 'pending' | '' {
  if (isYes(isRecord)) return ''
  if (isYes(isCutOff)) return 'stopped'
  if (dayNumber(remindTimeEnd) < dayNumber(today)) return 'ended'
  return dayNumber(remindTime) > dayNumber(today) ? 'pending' : ''
}
