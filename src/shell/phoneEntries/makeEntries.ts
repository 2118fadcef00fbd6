import type { HeldEntries, OpenChange, Place } from '@/domain/heldEntries.ts'
import { emptyFor, hasIds, heldFor, heldOrCopy, note, release, writeChange } from './entryNotes.ts'
import { hasShell } from '../phone/phoneModel.ts'
import { askPhone, idField } from './phoneRequests.ts'
import type { Asking, Outcome, PhoneAnswer } from './phoneRequests.ts'
import type { IdsToStore } from './storeIds.ts'
import type { WantedEntries } from './wantedEntries.ts'

/** The new entries of records, from what is wanted to what the phone has made. Screens use `entries.ts`. */

/** What became of the wanted entries of one record. A place is missing where none were wanted. */
export type Places = Partial<Record<Place, Outcome>>

export interface Draft {
  wanted: WantedEntries
  places: Places
  change: OpenChange
  /** another phone reminds of it */
  isLeftAlone: boolean
}

const isTouched = ({ only }: WantedEntries, place: Place) => !only || only === place

/** Whoever enters a record into a calendar first has it; should another phone do so later, this one is to ask. */
function entersCalendar(wanted: WantedEntries, { entersCalendar: before }: HeldEntries): HeldEntries['entersCalendar'] {
  if (!isTouched(wanted, 'calendar') || !wanted.madeFor || before === 'never') return before
  if (!wanted.calendar) return 'asCopy'
  return wanted.calendarId ? before : undefined
}

export function startDraft(wanted: WantedEntries, isOfIdsOnly: boolean): Draft {
  // What was noted while the record was new is known by its id from now on.
  const held = heldFor(wanted)
  const old = { ...heldOrCopy(wanted), id: wanted.id }
  if (held) note(old)
  // When the calendar alone is renewed for 09:00, and the phone's own reminders still ring at 08:00, the note stands for
  // neither: the next comparison renews both.
  const isAsBefore = !wanted.only || !hasIds(old) || old.madeFor === wanted.madeFor
  const next = {
    ...emptyFor(wanted),
    // Old entries in the calendar stay until there are new ones.
    calendarId: wanted.calendar || !isTouched(wanted, 'calendar') ? old.calendarId : '',
    ...(!isTouched(wanted, 'local') && { localhostId: old.localhostId, local: old.local }),
    entersCalendar: entersCalendar(wanted, old),
    othersId: old.othersId,
    madeFor: isAsBefore ? wanted.madeFor : '',
  }
  const change: OpenChange = {
    key: `${Date.now()} ${Math.random()}`,
    since: Date.now(),
    isUnsent: true,
    old,
    next,
    isOfIdsOnly,
  }
  return { wanted, places: {}, change, isLeftAlone: Boolean(wanted.isElsewhere) && !hasIds(old) }
}

export function idsToStore({ wanted, places, change: { next }, isLeftAlone }: Draft): IdsToStore {
  const { kind, id, calendar, isWaiting } = wanted
  if (isLeftAlone || !hasShell()) return { id }
  const joined = (ids: string) => (kind === 'drink' ? ids.replaceAll(',', ';') : ids)
  const isCalendarNew = isTouched(wanted, 'calendar') && (calendar ? places.calendar === 'made' : !isWaiting)
  return {
    id,
    ...(isCalendarNew && { calendarId: joined(next.calendarId) }),
    // Without local ids the server reminds in the phone's place.
    ...(isTouched(wanted, 'local') && { localhostId: joined(next.localhostId) }),
  }
}

export const fillPlaces = (drafts: Draft[], asking: Asking): Promise<unknown> =>
  Promise.all([fillPlace('calendar', drafts, asking), fillPlace('local', drafts, asking)])

async function fillPlace(place: Place, drafts: Draft[], asking: Asking): Promise<void> {
  const groups = new Map<unknown, Draft[]>()
  for (const draft of drafts) {
    const { [place]: payload, kind, id } = draft.wanted
    if (!payload || draft.isLeftAlone) continue
    // Entries of new records have no id by which the answer could be sorted.
    const group = kind === 'remind' && id !== undefined ? payload.webAction : draft
    groups.set(group, [...(groups.get(group) ?? []), draft])
  }
  for (const group of groups.values()) await fill(place, group, asking)
}

async function fill(place: Place, group: Draft[], asking: Asking, isRetry = false): Promise<void> {
  const { outcome, made } = await askForAll(place, group, asking)
  const remove = (entries: PhoneAnswer['made']) =>
    release({ calendarId: '', localhostId: '', [idField[place]]: entries.map(({ nativeId }) => nativeId).join() })
  const isOf = ({ wanted }: Draft, id: string) => group.length === 1 || id === String(wanted.id)
  // Nobody could ever remove what names none of the records.
  remove(made.filter(({ id }) => !group.some((draft) => isOf(draft, id))))

  const missing = group.filter((draft) => {
    const { wanted, places, change } = draft
    const own = made.filter(({ id }) => isOf(draft, id))
    // Part of the entries is no success.
    const isWhole = outcome === 'made' && own.length >= countOf(place, wanted)
    places[place] = isWhole || outcome !== 'made' ? outcome : 'failed'
    if (isWhole) {
      change.next[idField[place]] = own.map(({ nativeId }) => nativeId).join()
      if (place === 'local') change.next.local = wanted.local
      writeChange(change)
    } else {
      remove(own)
      if (place === 'calendar') change.next.madeFor = change.old.madeFor
    }
    return !isWhole
  })
  const isFull = place === 'local' && missing.some(({ places }) => places.local === 'failed')
  if (isFull && !isRetry && makeRoom(missing)) await fill(place, missing, asking, true)
}

const countOf = (place: Place, { calendar, local }: WantedEntries) =>
  (place === 'calendar' ? calendar?.calendarData : local?.data)?.length ?? 0

function askForAll(place: Place, group: Draft[], asking: Asking): Promise<PhoneAnswer> {
  const all = group.map(({ wanted }) => wanted)
  if (place === 'calendar') {
    const calendarData = all.flatMap(({ calendar }) => calendar?.calendarData ?? [])
    return askPhone(place, { webAction: 'addCalendar', calendarData }, asking)
  }
  return askPhone(place, { ...all[0]!.local!, data: all.flatMap(({ local }) => local?.data ?? []) }, asking)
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
