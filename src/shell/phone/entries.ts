import { isSuccess } from '@/contract/core.ts'
import type { Id } from '@/contract/core.ts'
import { $post, mayHaveArrived } from '../http.ts'
import type { PostResponse } from '../http.ts'
import { emptyFor, forget, hasIds, heldFor, note, release, writeChange } from './entryNotes.ts'
import type { OpenChange } from './entryNotes.ts'
import { hasShell } from './phoneModel.ts'
import { askPhone } from './phoneRequests.ts'
import type { NativeIds, Outcome, PhoneAnswer, Place } from './phoneRequests.ts'
import { settle, settleLater } from './settleEntries.ts'
import type { Holder, WantedEntries } from './wantedEntries.ts'

/**
 * The phone's entries: what its calendar and its own reminders hold of reminders, water and re-visits. Whoever changes
 * such a record does it through here, so that the phone reminds of exactly what the backend has stored:
 *
 *   const { saved, places } = await replaceEntries([remindEntries(remind)])     // resume, restart, repair
 *   await removeEntries([remindHolder(remind)])                                 // after the backend has deleted it
 *
 * It shows nothing. `wantedEntries.ts` says what a record is to have, `followRecords` keeps up with changes made on
 * other phones, and `settleEntries` finishes what a lost answer or a closed application has left open.
 */

/** What became of the wanted entries of one record. A place is missing where none were wanted. */
export type Places = Partial<Record<Place, Outcome>>

/** "unknown": the request may have arrived, but was not answered. */
export type Saved = 'stored' | 'refused' | 'unknown'

/** What a record is to keep, joined as it joins its lists. A field is missing where the old ids hold. */
export type IdsToStore = Partial<NativeIds> & { id?: Id }

export interface ReplaceOptions {
  /** Whether a record may be saved with what the phone has made; else nothing changes. Without it always. */
  isEnough?: (places: Places) => boolean
  /** Stores the records with their new ids, in the order given. Without it only the ids of reminders are stored. */
  save?: (records: IdsToStore[]) => Promise<Saved>
}

export interface Replaced {
  /** "notSaved": something was not enough */
  saved: Saved | 'notSaved'
  /** by record, in the order given */
  places: Places[]
}

/**
 * Makes new entries, saves, and removes the old ones; if it was not saved, the new ones go. With an unknown outcome both
 * stay until it is known. Several stored reminders need one request for each place.
 */
export function replaceEntries(wanted: WantedEntries[], { isEnough, save = storeIds }: ReplaceOptions = {}): Promise<Replaced> {
  return inTurn(wanted, async () => {
    const drafts = wanted.map(startDraft)
    await Promise.all([fillPlace('calendar', drafts), fillPlace('local', drafts)])
    const places = drafts.map((draft) => draft.places)
    const changes = drafts.flatMap(({ change, isLeftAlone }) => (isLeftAlone ? [] : [change]))
    for (const change of changes) writeChange(change)
    const saved = !isEnough || places.every(isEnough) ? await save(drafts.map(idsToStore)) : 'notSaved'
    if (saved === 'unknown') settleLater()
    else for (const change of changes) await settle(change, saved === 'stored')
    return { saved, places }
  })
}

/**
 * Removes what the phone holds for these records, once the backend has paused, ended or deleted them. With `mayRestart`
 * the entries come back by themselves should a record be restarted on another phone.
 */
export function removeEntries(holders: Holder[], { mayRestart = false } = {}): Promise<void> {
  return inTurn(holders, async () => {
    const gone = holders.flatMap((holder) => {
      const held = forget(holder)
      if (mayRestart && held.length) note(emptyFor(holder))
      return held
    })
    release(...gone)
  })
}

/** What a request says about saving: `save: ([ids]) => savedBy($post('/drink/updateDrink', { ...drink, ...ids }))` */
export async function savedBy(request: Promise<PostResponse<unknown>>): Promise<Saved> {
  try {
    return isSuccess((await request).data) ? 'stored' : 'refused'
  } catch (error) {
    return mayHaveArrived(error) ? 'unknown' : 'refused'
  }
}

async function storeIds(records: IdsToStore[]): Promise<Saved> {
  const known = records.flatMap(({ id, ...ids }) => (id !== undefined && Object.keys(ids).length ? [{ id, ...ids }] : []))
  return known.length ? savedBy($post('/remind/updateRemindWay', known)) : 'stored'
}

/** Changes of a record's entries follow one another, however long phone and backend take. */
const latest = new Map<string, Promise<unknown>>()
function inTurn<Result>(holders: Holder[], run: () => Promise<Result>): Promise<Result> {
  const names = holders.flatMap(({ kind, id }) => (id === undefined ? [] : [`${kind}${id}`]))
  const turn = Promise.all(names.map((name) => latest.get(name))).then(run)
  const done = turn.catch(() => {})
  for (const name of names) latest.set(name, done)
  return turn
}

/** The new entries of one record on their way. */
interface Draft {
  wanted: WantedEntries
  places: Places
  change: OpenChange
  /** another phone reminds of it */
  isLeftAlone: boolean
}

function startDraft(wanted: WantedEntries): Draft {
  const old = heldFor(wanted) ?? emptyFor(wanted)
  if (hasIds(old)) note(old)
  const next = { ...emptyFor(wanted), calendarId: wanted.calendar ? old.calendarId : '', madeFor: wanted.madeFor }
  const change = { key: `${Date.now()} ${Math.random()}`, since: Date.now(), looks: 0, old, next }
  return { wanted, places: {}, change, isLeftAlone: wanted.isElsewhere && !hasIds(old) }
}

function idsToStore({ wanted: { kind, id, calendar }, places, change: { next }, isLeftAlone }: Draft): IdsToStore {
  if (isLeftAlone || !hasShell()) return { id }
  const joined = (ids: string) => (kind === 'drink' ? ids.replaceAll(',', ';') : ids)
  // Without local ids the server reminds in the phone's place; in the place of its calendar nobody does.
  const isCalendarNew = !calendar || places.calendar === 'made'
  return { id, ...(isCalendarNew && { calendarId: joined(next.calendarId) }), localhostId: joined(next.localhostId) }
}

async function fillPlace(place: Place, drafts: Draft[]): Promise<void> {
  const groups = new Map<unknown, Draft[]>()
  for (const draft of drafts) {
    const { [place]: payload, kind, id } = draft.wanted
    if (!payload || draft.isLeftAlone) continue
    // Entries of new records have no id by which the answer could be sorted.
    const group = kind === 'remind' && id !== undefined ? payload.webAction : draft
    groups.set(group, [...(groups.get(group) ?? []), draft])
  }
  for (const group of groups.values()) await fill(place, group)
}

const fields = { calendar: 'calendarId', local: 'localhostId' } as const

async function fill(place: Place, group: Draft[], isRetry = false): Promise<void> {
  const { outcome, made } = await askForAll(place, group)
  const missing = group.filter(({ wanted, places, change }) => {
    const own = group.length > 1 ? made.filter(({ id }) => id === String(wanted.id)) : made
    const ids = { calendarId: '', localhostId: '', [fields[place]]: own.map(({ nativeId }) => nativeId).join() }
    const isWhole = outcome === 'made' && own.length >= countOf(place, wanted)
    places[place] = isWhole || outcome !== 'made' ? outcome : 'failed'
    if (isWhole) {
      change.next[fields[place]] = ids[fields[place]]
      if (place === 'local') change.next.local = wanted.local
      writeChange(change)
    } else {
      release(ids)
      if (place === 'calendar') change.next.madeFor = change.old.madeFor
    }
    return !isWhole
  })
  const isFull = place === 'local' && missing.some(({ places }) => places.local === 'failed')
  if (isFull && !isRetry && makeRoom(missing)) await fill(place, missing, true)
}

const countOf = (place: Place, { calendar, local }: WantedEntries) =>
  (place === 'calendar' ? calendar?.calendarData : local?.data)?.length ?? 0

function askForAll(place: Place, group: Draft[]): Promise<PhoneAnswer> {
  const all = group.map(({ wanted }) => wanted)
  if (place === 'calendar') {
    return askPhone(place, { webAction: 'addCalendar', calendarData: all.flatMap(({ calendar }) => calendar?.calendarData ?? []) })
  }
  return askPhone(place, { ...all[0]!.local!, data: all.flatMap(({ local }) => local?.data ?? []) })
}

/** A phone holds 30 local reminders, with iOS 60: the old ones go first. They are made again if saving fails. */
function makeRoom(drafts: Draft[]): boolean {
  const old = drafts.map(({ change }) => change.old).filter(({ localhostId }) => localhostId)
  const gone = old.map(({ localhostId }) => ({ calendarId: '', localhostId }))
  for (const held of old) {
    held.localhostId = ''
    note(held)
  }
  for (const { change } of drafts) writeChange(change)
  release(...gone)
  return old.length > 0
}
