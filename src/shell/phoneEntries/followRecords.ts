import { sameId } from '@/contract/core.ts'
import type { Drink } from '@/contract/drink.ts'
import type { Remind } from '@/contract/remind.ts'
import { dayDiff, dayOf, dayOfDate } from '@/domain/days.ts'
import type { HeldEntries, Holder } from '@/domain/heldEntries.ts'
import { $find, $post, $read } from '../backend/http.ts'
import { accountId } from '../user/loginState.ts'
import { now } from '../time/now.ts'
import { localStore } from '../state/storage.ts'
import { isOutOfStep } from '../time/tzAdapterState.ts'
import { removeEntries, replaceEntries } from './entries.ts'
import { emptyFor, hasIds, heldEntries, heldFor, knowById, note, openChanges, sameIds } from './entryNotes.ts'
import { isInTurn } from './inTurn.ts'
import { savedBy, storeIds } from './storeIds.ts'
import type { IdsToStore } from './storeIds.ts'
import { remindEntries, remindHolder, revisitHolder, waterEntries } from './wantedEntries.ts'
import type { WantedEntries } from './wantedEntries.ts'

/**
 * What this phone holds follows the account's reminders, which other phones change as well: entries of what has ended go,
 * those of a restarted reminder come back, and those for other times, days or doses are renewed. Called with every
 * reminder that the account sees, whenever they were read: once a day all is compared, later what has changed since.
 */
export async function followRecords(reminds: Remind[]): Promise<void> {
  if (heldEntries().some(({ kind, id }) => kind === 'remind' && id === undefined))
    for (const remind of reminds) knowById(remindHolder(remind))
  const today = dayOfDate(now())
  // After a login the phone first takes over what it is to remind of.
  if (localStore.has('entriesToMake')) return
  if (localStore.get('entriesFollowedOn') === today) return followNews(reminds)
  const isFirst = !localStore.has('entriesFollowedOn')
  if (isFirst) noteEarlierEntries(reminds)
  localStore.set('entriesFollowedOn', today)
  if (isFirst) await noteEarlierWater()
  const isAllNoted = !isFirst || (await noteEarlierVisits(today))
  // Nobody knows whether the phone may remind: the next reading of the reminders asks again.
  if (!(await followEach(reminds))) return localStore.set('entriesFollowedOn', '')
  await removeEntries(await findGone(reminds), { mayRestart: true })
  await removeEntries(
    findDeleted('remind', reminds, today).filter((held) => held.id === undefined || isForgotten(held, today)),
  )
  await followVisits(today)
  // Without a note nothing could take an entry out of the phone: the next reading begins anew.
  if (!isAllNoted) localStore.remove('entriesFollowedOn')
}

/** False: nothing was done, since nobody knows whether the phone may remind. */
async function followEach(reminds: Remind[]): Promise<boolean> {
  const isSilenced = heldEntries().length > 0 && (await isPushOff())
  if (isSilenced === undefined) return false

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
  // What has no entries and is to have none would be news at each reading.
  for (const each of changed)
    if (!isWanted(each) && !hasIds(each.entries)) note({ ...each.entries, madeFor: each.wanted.madeFor })
  await removeEntries(
    over.map(({ wanted }) => wanted),
    { mayRestart: true },
  )
  await replaceEntries(
    changed.filter(isWanted).map(({ wanted }) => wanted),
    isSilenced ? { save: storeCalendarIds } : {},
  )
  return true
}

/** Reminders for which the phone holds other entries than they ask for. One that it has refused is tried again the day after. */
function findNews(reminds: Remind[]): Remind[] {
  const all = new Map(heldEntries().flatMap((held) => (held.kind === 'remind' ? [[Number(held.id), held]] : [])))
  return reminds.filter((remind) => {
    const held = all.get(remind.id)
    if (!held || !remind.takeTime || isOutOfStep(remind)) return false
    const { madeFor } = remindEntries(remind)
    return held.madeFor !== madeFor && held.triedFor !== madeFor
  })
}

const isChanging = () => isInTurn() || openChanges().length > 0

/** Somebody who looks after the user has paused, changed or deleted a reminder on another phone, after this one had followed. */
async function followNews(reminds: Remind[]): Promise<void> {
  const before = findNews(reminds)
  const isDue = before.length > 0 || ownEntries('remind').some((held) => hasIds(held) && !isAmong(reminds, held))
  if (!isDue || isChanging()) return
  // What was changed here while the list was on its way is no news.
  const present = await $read('/remind/getRemindList1', {}, { skipBizToast: true })
  if (!present || isChanging()) return
  const news = findNews(present).filter(({ id }) => before.some((remind) => remind.id === id))
  await removeEntries(await findGone(present), { mayRestart: true })
  await followEach(news)
}

/** Whoever has deleted a reminder can restore it for ten days, on another phone too. */
const isForgotten = (held: HeldEntries, today: string): boolean =>
  !hasIds(held) && dayDiff(today, held.missedOn ?? today) > 10

/** A list may lack a record by mistake: the backend has the last word on each. */
async function findGone(reminds: Remind[]): Promise<HeldEntries[]> {
  const missing = ownEntries('remind').filter(
    (held) => held.id !== undefined && hasIds(held) && !isAmong(reminds, held),
  )
  const found = await Promise.all(
    missing.map(({ id }) => $find('/remind/findRemind', { remindId: id! }, { skipBizToast: true })),
  )
  return missing.filter((_, at) => found[at] === null)
}

const isUpToDate = (wanted: WantedEntries, { calendarId, localhostId, madeFor }: HeldEntries): boolean =>
  Boolean(wanted.calendar) === Boolean(calendarId) &&
  Boolean(wanted.local) === Boolean(localhostId) &&
  wanted.madeFor === madeFor

const asAllowed = (wanted: WantedEntries, { withoutCalendar }: HeldEntries): WantedEntries =>
  withoutCalendar ? { ...wanted, calendar: undefined, only: 'local' } : wanted

const readDrink = () => $read('/drink/getDrinkInfo', { clockDate: dayOfDate(now()) }, { skipBizToast: true })
const heldWater = (drink: Drink) => heldEntries().find(({ kind, id }) => kind === 'drink' && sameId(id, drink.id))

/** Undefined: the phone has what it is to have. */
function waterToMake(drink: Drink): WantedEntries | undefined {
  const held = heldWater(drink)
  // Its reminders may have had to make room, and not have come back.
  if (!held || !(hasIds(held) || held.local) || localStore.has('entriesToMake')) return undefined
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
  await replaceEntries([wanted], {
    save: ([ids]) => savedBy($post('/drink/updateDrink', { ...settings, ...ids, id: drink.id })),
  })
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
    const ofCase = await $find(
      '/consultation/getAllConsultationList',
      { caseId: String(held.marks?.caseId) },
      { skipBizToast: true },
    )
    if (ofCase !== undefined && !isAmong(ofCase ?? [], held)) await removeEntries([held])
  }
}

const ownEntries = (kind: HeldEntries['kind']) =>
  heldEntries().filter((held) => held.kind === kind && sameId(held.account, accountId()))

/** A record that was new when it was noted is known by its entries. */
const isAmong = (records: readonly Pick<Holder, 'id' | 'calendarId'>[], { id, calendarId }: HeldEntries): boolean =>
  records.some((record) => (id === undefined ? sameIds(record.calendarId, calendarId) : sameId(record.id, id)))

/** A list may lack a record by mistake: what is missing on a second day was deleted. */
function findDeleted(kind: HeldEntries['kind'], records: Parameters<typeof isAmong>[0], today: string): HeldEntries[] {
  const all = ownEntries(kind).map((held) => ({ held, isHere: isAmong(records, held) }))
  for (const { held, isHere } of all)
    if (isHere === Boolean(held.missedOn)) note({ ...held, missedOn: isHere ? undefined : today })
  return all.flatMap(({ held, isHere }) => (!isHere && held.missedOn && held.missedOn !== today ? [held] : []))
}
