import type { CalendarPayload } from '@/contract/native.ts'
import type { Holder } from '@/domain/heldEntries.ts'
import { emptyFor, forget, note, release, writeChange } from './entryNotes.ts'
import { inTurn } from './inTurn.ts'
import { fillPlaces, idsToStore, startDraft } from './makeEntries.ts'
import type { Places } from './makeEntries.ts'
import { askPhone } from './phoneRequests.ts'
import type { Asking, Outcome } from './phoneRequests.ts'
import { removeFromPhone } from './removeFromPhone.ts'
import { settle, settleLater } from './settleEntries.ts'
import { storeIds } from './storeIds.ts'
import type { IdsToStore, Saved } from './storeIds.ts'
import { knowOfEnd } from './tellEnded.ts'
import type { WantedEntries } from './wantedEntries.ts'

/**
 * The phone's entries: what its calendar and its own reminders hold of reminders, water and re-visits. Whoever changes
 * such a record does it through here, so that the phone reminds of exactly what the backend has stored.
 *
 *   await replaceEntries([remindEntries(remind)])                  // after a restart; a repair
 *   await replaceEntries([waterEntries(drink)], {                  // together with the record itself
 *     isEnough: ({ calendar = 'made', local = 'made' }) => calendar === 'made' && local === 'made',
 *     save: ([ids]) => savedBy($post('/drink/updateDrink', { ...drink, ...ids })),
 *   })
 *   await removeEntries([remindHolder(remind)], { mayRestart: true })  // once the backend has deleted it
 *
 * It shows nothing: `saved` and `places` tell the caller what to say. Beside it stand `wantedEntries.ts`, what a record is
 * to have in the phone; `followRecords.ts`, which keeps up with other phones; `settleEntries.ts`, which finishes what a
 * lost answer or a closed application has left open; `localReminders.ts`, the phone's own list.
 */

export type { Places, IdsToStore, Saved }
export { savedBy } from './storeIds.ts'

export interface ReplaceOptions extends Asking {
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
 * Makes new entries, saves, and removes the old ones; if it was refused, the new ones go. With an unknown outcome both
 * stay until it is known: don't save the same again unasked. Several stored reminders need one request for each place.
 */
export function replaceEntries(
  wanted: WantedEntries[],
  { isEnough, save, isUnseen }: ReplaceOptions = {},
): Promise<Replaced> {
  return inTurn(wanted, async () => {
    const drafts = wanted.map((entries) => startDraft(entries, !save))
    await fillPlaces(drafts, { isUnseen })
    const places = drafts.map((draft) => draft.places)
    const changes = drafts.filter(({ isLeftAlone }) => !isLeftAlone).map(({ change }) => change)
    const isSent = !isEnough || places.every(isEnough)
    // Written down before it is sent: the application may end before the answer is there.
    if (isSent) for (const change of changes) writeChange(Object.assign(change, { since: Date.now(), isUnsent: false }))
    const saved = isSent ? await (save ?? storeIds)(drafts.map(idsToStore)) : 'notSaved'
    if (saved === 'unknown') settleLater()
    else for (const change of changes) await settle(change, saved === 'stored')
    return { saved, places }
  })
}

/**
 * Removes what the phone holds for these records, once the backend has paused, ended or deleted them. With `mayRestart`
 * the entries come back by themselves should a reminder be restarted, or restored, on another phone.
 */
export function removeEntries(holders: Holder[], { mayRestart = false } = {}): Promise<void> {
  knowOfEnd(holders)
  return inTurn(holders, async () => {
    const gone = holders.flatMap((holder) => {
      const held = forget(holder)
      if (mayRestart && held[0]) note({ ...emptyFor(holder), entersCalendar: held[0].entersCalendar })
      return held
    })
    release(...gone)
  })
}

/** Whether the calendar takes entries: what it makes goes at once, also when it answers late. */
export async function tryCalendar(payload: CalendarPayload): Promise<Outcome> {
  const { outcome, made } = await askPhone('calendar', payload, { isUnseen: true })
  removeFromPhone({ calendarId: made.map(({ nativeId }) => nativeId).join(), localhostId: '' })
  return outcome === 'made' && !made.length ? 'failed' : outcome
}
