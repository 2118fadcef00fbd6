import { sameId } from '@/contract/core.ts'
import type { Id } from '@/contract/core.ts'
import type { Drink } from '@/contract/drink.ts'
import type { Remind } from '@/contract/remind.ts'
import { dayOfDate } from '@/domain/days.ts'
import { appReminder, isReminding, localIdList, remindsHere, remindWaysOf } from '@/domain/remindPhone.ts'
import type { HeldEntries, Place } from '@/domain/heldEntries.ts'
import { $post, $read } from '../backend/http.ts'
import { accountId } from '../user/loginState.ts'
import { now } from '../time/now.ts'
import { localStore } from '../state/storage.ts'
import { tellScreens } from '../state/tellScreens.ts'
import { replaceEntries } from './entries.ts'
import type { Places } from './entries.ts'
import { forgetAll, giveNotesTo, hasIds, heldEntries, heldFor, note, release } from './entryNotes.ts'
import { isPushOff } from './followRecords.ts'
import { clearLostReminders, listLocalReminders } from './localReminders.ts'
import { askNotificationPermission } from '../phone/notificationPermission.ts'
import { currentPhoneModel, hasShell } from '../phone/phoneModel.ts'
import { idField } from './phoneRequests.ts'
import type { Outcome } from './phoneRequests.ts'
import { savedBy } from './storeIds.ts'
import { remindEntries, waterEntries } from './wantedEntries.ts'
import type { WantedEntries } from './wantedEntries.ts'

/**
 * The phone's entries when somebody comes or goes. Alarms can't be removed by an app, and re-visits stay in the calendar
 * as any appointment does.
 */

const waterName = '喝水提醒'
const nameOf = ({ kind, marks }: HeldEntries) => (kind === 'drink' ? waterName : String(marks?.medicineName ?? ''))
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
  carryOut: (mayUseCalendar: boolean) => Promise<MovedIn>
}

export interface MovedIn {
  /** the reminders could not be read */
  isUnread: boolean
  /** reminders of the account before, which are silent now */
  silenced: string[]
  /** what the phone may not remind of, and why */
  alarms: string[]
  noPermission: string[]
  notInCalendar: string[]
  /** The phone was asked for them before, and the page ended before the answer. Nobody can remove what it has made then. */
  maybeTwice: string[]
}

const nothing: MovedIn = {
  isUnread: false,
  silenced: [],
  alarms: [],
  noPermission: [],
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
  const today = dayOfDate(now())
  const quiet = { skipBizToast: true }
  const [reminds, drink] = await Promise.all([
    $read('/remind/getRemindList1', {}, quiet),
    $read('/drink/getDrinkInfo', { clockDate: today }, quiet),
  ])
  // A child's ring in the phone of whoever looks after him.
  const own = (reminds ?? []).filter((remind) => remindsHere(remind, accountId()) && isReminding(remind, today))
  const inPhone = own.filter((remind) => isMissing(remind, 'local'))
  const inCalendar = own.filter((remind) => isMissing(remind, 'calendar') && remindEntries(remind).calendar)
  const water = drink && waterEntries(drink)
  const isWaterMissing = Boolean(water?.calendar && !isHeld('drink', water.id, 'calendar'))

  return {
    usesCalendar: inCalendar.length > 0 || isWaterMissing,
    carryOut: async (mayUseCalendar) => {
      const silenced = silenceOthers(reminds, drink)
      const { local, calendar: maybeTwice = [] } = lost
      if (local) await clearLostReminders((title) => local.includes(title))

      const pushed = own.filter((remind) => remindWaysOf(remind).includes('3'))
      const isWaterPushed = Boolean(water?.madeFor && drink?.remindWay?.split(';').includes('3'))
      const [permission, localPlaces, calendarPlaces, waterPlaces] = await Promise.all([
        pushed.length || isWaterPushed ? askNotificationPermission() : 'allowed',
        // Where the phone takes none, the stored ids go, and the server reminds in its place.
        makeEntries(inPhone, 'local'),
        mayUseCalendar ? makeEntries(inCalendar, 'calendar') : [],
        drink ? makeWaterEntries(drink, mayUseCalendar) : undefined,
      ])
      if (!mayUseCalendar) leaveCalendarAlone(own, drink)
      const isUnread = !reminds || drink === undefined
      if (!isUnread) localStore.remove('entriesToMake')
      tellScreens('reminders')

      const isForbidden = [permission, waterPlaces?.local, ...localPlaces].some(
        (answer) => answer === 'denied' || answer === 'noPermission',
      )
      return {
        isUnread,
        silenced,
        alarms: namesOf(own.filter((remind) => remindWaysOf(remind).includes('1'))),
        noPermission: isForbidden ? [...namesOf(pushed), ...(isWaterPushed ? [waterName] : [])] : [],
        notInCalendar: [
          ...namesOf(inCalendar.filter((_, at) => calendarPlaces[at] !== 'made')),
          ...(isWaterMissing && waterPlaces?.calendar !== 'made' ? [waterName] : []),
        ],
        maybeTwice: eachOnce(maybeTwice),
      }
    },
  }
}

const namesOf = (reminds: Remind[]) => eachOnce(reminds.map(({ medicineName }) => medicineName))

/** The record names entries in a place where this phone has none. The last account's may have come along, as a visitor's do. */
const isMissing = (remind: Remind, place: Place): boolean =>
  Boolean(remind[idField[place]]) && !isHeld('remind', remind.id, place)

const isHeld = (kind: HeldEntries['kind'], id: Id | undefined, place: Place): boolean =>
  heldEntries().some((held) => held.kind === kind && sameId(held.id, id) && held[idField[place]])

/** What became of each. An answer that could not be stored is settled later. */
async function makeEntries(reminds: Remind[], only: Place): Promise<(Outcome | undefined)[]> {
  const { places } = await replaceEntries(reminds.map((remind) => remindEntries(remind, { only })))
  return places.map((place) => place[only])
}

/** What could not be read stays until it can: it may be the new account's as well. */
function silenceOthers(reminds: Remind[] | undefined, drink: Drink | null | undefined): string[] {
  const records = { remind: reminds, drink: drink === undefined ? undefined : [drink], consultation: [] }
  giveNotesTo(accountId(), ({ kind, id }) => Boolean(records[kind]?.some((record) => sameId(record?.id, id))))
  return silencePhone((held) => !records[held.kind] || isOwn(held))
}

/** What follows the records every day would else fill it. */
function leaveCalendarAlone(reminds: Remind[], drink: Drink | null | undefined): void {
  const isTheirs = ({ kind, id }: HeldEntries) =>
    (kind === 'drink' ? [drink] : kind === 'remind' ? reminds : []).some((record) => sameId(record?.id, id))
  for (const held of heldEntries()) if (isTheirs(held) && !held.calendarId) note({ ...held, withoutCalendar: true })
}

/** Undefined: there was nothing to do. */
async function makeWaterEntries(drink: Drink, mayUseCalendar: boolean): Promise<Places | undefined> {
  const wanted = waterEntries(drink)
  const held = heldFor(wanted)
  if ((held && hasIds(held)) || !(wanted.local || wanted.calendar || drink.localhostId)) return undefined
  return replaceWater(drink, mayUseCalendar ? wanted : onlyLocal(wanted))
}

const onlyLocal = (wanted: WantedEntries): WantedEntries => ({ ...wanted, calendar: undefined, only: 'local' })

async function replaceWater(drink: Drink, entries: WantedEntries): Promise<Places | undefined> {
  const { clockList: _cups, ...settings } = drink as Drink & { clockList?: unknown }
  const { places } = await replaceEntries([entries], {
    save: ([ids]) => savedBy($post('/drink/updateDrink', { ...settings, ...ids, id: drink.id })),
  })
  return places[0]
}

/**
 * An application that was installed anew finds its entries in the calendar, but the phone's own reminders are gone, and the
 * server pushes nothing while the records name them.
 */
export async function renewLostReminders(): Promise<void> {
  const today = dayOfDate(now())
  const quiet = { skipBizToast: true }
  const list = await listLocalReminders()
  if (!list) return
  const listed = new Set(list.map(({ id }) => String(id)))
  const isLost = (ids: string | null | undefined) => !localIdList(ids).some((id) => listed.has(id))

  const reminds = (await isPushOff()) === false ? await $read('/remind/getRemindList1', {}, quiet) : []
  const phone = { shell: currentPhoneModel(), account: accountId(), today }
  const lost = (reminds ?? []).filter((remind) => appReminder(remind, phone) === 'phone' && isLost(remind.localhostId))
  await replaceEntries(lost.map((remind) => remindEntries(remind, { only: 'local' })))

  const drink = await $read('/drink/getDrinkInfo', { clockDate: today }, quiet)
  if (drink?.localhostId && isLost(drink.localhostId)) await replaceWater(drink, onlyLocal(waterEntries(drink)))
}

/** The words of a notice that has to be closed; empty when the phone reminds of everything. */
export function noticeOf({ isUnread, silenced, alarms, noPermission, notInCalendar, maybeTwice }: MovedIn): string[] {
  const line = (names: string[], text: string) => (names.length ? `${text}：${names.join('、')}` : '')
  return [
    isUnread ? '没能读取全部提醒，这台手机可能还不会响，稍后会自动再试' : '',
    line(alarms, '系统闹钟不会跟着账号走，请重新设置'),
    line(noPermission, '没有通知权限，应用不会提醒，请在手机设置里允许通知'),
    line(notInCalendar, '没有写入日历'),
    line(maybeTwice, '日历里可能有重复的提醒，请在手机日历里删除多余的'),
    line(silenced, '原来账号的提醒已从这台手机移除'),
  ].filter(Boolean)
}
