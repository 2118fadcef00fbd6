import { sameId } from '@/contract/core.ts'
import type { Remind } from '@/contract/remind.ts'
import { isReminding } from '@/domain/remindPhone.ts'
import type { Holder, OpenChange } from '@/domain/heldEntries.ts'
import { sureToday } from '../time/serverClock.ts'
import {
  closeChange,
  forget,
  heldFor,
  note,
  openChanges,
  ownChanges,
  release,
  sameIds,
  sameMarks,
} from './entryNotes.ts'
import { inTurn, isInTurn } from './inTurn.ts'
import { askPhone } from './phoneRequests.ts'
import { readDrink, readReminds, readVisits } from './readRecords.ts'
import { storeIds } from './storeIds.ts'

/**
 * Finds out what became of saves that were not answered, or that the application did not live to see. A backend may
 * still be at work when the first look finds nothing: only what nobody finds after some minutes goes from the phone.
 */

const pause = 60_000
const patience = 5 * pause

/** What nobody finds by then was not stored. */
export const isOverdue = (since: number): boolean => Math.abs(Date.now() - since) > patience

/** The change is decided: the entries that no longer count go. */
export async function settle(change: OpenChange, isStored: boolean): Promise<void> {
  if (!closeChange(change)) return
  const { old, next } = change
  // Earlier changes of the same record that are still open no longer matter.
  const before = isStored ? forget(next, change.since) : []
  // The phone had not answered yet when the application ended: the next comparison makes up for what is missing.
  if (isStored) note(change.isUnsent ? { ...next, madeFor: '' } : next)
  release(old, next, ...before)
  // They had to make room, and are wanted after all.
  if (!isStored && old.local && !old.localhostId && !heldFor(old)?.localhostId) {
    const { made } = await askPhone('local', old.local, { isUnseen: true })
    const isWhole = made.length >= (old.local.data?.length ?? 0)
    // Whoever follows the records makes up for what is missing.
    note({ ...old, localhostId: made.map(({ nativeId }) => nativeId).join(), madeFor: isWhole ? old.madeFor : '' })
  }
}

type StoredRecord = Pick<Holder, 'id' | 'calendarId' | 'localhostId'> &
  Partial<Pick<Remind, 'isPause' | 'isCutOff' | 'isRecord' | 'remindTimeEnd'>>

/** Undefined: the records can't be read. */
async function readRecords(kind: Holder['kind']): Promise<StoredRecord[] | undefined> {
  const request = { remind: readReminds, drink: readDrink, consultation: readVisits }[kind]
  const stored: StoredRecord | StoredRecord[] | null | undefined = await request()
  return stored === undefined ? undefined : [stored ?? []].flat()
}

/**
 * Whether a record names the new entries or, where there are none, no longer the old ones. Of old ones that had to make room
 * only the record still knows.
 */
function isStoredIn(records: StoredRecord[], { old, next }: OpenChange): boolean {
  const fields = ['calendarId', 'localhostId'] as const
  const changed = fields.filter((field) => next[field] !== old[field])
  const made = changed.filter((field) => next[field])
  const telling = [made, changed].find(({ length }) => length) ?? fields
  return records.some((record) => {
    const isSame = next.id === undefined ? sameMarks(next.marks, record) : sameId(next.id, record.id)
    return isSame && telling.every((field) => sameIds(next[field], record[field]))
  })
}

/** A reminder that runs gets its entries whatever became of the first request: sent twice, the ids are the same. */
async function isStoredNow(records: StoredRecord[], { next, isOfIdsOnly, isUnsent }: OpenChange): Promise<boolean> {
  const remind = isOfIdsOnly && records.find(({ id }) => sameId(id, next.id))
  if (!remind || !isReminding(remind, sureToday())) return false
  const { id, calendarId, localhostId } = next
  // The phone may not have answered yet: an empty text would say that the user wants none of its own reminders.
  const isKnown = localhostId || !isUnsent
  const ids = { ...(calendarId && { calendarId }), ...(isKnown && { localhostId }) }
  return (await storeIds([{ id, ...ids }])) === 'stored'
}

/** The application has ended before the request left. Another window may still be at it for a moment. */
const neverLeft = ({ isUnsent, isOfIdsOnly, since }: OpenChange): boolean =>
  Boolean(isUnsent) && !isOfIdsOnly && Math.abs(Date.now() - since) > pause

/** Each start calls it, and whoever wants to know more. */
export async function settleEntries(): Promise<void> {
  const own = ownChanges()
  if (!isInTurn()) for (const change of own.filter(neverLeft)) await settle(change, false)
  for (const kind of new Set(own.map(({ next }) => next.kind))) {
    const records = await readRecords(kind)
    for (const { key, next } of own) if (records && next.kind === kind) await inTurn([next], () => look(key, records))
  }
  if (own.length) settleLater()
}

async function look(key: string, records: StoredRecord[]): Promise<void> {
  // The phone may have gone on with it meanwhile, also for another window.
  const change = openChanges().find((each) => each.key === key)
  if (!change) return
  if (isStoredIn(records, change) || (await isStoredNow(records, change))) return settle(change, true)
  if (isOverdue(change.since)) return settle(change, false)
}

/** Whoever has read records for another reason ends the doubt about those that name their new entries. */
export async function settleStored(kind: Holder['kind'], records: StoredRecord[]): Promise<void> {
  if (isInTurn()) return
  for (const change of openChanges())
    if (change.next.kind === kind && isStoredIn(records, change)) await settle(change, true)
}

let nextLook = 0
export function settleLater(): void {
  window.clearTimeout(nextLook)
  nextLook = window.setTimeout(settleEntries, pause)
}
