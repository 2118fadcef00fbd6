import { mayEnter } from './copies.ts'
import { heldEntries, heldFor, note, sameIds } from './entryNotes.ts'
import { storeIds } from './storeIds.ts'
import type { WantedEntries } from './wantedEntries.ts'

/**
 * A phone that is to leave the calendar alone has entered what was changed there: it gives that up as soon as the record names
 * another phone's entries. So one that had them all the time says so.
 */

export interface Claim {
  wanted: WantedEntries
  calendarId: string
}

/** Records that name another phone's entries, where this one has its own. Another that has them too says the same: once is enough. */
export function findClaims(records: WantedEntries[]): Claim[] {
  const nameOf = ({ kind, id }: Pick<WantedEntries, 'kind' | 'id'>) => `${kind}${id}`
  const all = new Map(heldEntries().map((held) => [nameOf(held), held]))
  return records.flatMap((wanted) => {
    const held = all.get(nameOf(wanted))
    const { calendarId, othersId } = held ?? {}
    const isKnown = [calendarId, othersId].some((ids) => sameIds(ids, wanted.calendarId))
    const isClaimed = held && calendarId && wanted.calendar && !isKnown && !wanted.isElsewhere && mayEnter(held)
    return isClaimed ? [{ wanted, calendarId }] : []
  })
}

/** Those that have changed since they were found say nothing any more. */
export async function claim(found: Claim[], save = storeIds): Promise<void> {
  const isHeld = ({ wanted, calendarId }: Claim) => heldFor(wanted)?.calendarId === calendarId
  const claims = found.filter(isHeld)
  if (!claims.length) return
  const ids = claims.map(({ wanted: { id }, calendarId }) => ({ id, calendarId }))
  if ((await save(ids)) !== 'stored') return
  for (const { wanted } of claims.filter(isHeld)) note({ ...heldFor(wanted)!, othersId: wanted.calendarId })
}
