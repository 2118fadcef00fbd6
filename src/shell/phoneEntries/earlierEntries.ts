import { sameId } from '@/contract/core.ts'
import type { Remind } from '@/contract/remind.ts'
import { dayOf, dayOfDate } from '@/domain/days.ts'
import { now } from '../time/now.ts'
import { localStore } from '../state/storage.ts'
import { accountId } from '../user/loginState.ts'
import { heldFor, note } from './entryNotes.ts'
import { readDrink, readReminds, readVisits } from './readRecords.ts'
import { remindEntries, remindHolder, revisitHolder, waterEntries } from './wantedEntries.ts'

/** An earlier version of the application has noted nothing of what it made: what the records name is taken to be in this phone. */

/** Before the records are followed for the first time. False: not all could be read, or another account has come. */
export async function noteEarlierEntries(reminds: Remind[]): Promise<boolean> {
  const account = accountId()
  noteReminds(reminds)
  return (await noteWater()) && (await noteVisits()) && sameId(account, accountId())
}

/** Before an account is left: later nobody could tell. False when its reminders can't be read. */
export async function noteEarlier(): Promise<boolean> {
  if (localStore.has('entriesFollowedOn') || !localStore.known('token')) return true
  const reminds = await readReminds()
  if (!reminds) return false
  noteReminds(reminds)
  await noteWater()
  localStore.set('entriesFollowedOn', '')
  return true
}

/** For the notice when it is false. */
export const mayBeLeft = '没能读取提醒列表，这台手机里可能还留有原来的日历和提醒，请在手机里手动删除'

function noteReminds(reminds: Remind[]): void {
  for (const remind of reminds) {
    const entries = heldFor(remindHolder(remind))
    if (!entries || entries.madeFor) continue
    const { calendar, local, madeFor } = remindEntries(remind)
    // The calendar knows the last day by itself, and has entries of others, whose numbers may be the same.
    note({ ...entries, calendarId: calendar ? entries.calendarId : '', local, madeFor })
  }
}

async function noteWater(): Promise<boolean> {
  const drink = await readDrink()
  const wanted = drink && waterEntries(drink)
  const held = wanted && heldFor(wanted)
  if (held && !held.madeFor) note({ ...held, madeFor: wanted.madeFor })
  return drink !== undefined
}

async function noteVisits(): Promise<boolean> {
  const visits = await readVisits()
  for (const visit of visits ?? []) {
    const held = heldFor(revisitHolder(visit))
    if (held && dayOf(visit.consultationTime) >= dayOfDate(now())) note(held)
  }
  return visits !== undefined
}
