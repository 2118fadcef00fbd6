import type { Consultation } from '@/contract/consultation.ts'
import { getSpecificDate } from '@/domain/dates.ts'
import type { HeldEntries } from '@/domain/heldEntries.ts'
import { $find, $post } from '../backend/http.ts'
import { now } from '../time/now.ts'
import { removeEntries, replaceEntries } from './entries.ts'
import { heldFor, isAmong, isChanging, knowAll, note, ownEntries } from './entryNotes.ts'
import { readVisits } from './readRecords.ts'
import { savedBy } from './storeIds.ts'
import { revisitEntries, revisitHolder } from './wantedEntries.ts'

/**
 * The calendar of whoever has planned a re-visit follows the other members of its case: one who moves it to another day,
 * or deletes the whole case. It may also have been deleted here, without an answer.
 */
export async function followVisits(today: string): Promise<void> {
  if (!ownEntries('consultation').length || isChanging()) return
  const visits = await readVisits()
  // One that was being saved here meanwhile may still be listed as it was.
  if (!visits || isChanging()) return
  knowAll(visits.map(revisitHolder))
  for (const visit of visits) await followVisit(visit)
  for (const held of findDeleted('consultation', visits, today)) {
    // An appointment must not fall silent because a list was cut short: its case has the last word.
    const ofCase = await $find(
      '/consultation/getAllConsultationList',
      { caseId: String(held.marks?.caseId) },
      { skipBizToast: true },
    )
    if (ofCase !== undefined && !isAmong(ofCase ?? [], held)) await removeEntries([held])
  }
}

/** One that is over stays in the calendar as it was. */
async function followVisit(visit: Consultation): Promise<void> {
  const isAhead = visit.consultationTime > getSpecificDate(now(), 'time_1')
  const wanted = revisitEntries(visit)
  const held = heldFor(wanted)
  if (!held || !isAhead || wanted.isElsewhere || held.madeFor === wanted.madeFor) return
  await replaceEntries([wanted], {
    isUnseen: true,
    isEnough: ({ calendar = 'made' }) => calendar === 'made',
    save: ([ids]) => savedBy($post('/consultation/updateConsultation', { ...ids, id: visit.id })),
  })
}

/** Whether some of them are still to come: they may be moved at any time. */
export const hasVisitsAhead = (): boolean => {
  const present = getSpecificDate(now(), 'time_1').slice(0, 16)
  return ownEntries('consultation').some(({ madeFor }) => madeFor > present)
}

/** A list may lack a record by mistake: what is missing on a second day was deleted. */
export function findDeleted(
  kind: HeldEntries['kind'],
  records: Parameters<typeof isAmong>[0],
  today: string,
): HeldEntries[] {
  const all = ownEntries(kind).map((held) => ({ held, isHere: isAmong(records, held) }))
  for (const { held, isHere } of all)
    if (isHere === Boolean(held.missedOn)) note({ ...held, missedOn: isHere ? undefined : today })
  return all.flatMap(({ held, isHere }) => (!isHere && held.missedOn && held.missedOn !== today ? [held] : []))
}
