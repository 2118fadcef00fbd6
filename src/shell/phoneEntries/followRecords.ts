import { sameId } from '@/contract/core.ts'
import type { Drink } from '@/contract/drink.ts'
import type { Remind } from '@/contract/remind.ts'
import { dayDiff, dayOfDate } from '@/domain/days.ts'
import type { HeldEntries } from '@/domain/heldEntries.ts'
import { isReminding } from '@/domain/remindPhone.ts'
import { $find } from '../backend/http.ts'
import { now } from '../time/now.ts'
import { sureToday } from '../time/serverClock.ts'
import { accountId } from '../user/loginState.ts'
import { ToastError } from '../toast/toast.ts'
import { localStore } from '../state/storage.ts'
import { isOutOfStep } from '../time/tzAdapterState.ts'
import { claim, findClaims } from './calendarClaims.ts'
import { askForCopies, inWait, isNamed, isOnlyElsewhere, takeOver } from './copies.ts'
import { noteEarlierEntries } from './earlierEntries.ts'
import { removeEntries } from './entries.ts'
import type { Places } from './entries.ts'
import {
  hasIds,
  heldEntries,
  heldFor,
  isAmong,
  isChanging,
  isNobodys,
  knowAll,
  ownEntries,
  sameIds,
} from './entryNotes.ts'
import { follow, isNews, tryAgain } from './follow.ts'
import { findDeleted, followVisits, hasVisitsAhead } from './followVisits.ts'
import { noteEmptied, noteLost } from './localReminders.ts'
import { allRing, readRinging } from './ownRinging.ts'
import type { Asking } from './phoneRequests.ts'
import { readAccount, readDrink, readReminds } from './readRecords.ts'
import { settleStored } from './settleEntries.ts'
import { storeIds, storeWater } from './storeIds.ts'
import type { IdsToStore } from './storeIds.ts'
import { noteEnded, tellEnded } from './tellEnded.ts'
import { isGivenUp, notePushed, tellPushed } from './tellPushed.ts'
import { remindEntries, remindHolder, waterEntries } from './wantedEntries.ts'
import type { WantedEntries } from './wantedEntries.ts'

/** Nobody has tapped for what follows by itself. */
const unseen: Asking = { isUnseen: true }

/** Reads what the account wants to be reminded of, and lets this phone follow. */
export async function followAccount(asking = unseen): Promise<void> {
  const { reminds, drink } = await readAccount()
  if (reminds) await followRecords(reminds, asking)
  if (drink) await followWater(drink, asking)
}

/**
 * An application that was installed anew finds its entries in the calendar, but the phone's own reminders are gone, and the
 * server pushes nothing while the records name them. Called until it is known which ones.
 */
export async function renewLostReminders(): Promise<void> {
  await followAccount()
  if (localStore.has('entriesFollowedOn') && (await noteLost())) await followAccount()
}

/** The same for a phone that has all of its notes, and none of its reminders. Each start calls it. */
export async function renewEmptied(): Promise<void> {
  if (await noteEmptied()) await followAccount()
}

/** What another phone has put into its calendar goes into this one's too, if the user wants that. */
async function enterCopies(waiting: WantedEntries[]): Promise<void> {
  const isOthers = (wanted: WantedEntries) => !isNobodys(wanted.calendarId) && !isNamed(wanted, heldFor(wanted))
  const asked = waiting.filter((wanted) => wanted.calendar && isOthers(wanted))
  if (!asked.length || !(await askForCopies())) return
  await followAccount({})
  // While something else is changing they come with the next reading.
  if (isChanging() || asked.every((wanted) => heldFor(wanted)?.calendarId)) return
  ToastError('没有写入日历，请检查日历权限', 3000)
  tryAgain()
}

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
  const claims = findClaims(wantedOf(reminds))
  const isFirst = localStore.get('entriesFollowedOn') !== today
  if (isFirst) await followAll(reminds, today, asking)
  await followNews(reminds, asking)
  if (!isChanging()) await claim(claims)
  if (!isFirst && hasVisitsAhead()) await followVisits(today)
  void enterCopies(wantedOf(inWait('remind', reminds)))
  void tellEnded(reminds).then(() => tellPushed(reminds))
}

/** The day's first comparison. */
async function followAll(reminds: Remind[], today: string, asking: Asking): Promise<void> {
  // Without a note nothing could take an entry out of the phone: the next reading begins anew.
  if (!localStore.has('entriesFollowedOn') && !(await noteEarlierEntries(reminds))) return
  localStore.set('entriesFollowedOn', today)
  // Nobody knows whether the phone may remind: the next reading of the reminders asks again.
  if (!(await followReminds(wantedOf(reminds), asking))) return localStore.set('entriesFollowedOn', '')
  await removeEntries(
    findDeleted('remind', reminds, today).filter((held) => held.id === undefined || isForgotten(held, today)),
  )
  await followVisits(today)
}

/**
 * A record without its take times, or with a traveller's that are still to be moved, says nothing about them. One that now
 * belongs in another person's phone is given up all the same.
 */
const isReadable = (remind: Remind) =>
  Boolean(remind.takeTime) && (!isOutOfStep(remind) || remindHolder(remind).isElsewhere)
export const wantedOf = (reminds: Remind[]): WantedEntries[] =>
  reminds.filter(isReadable).map((remind) => remindEntries(remind))

/** While a record names local ids, the server pushes nothing. */
const letServerPush = (wanted: WantedEntries[]) => storeIds(wanted.map(({ id }) => ({ id, localhostId: '' })))

/** The record names local ids, and this phone is to have no such reminder: nobody would remind. */
const isMute = ({ isElsewhere, local, localhostId, madeFor }: WantedEntries) =>
  Boolean(!isElsewhere && madeFor && localhostId && !local)

/**
 * Lets the phone follow these reminders. Resolves with what became of new entries; undefined: nothing was done, since
 * nobody knows whether the phone may remind.
 */
export async function followReminds(wanted: WantedEntries[], asking: Asking): Promise<Places[] | undefined> {
  const { mayRing, isPushed } = (heldEntries().length ? await readRinging() : allRing) ?? {}
  if (!mayRing) return undefined
  const [ringing, silenced] = [wanted.filter(mayRing), wanted.filter((each) => !mayRing(each))]
  if (isPushed) notePushed(ringing)
  await letServerPush(ringing.filter((each) => isMute(each) && heldFor(each)))
  return [
    ...(await (isPushed ? follow(ringing, asking) : followUnpushed(ringing, asking))),
    ...(await follow(silenced, { ...asking, isSilenced: true, save: storeCalendarIds })),
  ]
}

/** Nobody takes the place of what the phone refuses, or another phone gives up: the old ones ring until there are new ones. */
async function followUnpushed(wanted: WantedEntries[], asking: Asking): Promise<Places[]> {
  const places: Places[] = []
  for (const each of wanted.filter((one) => one.calendar || !isGivenUp(one)))
    places.push(
      ...(await follow([each], {
        ...asking,
        isEnough: ({ calendar, local = 'made' }) => [calendar, local].includes('made'),
        // Without local ids in the record the other phones would give theirs up as well.
        save: ([{ localhostId, ...ids } = {}]) => storeIds([{ ...ids, ...(localhostId && { localhostId }) }]),
      })),
    )
  return places
}

/** Reminders that wait for their switch are found by their old ids, once it is on again. */
const storeCalendarIds = (records: IdsToStore[]) => storeIds(records.map(({ localhostId: _kept, ...ids }) => ids))

/**
 * A daughter's phone rang for her mother, who has an account and a phone of her own by now. To the mother the server pushes
 * until she opens the application there: the record's ids go first.
 */
async function handOver(given: WantedEntries[]): Promise<void> {
  const own = given.filter((each) => each.localhostId && sameIds(each.localhostId, heldFor(each)?.localhostId))
  if ((await letServerPush(own)) === 'stored') await removeEntries(given)
}

/** Reminders for which there is something to do. */
function findNews(reminds: Remind[]): WantedEntries[] {
  const all = new Map(heldEntries().flatMap((held) => (held.kind === 'remind' ? [[String(held.id), held]] : [])))
  return wantedOf(reminds).filter((wanted) => {
    const held = all.get(String(wanted.id))
    return held ? wanted.isElsewhere || isMute(wanted) || isNews(wanted, held) : isOnlyElsewhere(wanted)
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
  const news = findNews(present).filter(({ id }) => before.some((each) => sameId(each.id, id)))
  const { deleted, ended } = await findGone(present)
  noteEnded(deleted)
  await removeEntries([...deleted, ...ended], { mayRestart: true })
  await handOver(news.filter(({ isElsewhere }) => isElsewhere))
  news.filter(isOnlyElsewhere).forEach(takeOver)
  await followReminds(news, asking)
}

/** Whoever has deleted a reminder can restore it for ten days, on another phone too. */
const isForgotten = (held: HeldEntries, today: string): boolean =>
  !hasIds(held) && dayDiff(today, held.missedOn ?? today) > 10

/** A list may lack a record by mistake: the backend has the last word on each. Some lists leave out what has ended. */
async function findGone(reminds: Remind[]): Promise<Record<'deleted' | 'ended', HeldEntries[]>> {
  const missing = ownEntries('remind').filter(
    (held) => held.id !== undefined && hasIds(held) && !isAmong(reminds, held),
  )
  const find = ({ id }: HeldEntries) => $find('/remind/findRemind', { remindId: id! }, unseen)
  const found = await Promise.all(missing.map(find))
  const hasEnded = (remind: Remind | null | undefined) => Boolean(remind) && !isReminding(remind!, sureToday())
  return {
    deleted: missing.filter((_, at) => found[at] === null),
    ended: missing.filter((_, at) => hasEnded(found[at])),
  }
}

/** What this phone holds of the water settings follows them as well, each time they are read. */
export async function followWater(known: Drink, asking = unseen): Promise<void> {
  await settleStored('drink', [known])
  // After a login, or an update from an earlier version, it is first found out what the phone has.
  if (localStore.has('entriesToMake') || !localStore.has('entriesFollowedOn')) return
  const wanted = waterEntries(known)
  if (!isChanging() && isOnlyElsewhere(wanted)) takeOver(wanted)
  const claims = findClaims([wanted])
  await followDrink(known, asking)
  if (!isChanging()) await claim(claims, async ([ids]) => storeWater((await readDrink()) ?? known, ids!))
  void enterCopies(inWait('drink', [known]).map(waterEntries))
}

/** Resolves with what became of new entries. */
export async function followDrink(known: Drink, asking: Asking): Promise<Places[]> {
  // What was known may be older than a save that has just ended.
  const drink = isNews(waterEntries(known)) && (await readDrink())
  if (!drink || !isNews(waterEntries(drink))) return []
  return follow([waterEntries(drink)], { ...asking, save: ([ids]) => storeWater(drink, ids!) })
}
