import { sameId } from '@/contract/core.ts'
import type { Drink } from '@/contract/drink.ts'
import type { Remind } from '@/contract/remind.ts'
import { dayDiff, dayOfDate } from '@/domain/days.ts'
import type { HeldEntries, Place } from '@/domain/heldEntries.ts'
import { isReminding } from '@/domain/remindPhone.ts'
import { $find, $post, $read } from '../backend/http.ts'
import { now } from '../time/now.ts'
import { accountId } from '../user/loginState.ts'
import { localStore } from '../state/storage.ts'
import { isOutOfStep } from '../time/tzAdapterState.ts'
import { asAllowed, askForCopies, copiesInWait, isOnlyElsewhere, takeOver } from './copies.ts'
import { noteEarlierEntries } from './earlierEntries.ts'
import { removeEntries, replaceEntries } from './entries.ts'
import type { Places } from './entries.ts'
import { hasIds, heldEntries, heldFor, isAmong, knowAll, note, isChanging, ownEntries, sameIds } from './entryNotes.ts'
import { findDeleted, followVisits, hasVisitsAhead } from './followVisits.ts'
import { idField } from './phoneRequests.ts'
import type { Asking } from './phoneRequests.ts'
import { settleStored } from './settleEntries.ts'
import { savedBy, storeIds } from './storeIds.ts'
import type { IdsToStore } from './storeIds.ts'
import { remindEntries, remindHolder, waterEntries } from './wantedEntries.ts'
import type { WantedEntries } from './wantedEntries.ts'

const quiet = { skipBizToast: true }
/** Nobody has tapped for what follows by itself. */
const unseen: Asking = { isUnseen: true }
const readReminds = () => $read('/remind/getRemindList1', {}, quiet)

/**
 * Lets this phone ring for what the account's records ask of it, which other phones change as well. Somebody pauses a
 * medicine on a tablet: its entries go here. He sets another one there: this phone makes its own. Called with every
 * reminder that the account sees, whenever they were read: once a day all is compared, later what has changed since.
 */
export async function followRecords(reminds: Remind[], asking = unseen): Promise<void> {
  await settleStored('remind', reminds)
  knowAll(reminds.map(remindHolder))
  // After a login the phone first takes over what it is to remind of. Whose login it is may still be unknown.
  if (localStore.has('entriesToMake') || !accountId()) return
  const today = dayOfDate(now())
  const isFirst = localStore.get('entriesFollowedOn') !== today
  if (isFirst) await followAll(reminds, today, asking)
  await followNews(reminds, asking)
  if (!isFirst && hasVisitsAhead()) await followVisits(today)
  const waiting = copiesInWait()
  const isWaiting = (remind: Remind) => waiting.some(({ kind, id }) => kind === 'remind' && sameId(id, remind.id))
  if (waiting.length && reminds.some((remind) => isWaiting(remind) && remindEntries(remind).calendar))
    void enterCopies()
}

/** The day's first comparison. */
async function followAll(reminds: Remind[], today: string, asking: Asking): Promise<void> {
  const isFirst = !localStore.has('entriesFollowedOn')
  const isAllNoted = !isFirst || (await noteEarlierEntries(reminds, today))
  localStore.set('entriesFollowedOn', today)
  // Nobody knows whether the phone may remind: the next reading of the reminders asks again.
  if (!(await followEach(reminds, asking))) return localStore.set('entriesFollowedOn', '')
  await removeEntries(await findGone(reminds), { mayRestart: true })
  await removeEntries(
    findDeleted('remind', reminds, today).filter((held) => held.id === undefined || isForgotten(held, today)),
  )
  await followVisits(today)
  // Without a note nothing could take an entry out of the phone: the next reading begins anew.
  if (!isAllNoted) localStore.remove('entriesFollowedOn')
}

/** A record without its take times, or with a traveller's that are still to be moved, says nothing about them. */
const isReadable = (remind: Remind) => Boolean(remind.takeTime) && !isOutOfStep(remind)

/** This phone has never been asked for it: another one has. */
const isNewHere = (remind: Remind) =>
  isReadable(remind) && isReminding(remind, dayOfDate(now())) && isOnlyElsewhere(remindHolder(remind))

/** What has no entries and is to have none would be news at each reading. */
function noteSeen(wanted: WantedEntries): void {
  const held = heldFor(wanted)
  if (held) note({ ...held, madeFor: wanted.madeFor })
}

/**
 * Compares these reminders, and lets the phone follow. Resolves with what became of new entries; undefined: nothing was
 * done, since nobody knows whether the phone may remind.
 */
export async function followEach(reminds: Remind[], asking: Asking): Promise<Places[] | undefined> {
  const isSilenced = heldEntries().length > 0 && (await isPushOff())
  if (isSilenced === undefined) return undefined
  const held = reminds.flatMap((remind) => {
    const entries = heldFor(remindHolder(remind))
    if (!entries || !isReadable(remind) || remindHolder(remind).isElsewhere) return []
    const wanted = asAllowed(remindEntries(remind, isSilenced ? { isLocal: false } : {}), entries)
    return [{ remind, entries, wanted, difference: differenceOf(remind, entries) }]
  })
  const isWanted = ({ wanted }: (typeof held)[number]) => Boolean(wanted.calendar || wanted.local)
  const over = held.filter((each) => !isWanted(each) && hasIds(each.entries))
  const changed = held.filter(({ wanted, entries }) => !isUpToDate(wanted, entries))
  for (const each of changed) if (!isWanted(each) && !hasIds(each.entries)) noteSeen(each.wanted)
  if (!isSilenced) await letServerPush(held.map(({ wanted }) => wanted))
  await removeEntries(
    over.map(({ wanted }) => wanted),
    { mayRestart: true },
  )
  const { places } = await replaceEntries(
    changed.filter(isWanted).map(({ wanted, entries }) => onlyMissing(wanted, entries)),
    { ...asking, ...(isSilenced && { save: storeCalendarIds }) },
  )
  for (const { remind, difference } of held) {
    const entries = difference && heldFor(remindHolder(remind))
    if (entries && !isUpToDate(asAllowed(remindEntries(remind), entries), entries))
      note({ ...entries, triedFor: difference })
  }
  return places
}

/**
 * A daughter's phone rang for her mother, who has an account and a phone of her own by now. While the record names the
 * daughter's local ids the server pushes nothing to the mother: they go first.
 */
async function handOver(reminds: Remind[]): Promise<void> {
  const given = reminds.map(remindHolder).flatMap((holder) => {
    const held = holder.isElsewhere && heldFor(holder)
    return held ? [{ holder, isOwn: Boolean(held.localhostId) && sameIds(held.localhostId, holder.localhostId) }] : []
  })
  if (!given.length) return
  const own = given.flatMap(({ holder, isOwn }) => (isOwn ? [{ id: holder.id, localhostId: '' }] : []))
  if ((await storeIds(own)) === 'stored') await removeEntries(given.map(({ holder }) => holder))
}

/** While a record names local ids, the server pushes nothing. Where this phone has no such reminder, nobody would remind. */
const isMute = ({ local, localhostId, madeFor }: WantedEntries) => Boolean(madeFor && localhostId && !local)
const letServerPush = (wanted: WantedEntries[]) =>
  storeIds(wanted.filter(isMute).map(({ id }) => ({ id, localhostId: '' })))

/** What a reminder asks of this phone beside what that holds, in one word; empty: nothing. */
function differenceOf(remind: Remind, held: HeldEntries): string {
  const wanted = asAllowed(remindEntries(remind), held)
  if (isUpToDate(wanted, held) && !isMute(wanted)) return ''
  return [wanted.madeFor, Boolean(wanted.calendar), Boolean(wanted.local), isMute(wanted) && wanted.localhostId].join()
}

/** Reminders for which there is something to do. What the phone has refused is tried again the day after. */
function findNews(reminds: Remind[]): Remind[] {
  const all = new Map(heldEntries().flatMap((held) => (held.kind === 'remind' ? [[Number(held.id), held]] : [])))
  return reminds.filter((remind) => {
    const held = all.get(remind.id)
    if (!held) return isNewHere(remind)
    if (remindHolder(remind).isElsewhere) return true
    const difference = isReadable(remind) && differenceOf(remind, held)
    return difference && difference !== held.triedFor
  })
}

/** Somebody has paused, changed, added or deleted a reminder on another phone, after this one had followed. */
async function followNews(reminds: Remind[], asking: Asking): Promise<void> {
  const before = findNews(reminds)
  const isDue = before.length > 0 || ownEntries('remind').some((held) => hasIds(held) && !isAmong(reminds, held))
  if (!isDue || isChanging()) return
  // What was changed here while the list was on its way is no news.
  const present = await readReminds()
  if (!present || isChanging()) return
  const news = findNews(present).filter(({ id }) => before.some((remind) => remind.id === id))
  await removeEntries(await findGone(present), { mayRestart: true })
  await handOver(news)
  for (const remind of news.filter(isNewHere)) takeOver(remindHolder(remind))
  await followEach(news, asking)
}

/** Whoever has deleted a reminder can restore it for ten days, on another phone too. */
const isForgotten = (held: HeldEntries, today: string): boolean =>
  !hasIds(held) && dayDiff(today, held.missedOn ?? today) > 10

/** A list may lack a record by mistake: the backend has the last word on each. */
async function findGone(reminds: Remind[]): Promise<HeldEntries[]> {
  const missing = ownEntries('remind').filter(
    (held) => held.id !== undefined && hasIds(held) && !isAmong(reminds, held),
  )
  const found = await Promise.all(missing.map(({ id }) => $find('/remind/findRemind', { remindId: id! }, quiet)))
  return missing.filter((_, at) => found[at] === null)
}

const isHeld = (wanted: WantedEntries, held: HeldEntries, place: Place) =>
  Boolean(wanted[place]) === Boolean(held[idField[place]])

const isUpToDate = (wanted: WantedEntries, held: HeldEntries): boolean =>
  isHeld(wanted, held, 'calendar') && isHeld(wanted, held, 'local') && wanted.madeFor === held.madeFor

/** Where the phone holds what it should, nothing is made again. */
function onlyMissing(wanted: WantedEntries, held: HeldEntries): WantedEntries {
  if (wanted.only || wanted.madeFor !== held.madeFor) return wanted
  if (isHeld(wanted, held, 'calendar')) return { ...wanted, calendar: undefined, only: 'local' }
  return isHeld(wanted, held, 'local') ? { ...wanted, local: undefined, only: 'calendar' } : wanted
}

/** The user has switched the reminding of medicines off: the phone's own reminders wait until it is on again ... */
export async function isPushOff(): Promise<boolean | undefined> {
  const switches = await $read('/push/getSwitchInfo', {}, quiet)
  return switches === undefined ? undefined : String(switches?.remindOneSwitch) === '1'
}

/** ... and are then found by their old ids. */
const storeCalendarIds = (records: IdsToStore[]) => storeIds(records.map(({ localhostId: _kept, ...ids }) => ids))

const readDrink = () => $read('/drink/getDrinkInfo', { clockDate: dayOfDate(now()) }, quiet)

/** Undefined: the phone has what it is to have, or has refused it today. */
function waterToMake(drink: Drink): WantedEntries | undefined {
  const held = heldFor(waterEntries(drink))
  const wanted = held && asAllowed(waterEntries(drink), held)
  return !wanted || isUpToDate(wanted, held) || held.triedFor === attemptOf(wanted) ? undefined : wanted
}

const attemptOf = ({ madeFor, calendar, local }: WantedEntries) =>
  [dayOfDate(now()), madeFor, Boolean(calendar), Boolean(local)].join()

/** What this phone holds of the water settings follows them as well, each time they are read. */
export async function followWater(known: Drink, asking = unseen): Promise<void> {
  await settleStored('drink', [known])
  // After a login, or an update from an earlier version, it is first found out what the phone has.
  if (localStore.has('entriesToMake') || !localStore.has('entriesFollowedOn')) return
  const asked = waterEntries(known)
  if (!isChanging() && asked.madeFor && isOnlyElsewhere(asked)) takeOver(asked)
  if (asked.calendar && copiesInWait().some(({ kind }) => kind === 'drink')) void enterCopies()
  await followDrink(known, asking)
}

/** Resolves with what became of new entries. */
export async function followDrink(known: Drink, asking: Asking): Promise<Places | undefined> {
  if (!waterToMake(known)) return undefined
  // The whole record is written: what was known may be older than a save that has just ended.
  const drink = await readDrink()
  const wanted = drink && waterToMake(drink)
  if (!wanted) return undefined
  if (!wanted.calendar && !wanted.local) {
    await removeEntries([wanted], { mayRestart: true })
    return void noteSeen(wanted)
  }
  const places = await replaceWater(drink, wanted, asking)
  const held = heldFor(wanted)
  if (held && !isUpToDate(wanted, held)) note({ ...held, triedFor: attemptOf(wanted) })
  return places
}

/** New entries for the water settings as they are stored. */
export async function replaceWater(drink: Drink, wanted: WantedEntries, asking: Asking): Promise<Places | undefined> {
  const { clockList: _cups, ...settings } = drink as Drink & { clockList?: unknown }
  const { places } = await replaceEntries([wanted], {
    ...asking,
    save: ([ids]) => savedBy($post('/drink/updateDrink', { ...settings, ...ids, id: drink.id })),
  })
  return places[0]
}

/** What another phone has put into its calendar goes into this one's too, if the user wants that. */
async function enterCopies(): Promise<void> {
  if (!(await askForCopies())) return
  const [reminds, drink] = await Promise.all([readReminds(), readDrink()])
  if (reminds) await followRecords(reminds, {})
  if (drink) await followWater(drink, {})
}
