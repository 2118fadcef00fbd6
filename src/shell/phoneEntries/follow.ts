import type { LocalReminderPayload } from '@/contract/native.ts'
import { dayOfDate } from '@/domain/days.ts'
import type { HeldEntries, Place } from '@/domain/heldEntries.ts'
import { now } from '../time/now.ts'
import { asAllowed } from './copies.ts'
import { removeEntries, replaceEntries } from './entries.ts'
import type { Places, ReplaceOptions } from './entries.ts'
import { heldEntries, heldFor, note, release } from './entryNotes.ts'
import { idField } from './phoneRequests.ts'
import type { WantedEntries } from './wantedEntries.ts'

/** The one comparison of what a record asks of this phone with what that is noted to hold. */

interface Difference {
  held: HeldEntries
  wanted: WantedEntries
}

/** On the last day of a plan its local reminders are for other weekdays than before. */
const daysOf = (local?: LocalReminderPayload) => String(local?.data?.map(({ weeks, freq }) => weeks ?? freq))
const isForOtherDays = ({ wanted: { local }, held }: Difference) =>
  Boolean(local && held.local && held.localhostId) && daysOf(local) !== daysOf(held.local)

const isHeld = (difference: Difference, place: Place) =>
  Boolean(difference.wanted[place]) === Boolean(difference.held[idField[place]]) &&
  !(place === 'local' && isForOtherDays(difference))
const isOver = ({ wanted }: Difference) => !wanted.calendar && !wanted.local

/** Undefined: nothing is to be done, or the phone has never been asked for this record. */
function differenceOf(record: WantedEntries, held = heldFor(record)): Difference | undefined {
  if (!held || record.isElsewhere) return undefined
  const difference = { held, wanted: asAllowed(record, held) }
  const areHeld = isHeld(difference, 'calendar') && isHeld(difference, 'local')
  return areHeld && (isOver(difference) || difference.wanted.madeFor === held.madeFor) ? undefined : difference
}

/**
 * What the phone refuses is tried again the day after. What waits because reminding is switched off comes as soon as another
 * phone has made its own again.
 */
const attemptOf = ({ wanted: { madeFor, calendar, local, localhostId } }: Difference, isSilenced: boolean) =>
  [dayOfDate(now()), madeFor, Boolean(calendar), Boolean(local), ...(isSilenced ? [localhostId] : [])].join()

/** The user has read what his phone refused, and may allow it at once: the next reading tries once more. */
export function tryAgain(): void {
  for (const held of heldEntries()) if (held.triedFor) note({ ...held, triedFor: undefined })
}

/** Whether the phone is to change something for this record, and has not tried it today. */
export function isNews(record: WantedEntries, held?: HeldEntries): boolean {
  const difference = differenceOf(record, held)
  if (!difference) return false
  return ![true, false].some((isSilenced) => difference.held.triedFor === attemptOf(difference, isSilenced))
}

/** Where the phone holds what it should, nothing is made again. */
function onlyMissing(difference: Difference): WantedEntries {
  const { wanted, held } = difference
  if (wanted.only || wanted.madeFor !== held.madeFor) return wanted
  if (isHeld(difference, 'calendar')) return { ...wanted, calendar: undefined, only: 'local' }
  return isHeld(difference, 'local') ? { ...wanted, local: undefined, only: 'calendar' } : wanted
}

/** Another phone has entered a changed plan by now, maybe into the same calendar: what this one had entered goes. */
function giveCalendarUp(record: WantedEntries): void {
  const held = heldFor(record)
  if (!held?.calendarId || !record.calendar || asAllowed(record, held).calendar) return
  note({ ...held, calendarId: '' })
  release({ calendarId: held.calendarId, localhostId: '' })
}

/**
 * Lets this phone hold what the records ask of it, and resolves with what became of new entries. `isSilenced`: its own
 * reminders wait.
 */
export async function follow(
  records: WantedEntries[],
  { isSilenced = false, ...options }: ReplaceOptions & { isSilenced?: boolean },
): Promise<Places[]> {
  const asked = isSilenced ? records.map((record) => ({ ...record, local: undefined })) : records
  asked.forEach(giveCalendarUp)
  const differences = asked.flatMap((record) => differenceOf(record) ?? [])
  const over = differences.filter(isOver).map(({ wanted }) => wanted)
  await removeEntries(over, { mayRestart: true })
  const { places } = await replaceEntries(differences.filter((each) => !isOver(each)).map(onlyMissing), options)
  for (const record of records) {
    const left = differenceOf(record)
    if (left) note({ ...left.held, triedFor: attemptOf(left, isSilenced) })
  }
  return places
}
