import { isYes, sameId } from '@/contract/core.ts'
import type { Id } from '@/contract/core.ts'
import type { Drink } from '@/contract/drink.ts'
import type { Remind } from '@/contract/remind.ts'
import { dayOfDate } from '@/domain/days.ts'
import { isReminding, remindWaysOf } from '@/domain/remindPhone.ts'
import { $post, $read } from '../http.ts'
import { accountId } from '../loginState.ts'
import { now } from '../now.ts'
import { localStore } from '../storage.ts'
import { tellScreens } from '../tellScreens.ts'
import { replaceEntries } from './entries.ts'
import type { Places } from './entries.ts'
import { forgetAll, giveNotesTo, hasIds, heldEntries, heldFor, release } from './entryNotes.ts'
import type { HeldEntries } from './entryNotes.ts'
import { currentPhoneModel, hasShell } from './phoneModel.ts'
import type { Outcome, Place } from './phoneRequests.ts'
import { savedBy } from './storeIds.ts'
import { remindEntries, waterEntries } from './wantedEntries.ts'
import type { WantedEntries } from './wantedEntries.ts'

/**
 * The phone's entries when somebody comes or goes. Alarms can't be removed by an app, and re-visits stay in the calendar
 * as any appointment does.
 */

const nameOf = ({ kind, marks }: HeldEntries) => (kind === 'drink' ? '喝水提醒' : String(marks?.medicineName ?? ''))
const eachOnce = (names: string[]) => [...new Set(names.filter(Boolean))]

/**
 * Removes all that the phone holds of an account's reminders and water, also what was never settled: later nobody could.
 * Returns the names. `isKept`: belongs to somebody else by now.
 */
export function silenceAccount(account: Id | null, isKept = (_held: HeldEntries): boolean => false): string[] {
  const gone = forgetAll((held) => held.kind !== 'consultation' && sameId(held.account, account) && !isKept(held))
  release(...gone)
  return eachOnce(gone.filter(hasIds).map(nameOf))
}

/** What the phone is to take over after a login. */
export interface MoveIn {
  /** the calendar is needed */
  usesCalendar: boolean
  carryOut: (mayUseCalendar: boolean) => Promise<MovedIn>
}

export interface MovedIn {
  /** the reminders could not be read: the next start tries again */
  isUnread: boolean
  /** reminders of the account before, which are silent now */
  silenced: string[]
  /** what the phone may not remind of, and why */
  alarms: string[]
  noPermission: string[]
  notInCalendar: string[]
}

const nothing: MovedIn = { isUnread: false, silenced: [], alarms: [], noPermission: [], notInCalendar: [] }

/** A phone that knows the account already has its entries: making them again would remind of each dose twice. */
export async function planMoveIn(): Promise<MoveIn> {
  if (localStore.get('entriesToMake') !== 'Y') {
    giveNotesTo(accountId(), ({ kind }) => kind !== 'consultation')
    return { usesCalendar: false, carryOut: async () => nothing }
  }
  const quiet = { skipBizToast: true }
  const [reminds, drink] = await Promise.all([
    $read('/remind/getRemindList1', { isOneself: 1 }, quiet),
    $read('/drink/getDrinkInfo', { clockDate: dayOfDate(now()) }, quiet),
  ])
  const own = (reminds ?? []).filter((remind) => !isYes(remind.isShare) && isReminding(remind, dayOfDate(now())))
  const fresh = own.filter((remind) => !isTakenOver(remind))
  const inPhone = fresh.filter(({ localhostId }) => localhostId)
  const inCalendar = fresh.filter((remind) => remind.calendarId && remindEntries(remind).calendar)
  const isWaterInCalendar = Boolean(drink && waterEntries(drink).calendar)

  return {
    usesCalendar: hasShell() && (inCalendar.length > 0 || isWaterInCalendar),
    carryOut: async (mayUseCalendar) => {
      const silenced = silenceOthers(own)
      const [localPlaces, calendarPlaces, water] = await Promise.all([
        // Where the phone takes none, the stored ids go, and the server reminds in its place.
        makeEntries(inPhone, 'local'),
        mayUseCalendar ? makeEntries(inCalendar, 'calendar') : [],
        drink ? makeWaterEntries(drink, mayUseCalendar) : undefined,
      ])
      const isUnread = !reminds || drink === undefined
      if (!isUnread) localStore.remove('entriesToMake')
      tellScreens('reminders')
      const waterName = '喝水提醒'
      return {
        isUnread,
        silenced,
        alarms: namesOf(own.filter((remind) => remindWaysOf(remind).includes('1'))),
        noPermission: [
          ...namesOf(inPhone.filter((_, at) => localPlaces[at] === 'noPermission')),
          ...(water?.local === 'noPermission' ? [waterName] : []),
        ],
        notInCalendar: [
          ...namesOf(inCalendar.filter((_, at) => calendarPlaces[at] !== 'made')),
          ...(isWaterInCalendar && water && water.calendar !== 'made' ? [waterName] : []),
        ],
      }
    },
  }
}

const namesOf = (reminds: Remind[]) => eachOnce(reminds.map(({ medicineName }) => medicineName))

/** What became of each. An answer that could not be stored is settled later. */
async function makeEntries(reminds: Remind[], only: Place): Promise<(Outcome | undefined)[]> {
  const { places } = await replaceEntries(reminds.map((remind) => remindEntries(remind, { only })))
  return places.map((place) => place[only])
}

/** The last account's reminders may have come along, as a visitor's do. */
const isTakenOver = (remind: Remind) => heldEntries().some(({ kind, id }) => kind === 'remind' && sameId(id, remind.id))

function silenceOthers(own: Remind[]): string[] {
  const isOwn = ({ kind, id }: HeldEntries) => kind === 'remind' && own.some((remind) => sameId(remind.id, id))
  giveNotesTo(accountId(), isOwn)
  const others = new Set(heldEntries().map(({ account }) => account).filter((account) => !sameId(account, accountId())))
  return eachOnce([...others].flatMap((account) => silenceAccount(account, isOwn)))
}

/** Undefined: there was nothing to do. */
async function makeWaterEntries(drink: Drink, mayUseCalendar: boolean): Promise<Places | undefined> {
  const wanted = waterEntries(drink)
  const held = heldFor(wanted)
  if ((held && hasIds(held)) || (!wanted.local && !wanted.calendar)) return undefined
  const entries: WantedEntries = mayUseCalendar ? wanted : { ...wanted, calendar: undefined, only: 'local' }
  const { clockList: _cups, ...settings } = drink as Drink & { clockList?: unknown }
  const { places } = await replaceEntries([entries], {
    save: ([ids]) => savedBy($post('/drink/updateDrink', { ...settings, ...ids, id: drink.id })),
  })
  return places[0]
}

/** The words of a notice that has to be closed; empty when the phone reminds of everything. */
export function noticeOf({ isUnread, silenced, alarms, noPermission, notInCalendar }: MovedIn): string[] {
  const phone = currentPhoneModel() === 'unKnow' ? '' : '这台手机'
  const line = (names: string[], text: string) => (names.length ? `${text}：${names.join('、')}` : '')
  return [
    isUnread ? `没能读取全部提醒，${phone}可能还不会响。下次打开时会再试` : '',
    line(alarms, '系统闹钟不会跟着账号走，请重新设置'),
    line(noPermission, '没有通知权限，到时间不会响'),
    line(notInCalendar, '没有写入日历'),
    line(silenced, '原来账号的提醒已从这台手机移除'),
  ].filter(Boolean)
}
