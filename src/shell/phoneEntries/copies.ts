import { isSuccess, sameId } from '@/contract/core.ts'
import type { Id } from '@/contract/core.ts'
import type { Remind } from '@/contract/remind.ts'
import type { HeldEntries } from '@/domain/heldEntries.ts'
import { postUnseen } from '../backend/http.ts'
import { accountId } from '../user/loginState.ts'
import { hasShell } from '../phone/phoneModel.ts'
import { $modalOverlay } from '../popups/modalOverlay.ts'
import { localStore } from '../state/storage.ts'
import {
  hasIds,
  heldEntries,
  heldFor,
  heldOrCopy,
  isNobodys,
  nobodysId,
  note,
  ownEntries,
  sameIds,
} from './entryNotes.ts'
import { readDrink, readReminds } from './readRecords.ts'
import { storeWater } from './storeIds.ts'
import type { WantedEntries } from './wantedEntries.ts'

/**
 * Plans that ring here and were entered by another phone alone: a second one of the account, that of a daughter whose
 * mother has an account of her own by now, or that of somebody who has left. This phone makes its own entries. An empty
 * note says so, and whoever follows the records makes up for what is missing.
 *
 * Both phones may show the same calendar, where each dose would stand twice: into that one they go once the user agrees.
 */

/** The record is to be reminded of here and names entries, and this phone has not been asked for any. */
export const isOnlyElsewhere = (wanted: WantedEntries): boolean =>
  Boolean(wanted.madeFor) && hasShell() && !wanted.isElsewhere && hasIds(wanted) && !heldFor(wanted)

export const takeOver = (wanted: WantedEntries): unknown => note(heldOrCopy(wanted))

/** Whether its entries may come into the calendar of this phone. Undefined: its user is still to be asked. */
export function mayEnter({ entersCalendar }: HeldEntries): boolean | undefined {
  if (entersCalendar !== 'asCopy') return entersCalendar !== 'never'
  return localStore.has('calendarCopies') ? localStore.get('calendarCopies') === 'Y' : undefined
}

/**
 * The phone that had entered it has left the account, and taken it out of a calendar that both may share: whoever was to leave
 * it alone there would hear of it no more. Not after a "no" to what nobody had entered any more.
 */
const isLeftBehind = ({ calendarId }: WantedEntries, { othersId }: HeldEntries) =>
  isNobodys(calendarId) && othersId !== calendarId

/** Plans that no phone has entered, and that their user keeps out of this one's calendar: another phone enters them. */
export async function leaveToOthers(left: WantedEntries[]): Promise<void> {
  const calendarId = nobodysId()
  for (const wanted of left) note({ ...heldOrCopy(wanted), othersId: calendarId })
  const ids = left.map(({ id }) => ({ id: id!, calendarId }))
  if (ids.length) await postUnseen('/remind/updateRemindWay', ids)
}

/** After a login: another phone may have left to this one what its user keeps out of this calendar as well. */
export const passOn = (wanted: WantedEntries[]): Promise<void> =>
  leaveToOthers(wanted.filter((each) => isNobodys(each.calendarId) && isKeptOut(each)))

/** Called before this phone leaves its account. A slow network keeps nobody from it. */
export async function leaveCalendar(): Promise<void> {
  const patience = new Promise((resolve) => window.setTimeout(resolve, 3000))
  await Promise.race([Promise.all([leaveReminds(), leaveWater()]), patience])
}

async function leaveReminds(): Promise<void> {
  const left = ownEntries('remind').flatMap(({ id, calendarId }) => (calendarId ? [{ id, calendarId }] : []))
  // Without a network nobody learns of it now.
  localStore.writeJson('calendarLeft', left)
  const known = left.flatMap(({ id }) => (id === undefined ? [] : [{ id }]))
  // Of a plan that was made a moment ago only the list tells the id.
  await (known.length === left.length ? tellLeft(known) : tellLeftLater())
}

async function tellLeft(left: readonly { id: Id }[]): Promise<void> {
  const ids = left.map(({ id }) => ({ id, calendarId: nobodysId() }))
  const isTold = !ids.length || isSuccess((await postUnseen('/remind/updateRemindWay', ids))?.data)
  if (isTold) localStore.remove('calendarLeft')
}

/** After a log-out of which the records have not learned: whoever keeps their entries out of this phone now counts on another one. */
export async function tellLeftLater(): Promise<void> {
  const left = localStore.readJson('calendarLeft')
  const reminds = left && (await readReminds())
  const isLeft = ({ id, calendarId }: Remind) =>
    left!.some((each) => sameId(each.id ?? id, id) && sameIds(each.calendarId, calendarId))
  if (reminds) await tellLeft(reminds.filter(isLeft))
}

async function leaveWater(): Promise<void> {
  const drink = ownEntries('drink').some(({ calendarId }) => calendarId) && (await readDrink())
  // Its user may have left meanwhile.
  if (drink && localStore.known('token')) await storeWater(drink, { calendarId: nobodysId() })
}

/**
 * What the user allows of it. A plan that he has changed on this phone stands in its calendar all the same, until another
 * phone has entered it anew; and before he was asked nothing is taken out.
 */
export function asAllowed(wanted: WantedEntries, held: HeldEntries): WantedEntries {
  const isEntered = held.calendarId && (isNamed(wanted, held) || mayEnter(held) === undefined)
  // One that no longer belongs in a calendar leaves this one too.
  return !wanted.calendar || mayEnter(held) || isEntered || isLeftBehind(wanted, held)
    ? wanted
    : { ...wanted, calendar: undefined, only: 'local' }
}

/** The record names the entries that this phone's calendar has. */
export const isNamed = (wanted: WantedEntries, held?: HeldEntries): boolean =>
  Boolean(held?.calendarId) && sameIds(held?.calendarId, wanted.calendarId)

/** The user has said that the record's entries for the calendar stay out of this phone's. */
export function isKeptOut(wanted: WantedEntries): boolean {
  const held = heldOrCopy(wanted)
  return Boolean(mayEnter(held) === false && wanted.calendar && !asAllowed(wanted, held).calendar)
}

/** Records whose entries wait for the user's answer, should they be for the calendar. */
export function inWait<Listed extends { id: Id }>(kind: HeldEntries['kind'], records: Listed[]): Listed[] {
  const waiting = heldEntries().filter((held) => held.kind === kind && mayEnter(held) === undefined)
  return records.filter(({ id }) => waiting.some((held) => sameId(held.id, id)))
}

const question = {
  title: '同步日历',
  message:
    '有些日历提醒是在另一台手机上设置的，也写入这台手机的日历吗？<br><b>写入后，这台手机到点也会提醒。</b><br>只有两台手机共用一个日历时，才选“不写入”，以免重复提醒。',
  confirmButtonText: '写入日历',
  otherButtonText: '不写入',
  isUnhurried: true,
}

let isAsking = false
/** This account's user has sent the question away: he is asked again at the next start. */
let putOffBy: Id | null = null

/** Asks once: the answer holds for later plans too. True when the calendar may have them from now on. */
export async function askForCopies(): Promise<boolean> {
  if (isAsking || sameId(putOffBy, accountId())) return false
  isAsking = true
  return ask().finally(() => (isAsking = false))
}

async function ask(): Promise<boolean> {
  const account = accountId()
  const isWanted = await $modalOverlay.askInPassing(question)
  if (isWanted === null) putOffBy = account
  if (typeof isWanted !== 'boolean' || !sameId(account, accountId())) return false
  localStore.set('calendarCopies', isWanted ? 'Y' : 'N')
  return isWanted
}
