import type { Id } from '@/contract/core.ts'
import { sameId } from '@/contract/core.ts'
import type { HeldEntries, Holder, NativeIds, OpenChange } from '@/domain/heldEntries.ts'
import { accountId } from '../user/loginState.ts'
import { localStore } from '../state/storage.ts'
import { isInTurn } from './inTurn.ts'
import { removeFromPhone } from './removeFromPhone.ts'
import { splitIds } from './reminderPayloadBuilder.ts'

/**
 * What this phone has made for each record. It counts over the native ids in the record: these may come from another
 * phone of the same person, and on a new phone the numbers begin anew.
 */

/** Earlier versions noted in two fields what `entersCalendar` says. */
type Noted = HeldEntries & { withoutCalendar?: boolean; isCopy?: boolean }
const asNow = ({ withoutCalendar, isCopy, ...held }: Noted): HeldEntries =>
  withoutCalendar || isCopy ? { ...held, entersCalendar: withoutCalendar ? 'never' : 'asCopy' } : held

export const heldEntries = (): HeldEntries[] => (localStore.readJson('heldEntries') ?? []).map(asNow)
const writeHeld = (held: HeldEntries[]): void => localStore.writeJson('heldEntries', held)

export const openChanges = (): OpenChange[] => localStore.readJson('openEntries') ?? []
function writeChanges(changes: OpenChange[]): void {
  if (changes.length) localStore.writeJson('openEntries', changes)
  else localStore.remove('openEntries')
}

export function writeChange(change: OpenChange): void {
  writeChanges([...openChanges().filter(({ key }) => key !== change.key), change])
}

/** Old and new entries of changes that are still open: the phone keeps both until it is known which of them count. */
export const entriesInDoubt = (): HeldEntries[] => openChanges().flatMap(({ old, next }) => [old, next])

/** False: it is closed already. */
export function closeChange(change: OpenChange): boolean {
  const changes = openChanges()
  const others = changes.filter(({ key }) => key !== change.key)
  writeChanges(others)
  return others.length < changes.length
}

const sorted = (ids?: string) => splitIds(ids).sort().join()
export const sameIds = (a?: string, b?: string): boolean => sorted(a) === sorted(b)
export const hasIds = ({ calendarId, localhostId }: Partial<NativeIds>): boolean => Boolean(calendarId || localhostId)
export const sameMarks = (marks: object = {}, record: object = {}): boolean =>
  Object.entries(marks).every(([name, value]) => String(value) === String((record as Record<string, unknown>)[name]))

/** A record that was new when it was noted is known by its entries. */
function isOf(holder: Holder) {
  return (held: HeldEntries): boolean => {
    if (held.kind !== holder.kind) return false
    if (held.id !== undefined && holder.id !== undefined) return sameId(held.id, holder.id)
    const isSame = sameIds(held.calendarId, holder.calendarId) && sameIds(held.localhostId, holder.localhostId)
    return isSame && hasIds(held) && sameMarks(held.marks, holder.marks)
  }
}

/** Whether a note is to make room. Those of new records for which nothing was made are told apart by their marks alone. */
function isNoteOf(holder: Holder) {
  const isEmpty = (noted: Holder) => noted.id === undefined && !hasIds(noted)
  const isTwin = (held: HeldEntries) =>
    held.kind === holder.kind && isEmpty(held) && isEmpty(holder) && sameMarks(held.marks, holder.marks)
  return (held: HeldEntries): boolean => isOf(holder)(held) || isTwin(held)
}

/**
 * What this phone has made for a record. Without a note that is nothing; but before the records were followed for the
 * first time, an earlier version may have made what they name.
 */
export function heldFor(holder: Holder): HeldEntries | undefined {
  const held = heldEntries().find(isOf(holder))
  if (held || holder.isElsewhere || !hasIds(holder) || localStore.has('entriesFollowedOn')) return held
  return { ...emptyFor(holder), ...idsIn(holder) }
}

/** What was noted while the record was new: under other words nothing would tell any more whose entries they are. */
export function knowById(holder: Holder): void {
  const held = heldFor(holder)
  if (held && held.id === undefined) note({ ...held, id: holder.id })
}

/** Changes of which only the account in use can learn whether they are stored. */
export const ownChanges = (): OpenChange[] => openChanges().filter(({ next }) => sameId(next.account, accountId()))

/** Entries are being made or removed, or nobody knows yet whether that is stored: what is noted now says little. */
export const isChanging = (): boolean => isInTurn() || ownChanges().length > 0

export const ownEntries = (kind: HeldEntries['kind']): HeldEntries[] =>
  heldEntries().filter((held) => held.kind === kind && sameId(held.account, accountId()))

/** A record that was new when it was noted is known by its entries. */
export const isAmong = (
  records: readonly Pick<Holder, 'id' | keyof NativeIds>[],
  { id, calendarId, localhostId }: HeldEntries,
): boolean =>
  records.some((record) =>
    id === undefined
      ? sameIds(record.calendarId, calendarId) && sameIds(record.localhostId, localhostId)
      : sameId(record.id, id),
  )

/**
 * The same for a whole list. Another phone may have put its own ids into a record before this one saw it listed: then the
 * marks have to do.
 */
export function knowAll(holders: Holder[]): void {
  const unknown = () => heldEntries().filter(({ id }) => id === undefined)
  if (!unknown().some(({ kind }) => kind === holders[0]?.kind)) return
  holders.forEach(knowById)
  const known: HeldEntries[] = []
  for (const holder of holders) {
    const isIts = ({ kind, marks }: HeldEntries) => kind === holder.kind && sameMarks(marks, holder.marks)
    const held = unknown().find(isIts)
    if (!held || heldFor(holder)) continue
    note({ ...held, id: holder.id })
    known.push(held)
  }
  // The stages of a course may have had one for all.
  const isKnown = (held: HeldEntries) => held.id === undefined && known.some((each) => isNoteOf(each)(held))
  if (known.length) writeHeld(heldEntries().filter((held) => !isKnown(held)))
}

/**
 * What a record names instead of entries in a calendar once the phone that had made them has left the account. No phone has such
 * an entry, and each leaving has its own: a "no" is meant for one.
 */
export const nobodysId = (): string => `-${Date.now()}`
export const isNobodys = (calendarId?: string): boolean => Boolean(calendarId?.startsWith('-'))

const idsIn = ({ calendarId = '', localhostId = '' }: Holder): NativeIds => ({
  calendarId: isNobodys(calendarId) ? '' : calendarId,
  localhostId,
})

export const emptyFor = ({ kind, id, marks }: Holder): HeldEntries => ({
  kind,
  id,
  marks,
  account: accountId(),
  calendarId: '',
  localhostId: '',
  madeFor: '',
})

/** The same for a record that may have stood before this phone knew of it: then another one may have entered it first. */
export const heldOrCopy = (holder: Holder): HeldEntries =>
  heldFor(holder) ?? { ...emptyFor(holder), entersCalendar: holder.id === undefined ? undefined : 'asCopy' }

/** From now on this is what the phone holds for the record. Returns what stood there. */
export function note(held: HeldEntries): HeldEntries[] {
  const before = heldEntries().filter(isOf(held))
  writeHeld([...heldEntries().filter((other) => !isNoteOf(held)(other)), held])
  return before
}

/** Forgets all that is noted for a record, and returns it. Changes that began later go on. */
export function forget(holder: Holder, until = Infinity): HeldEntries[] {
  const isIts = isOf(holder)
  const held = heldFor(holder)
  const open = openChanges().filter(({ since, old, next }) => since <= until && (isIts(old) || isIts(next)))
  for (const change of open) closeChange(change)
  writeHeld(heldEntries().filter((other) => !isNoteOf(holder)(other)))
  return [...(held ? [held] : []), ...open.flatMap(({ old, next }) => [old, next])]
}

/** Forgets all entries that match, also those of changes that are still open, and returns them. */
export function forgetAll(matches: (held: HeldEntries) => boolean): HeldEntries[] {
  const gone = heldEntries().filter(matches)
  writeHeld(heldEntries().filter((held) => !matches(held)))
  const open = openChanges().filter(({ next }) => matches(next))
  for (const change of open) closeChange(change)
  return [...gone, ...open.flatMap(({ old, next }) => [old, next])]
}

/** The records belong to another account from now on. */
export function giveNotesTo(account: Id | null, matches: (held: HeldEntries) => boolean): void {
  const given = (held: HeldEntries) => (matches(held) ? { ...held, account } : held)
  writeHeld(heldEntries().map(given))
  if (openChanges().length)
    writeChanges(openChanges().map((change) => ({ ...change, old: given(change.old), next: given(change.next) })))
}

/** Removes entries from the phone, except for those that a record still has. */
export function release(...gone: NativeIds[]): void {
  const held = [...heldEntries(), ...entriesInDoubt()]
  const left = (field: keyof NativeIds) => {
    const kept = new Set(held.flatMap((entries) => splitIds(entries[field])))
    return [...new Set(gone.flatMap((entries) => splitIds(entries[field])))].filter((id) => !kept.has(id)).join()
  }
  removeFromPhone({ calendarId: left('calendarId'), localhostId: left('localhostId') })
}

/** Entries that the shell has not taken out of the phone: without it they would ring for good. Each start calls it. */
export function removeLeft(): void {
  const left = localStore.readJson('entriesToRemove')
  localStore.remove('entriesToRemove')
  if (left) release(left)
}
