import { sameId } from '@/contract/core.ts'
import type { Drink } from '@/contract/drink.ts'
import type { Remind } from '@/contract/remind.ts'
import { dayOf, dayOfDate } from '@/domain/days.ts'
import { $post, $read } from '../http.ts'
import { accountId } from '../loginState.ts'
import { now } from '../now.ts'
import { localStore } from '../storage.ts'
import { isOutOfStep } from '../tzAdapterState.ts'
import { removeEntries, replaceEntries } from './entries.ts'
import { emptyFor, hasIds, heldEntries, heldFor, note, sameIds } from './entryNotes.ts'
import type { HeldEntries } from './entryNotes.ts'
import { savedBy, storeIds } from './storeIds.ts'
import type { IdsToStore } from './storeIds.ts'
import { remindEntries, remindHolder, revisitHolder, waterEntries } from './wantedEntries.ts'
import type { Holder, WantedEntries } from './wantedEntries.ts'

/**
 * What this phone holds follows the account's reminders, which other phones change as well: entries of what has ended go,
 * those of a restarted reminder come back, and those for other times, days or doses are renewed. Once a day, with every
 * reminder that the account sees.
 */
export async function followRecords(reminds: Remind[]): Promise<void> {
  knowByIds(reminds)
  const today = dayOfDate(now())
  // After a login the phone first takes over what it is to remind of.
  if (localStore.get('entriesFollowedOn') === today || localStore.has('entriesToMake')) return
  const isFirst = !localStore.has('entriesFollowedOn')
  if (isFirst) noteEarlierEntries(reminds)
  localStore.set('entriesFollowedOn', today)
  if (isFirst) await noteEarlierWater()
  const isAllNoted = !isFirst || (await noteEarlierVisits(today))
  const isSilenced = heldEntries().length > 0 && (await isPushOff())
  // Nobody knows whether the phone may remind: the next reading of the reminders asks again.
  if (isSilenced === undefined) return localStore.set('entriesFollowedOn', '')

  const held = reminds.flatMap((remind) => {
    const entries = heldFor(remindHolder(remind))
    if (!entries) return []
    // A record without its take times, or with a traveller's that are still to be moved, says nothing about them.
    if (!remind.takeTime || isOutOfStep(remind)) return []
    return [{ entries, wanted: asAllowed(remindEntries(remind, isSilenced ? { isLocal: false } : {}), entries) }]
  })
  const isWanted = ({ wanted }: (typeof held)[number]) => Boolean(wanted.calendar || wanted.local)
  const over = held.filter((each) => !isWanted(each) && hasIds(each.entries))
  const changed = held.filter(({ wanted, entries }) => !isUpToDate(wanted, entries))
  await removeEntries(over.map(({ wanted }) => wanted), { mayRestart: true })
  await removeEntries(findDeleted('remind', reminds, today))
  await followVisits(today)
  await replaceEntries(changed.filter(isWanted).map(({ wanted }) => wanted), isSilenced ? { save: storeCalendarIds } : {})
  // Without a note nothing could take an entry out of the phone: the next reading begins anew.
  if (!isAllNoted) localStore.remove('entriesFollowedOn')
}

/** One that was new when it was noted has an id by now. Under another name nothing would tell whose entries they are. */
function knowByIds(reminds: Remind[]): void {
  if (heldEntries().every(({ id }) => id !== undefined)) return
  for (const remind of reminds) {
    const entries = heldFor(remindHolder(remind))
    if (entries && entries.id === undefined) note({ ...entries, id: remind.id })
  }
}

const isUpToDate = (wanted: WantedEntries, { calendarId, localhostId, madeFor }: HeldEntries): boolean =>
  Boolean(wanted.calendar) === Boolean(calendarId) && Boolean(wanted.local) === Boolean(localhostId) && wanted.madeFor === madeFor

const asAllowed = (wanted: WantedEntries, { withoutCalendar }: HeldEntries): WantedEntries =>
  withoutCalendar ? { ...wanted, calendar: undefined, only: 'local' } : wanted

const readDrink = () => $read('/drink/getDrinkInfo', { clockDate: dayOfDate(now()) }, { skipBizToast: true })
const heldWater = (drink: Drink) => heldEntries().find(({ kind, id }) => kind === 'drink' && sameId(id, drink.id))

/** Undefined: the phone has what it is to have. */
function waterToMake(drink: Drink): WantedEntries | undefined {
  const held = heldWater(drink)
  if (!held || !hasIds(held) || localStore.has('entriesToMake')) return undefined
  const wanted = asAllowed(waterEntries(drink), held)
  return isUpToDate(wanted, held) ? undefined : wanted
}

/** What this phone holds of the water settings follows them as well, each time they are read. */
export async function followWater(known: Drink): Promise<void> {
  if (!waterToMake(known)) return
  // The whole record is written: what was known may be older than a save that has just ended.
  const drink = await readDrink()
  const wanted = drink && waterToMake(drink)
  if (!wanted) return
  if (!wanted.calendar && !wanted.local) return removeEntries([wanted])
  const { clockList: _cups, ...settings } = drink
  await replaceEntries([wanted], { save: ([ids]) => savedBy($post('/drink/updateDrink', { ...settings, ...ids, id: drink.id })) })
}

/** The user has switched the reminding of medicines off: the phone's own reminders wait until it is on again ... */
export async function isPushOff(): Promise<boolean | undefined> {
  const switches = await $read('/push/getSwitchInfo', {}, { skipBizToast: true })
  return switches === undefined ? undefined : String(switches?.remindOneSwitch) === '1'
}

/** ... and are then found by their old ids. */
const storeCalendarIds = (records: IdsToStore[]) => storeIds(records.map(({ localhostId: _kept, ...ids }) => ids))

/**
 * Before an account is left: an earlier version of the application has noted nothing of what it made, and later nobody
 * could tell. False when the records can't be read.
 */
export async function noteEarlier(): Promise<boolean> {
  if (localStore.has('entriesFollowedOn') || !localStore.known('token')) return true
  const reminds = await $read('/remind/getRemindList1', {}, { skipBizToast: true })
  if (!reminds) return false
  noteEarlierEntries(reminds)
  await noteEarlierWater()
  localStore.set('entriesFollowedOn', '')
  return true
}

/** For the notice when it is false. */
export const mayBeLeft = '没能读取提醒列表，这台手机里可能还留有原来的日历和提醒，请在手机里手动删除'

/** An earlier version of the application has noted nothing: what the records name is taken to be here. */
function noteEarlierEntries(reminds: Remind[]): void {
  for (const remind of reminds) {
    const entries = heldFor(remindHolder(remind))
    if (!entries) continue
    const { calendar, local, madeFor } = remindEntries(remind)
    // The calendar knows the last day by itself, and has entries of others, whose numbers may be the same.
    note({ ...entries, calendarId: calendar ? entries.calendarId : '', local, madeFor })
  }
}

async function noteEarlierWater(): Promise<void> {
  const drink = await readDrink()
  if (!drink || !hasIds(drink) || heldWater(drink)) return
  const { calendarId, localhostId } = drink
  const wanted = waterEntries(drink)
  note({ ...emptyFor(wanted), calendarId, localhostId, madeFor: wanted.madeFor })
}

const readVisits = () => $read('/consultation/getConsultationList', {}, { skipBizToast: true })

async function noteEarlierVisits(today: string): Promise<boolean> {
  const visits = await readVisits()
  for (const visit of visits ?? []) {
    const holder = revisitHolder(visit)
    if (holder.isElsewhere || !hasIds(visit) || dayOf(visit.consultationTime) < today || heldFor(holder)) continue
    note({ ...emptyFor(holder), calendarId: visit.calendarId, localhostId: visit.localhostId })
  }
  return visits !== undefined
}

/** A re-visit goes with its case, which may be deleted on another phone, or here without an answer. */
async function followVisits(today: string): Promise<void> {
  if (!ownEntries('consultation').length) return
  const visits = await readVisits()
  for (const held of visits ? findDeleted('consultation', visits, today) : []) {
    // An appointment must not fall silent because a list was cut short: its case has the last word.
    const ofCase = await $read('/consultation/getAllConsultationList', { caseId: String(held.marks?.caseId) }, { skipBizToast: true })
    if (ofCase && !isAmong(ofCase, held)) await removeEntries([held])
  }
}

const ownEntries = (kind: HeldEntries['kind']) => heldEntries().filter((held) => held.kind === kind && sameId(held.account, accountId()))

/** A record that was new when it was noted is known by its entries. */
const isAmong = (records: readonly Pick<Holder, 'id' | 'calendarId'>[], { id, calendarId }: HeldEntries): boolean =>
  records.some((record) => (id === undefined ? sameIds(record.calendarId, calendarId) : sameId(record.id, id)))

/** A list may lack a record by mistake: what is missing on a second day was deleted. */
function findDeleted(kind: HeldEntries['kind'], records: Parameters<typeof isAmong>[0], today: string): HeldEntries[] {
  const all = ownEntries(kind).map((held) => ({ held, isHere: isAmong(records, held) }))
  for (const { held, isHere } of all) if (isHere === Boolean(held.missedOn)) note({ ...held, missedOn: isHere ? undefined : today })
  return all.flatMap(({ held, isHere }) => (!isHere && held.missedOn && held.missedOn !== today ? [held] : []))
}
