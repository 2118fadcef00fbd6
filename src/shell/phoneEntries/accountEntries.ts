import { sameId } from '@/contract/core.ts'
import type { Remind } from '@/contract/remind.ts'
import { isReminding, remindsHere, remindWaysOf } from '@/domain/remindPhone.ts'
import type { HeldEntries, Place } from '@/domain/heldEntries.ts'
import { accountId } from '../user/loginState.ts'
import { sureToday } from '../time/serverClock.ts'
import { localStore } from '../state/storage.ts'
import { tellScreens } from '../state/tellScreens.ts'
import { passOn, tellLeftLater } from './copies.ts'
import { emptyFor, forgetAll, giveNotesTo, hasIds, heldEntries, heldFor, note, release } from './entryNotes.ts'
import { followDrink, followReminds, wantedOf } from './followRecords.ts'
import { clearLostReminders } from './localReminders.ts'
import { readAccount } from './readRecords.ts'
import type { AccountRecords } from './readRecords.ts'
import { askNotificationPermission } from '../phone/notificationPermission.ts'
import { hasShell } from '../phone/phoneModel.ts'
import { readRinging } from './ownRinging.ts'
import { remindEntries, remindHolder, waterEntries } from './wantedEntries.ts'
import type { WantedEntries } from './wantedEntries.ts'

/**
 * The phone's entries when somebody comes or goes. Alarms can't be removed by an app, and re-visits stay in the calendar
 * as any appointment does.
 */

const waterName = '喝水提醒'
const nameOf = ({ kind, marks }: Pick<HeldEntries, 'kind' | 'marks'>) =>
  kind === 'drink' ? waterName : String(marks?.medicineName ?? '')
const eachOnce = (names: string[]) => [...new Set(names.filter(Boolean))]

/**
 * Removes all that this phone holds of reminders and water, also what was never settled: later nobody could. Returns the
 * names. `isKept`: belongs to whoever uses the phone from now on.
 */
export function silencePhone(isKept = (_held: HeldEntries): boolean => false): string[] {
  const gone = forgetAll((held) => held.kind !== 'consultation' && !isKept(held))
  release(...gone)
  return eachOnce(gone.filter(hasIds).map(nameOf))
}

/** Belongs to the account in use. */
export const isOwn = ({ account }: HeldEntries): boolean => sameId(account, accountId())

/** What this phone still reminds of for accounts that are no longer in use. */
export const namesOfOthers = (): string[] =>
  eachOnce(
    heldEntries()
      .filter((held) => held.kind !== 'consultation' && !isOwn(held) && hasIds(held))
      .map(nameOf),
  )

/** What the phone is to take over after a login. */
export interface MoveIn {
  /** the calendar is needed */
  usesCalendar: boolean
  /** undefined: its user has not answered, and is asked later */
  carryOut: (mayUseCalendar: boolean | undefined) => Promise<MovedIn>
}

export interface MovedIn {
  /** the reminders could not be read */
  isUnread: boolean
  /** reminders of the account before, which are silent now */
  silenced: string[]
  /** what the phone may not remind of, and why */
  alarms: string[]
  noPermission: string[]
  switchedOff: string[]
  notInCalendar: string[]
  /** The phone was asked for them before, and the page ended before the answer. Nobody can remove what it has made then. */
  maybeTwice: string[]
}

const nothing: MovedIn = {
  isUnread: false,
  silenced: [],
  alarms: [],
  noPermission: [],
  switchedOff: [],
  notInCalendar: [],
  maybeTwice: [],
}

/** A phone that knows the account already has its entries: making them again would remind of each dose twice. */
export async function planMoveIn(): Promise<MoveIn> {
  if (!localStore.has('entriesToMake') || !hasShell()) {
    giveNotesTo(accountId(), ({ kind }) => kind !== 'consultation')
    localStore.remove('entriesToMake')
    return { usesCalendar: false, carryOut: async () => nothing }
  }
  const lost = localStore.readJson('askedOfPhone') ?? {}
  await tellLeftLater()
  const records = await readAccount()
  return {
    usesCalendar: missingInCalendar(records).length > 0,
    carryOut: (mayUseCalendar) => moveIn(records, lost, mayUseCalendar),
  }
}

/** Running reminders that ring here. A child's ring in the phone of whoever looks after him. */
const ownReminds = ({ reminds = [] }: AccountRecords): Remind[] =>
  reminds.filter((remind) => remindsHere(remind, accountId()) && isReminding(remind, sureToday()))

/** What the phones of the account are asked for. */
const askedOf = (records: AccountRecords): WantedEntries[] =>
  [
    ...ownReminds(records).map((remind) => remindEntries(remind)),
    ...(records.drink ? [waterEntries(records.drink)] : []),
  ].filter(hasIds)

/** Names of what belongs in a calendar, and is not in this one. */
const missingInCalendar = (records: AccountRecords): string[] =>
  askedOf(records)
    .filter((wanted) => wanted.calendar && !heldFor(wanted)?.calendarId)
    .map(nameOf)

async function moveIn(
  records: AccountRecords,
  lost: Partial<Record<Place, string[]>>,
  mayUseCalendar: boolean | undefined,
): Promise<MovedIn> {
  const silenced = silenceOthers(records)
  const { local, calendar: maybeTwice = [] } = lost
  if (local) await clearLostReminders((title) => local.includes(title))
  const pushed = pushedNames(records)
  const permission = pushed.length ? await askNotificationPermission() : 'allowed'

  // Empty notes say what is missing, also should the application end now. Where a plan uses the calendar only later, its
  // user has not been asked about it yet.
  for (const wanted of askedOf(records)) {
    const held = heldFor(wanted)
    const isRefused = wanted.calendar && mayUseCalendar === false
    const entersCalendar = mayUseCalendar ? undefined : isRefused ? 'never' : 'asCopy'
    if (!held?.calendarId) note({ ...(held ?? emptyFor(wanted)), entersCalendar, othersId: wanted.calendarId })
  }
  const wanted = wantedOf(ownReminds(records))
  const places = await followReminds(wanted, {})
  await passOn(wanted)
  const waterPlaces = records.drink ? await followDrink(records.drink, {}) : []

  const ringing = pushed.length ? await readRinging() : undefined
  const isSwitchedOff = (remind: Remind) =>
    remindWaysOf(remind).includes('3') && ringing?.mayRing(remindHolder(remind)) === false
  const willBeAsked = mayUseCalendar === undefined && !localStore.has('calendarCopies')

  const isUnread = !records.reminds || records.drink === undefined || !places
  if (!isUnread) localStore.remove('entriesToMake')
  tellScreens('reminders')
  const isForbidden =
    permission === 'denied' || [...waterPlaces, ...(places ?? [])].some(({ local }) => local === 'noPermission')
  return {
    isUnread,
    silenced,
    alarms: namesOf(ownReminds(records).filter((remind) => remindWaysOf(remind).includes('1'))),
    noPermission: isForbidden ? pushed : [],
    switchedOff: namesOf(ownReminds(records).filter(isSwitchedOff)),
    notInCalendar: willBeAsked ? [] : eachOnce(missingInCalendar(records)),
    maybeTwice: eachOnce(maybeTwice),
  }
}

const namesOf = (reminds: Remind[]) => eachOnce(reminds.map(({ medicineName }) => medicineName))

/** What the application itself reminds of, or the server in its name. */
function pushedNames(records: AccountRecords): string[] {
  const { drink } = records
  const isWaterPushed = drink && waterEntries(drink).madeFor && drink.remindWay.split(';').includes('3')
  return [
    ...namesOf(ownReminds(records).filter((remind) => remindWaysOf(remind).includes('3'))),
    ...(isWaterPushed ? [waterName] : []),
  ]
}

/** What could not be read stays until it can: it may be the new account's as well. */
function silenceOthers({ reminds, drink }: AccountRecords): string[] {
  const records = { remind: reminds, drink: drink === undefined ? undefined : [drink], consultation: [] }
  giveNotesTo(accountId(), ({ kind, id }) => Boolean(records[kind]?.some((record) => sameId(record?.id, id))))
  return silencePhone((held) => !records[held.kind] || isOwn(held))
}

/** The words of a notice that has to be closed; empty when the phone reminds of everything. */
export function noticeOf(done: MovedIn): string[] {
  const { isUnread, silenced, alarms, noPermission, switchedOff, notInCalendar, maybeTwice } = done
  const line = (names: string[], text: string) => (names.length ? `${text}：${names.join('、')}` : '')
  return [
    isUnread ? '没能读取全部提醒，这台手机可能还不会响，稍后会自动再试' : '',
    line(alarms, '系统闹钟不会跟着账号走，请重新设置'),
    line(noPermission, '没有通知权限，应用不会提醒，请在手机设置里允许通知'),
    line(switchedOff, '用药提醒已在“设置”里关闭，应用不会提醒'),
    line(notInCalendar, '没有写入日历，日历不会提醒'),
    line(maybeTwice, '日历里可能有重复的提醒，请在手机日历里删除多余的'),
    // Another person need not know which medicines the last one takes.
    silenced.length ? `原来账号的${silenced.length}种提醒已从这台手机移除` : '',
  ].filter(Boolean)
}
