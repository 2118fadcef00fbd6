import type { Remind } from '@/contract/remind.ts'
import { dayOf, dayOfDate } from '@/domain/days.ts'
import { $read } from '../backend/http.ts'
import { now } from '../time/now.ts'
import { localStore } from '../state/storage.ts'
import { emptyFor, hasIds, heldEntries, heldFor, note } from './entryNotes.ts'
import { remindEntries, remindHolder, revisitHolder, waterEntries } from './wantedEntries.ts'

/** An earlier version of the application has noted nothing of what it made: what the records name is taken to be in this phone. */

const quiet = { skipBizToast: true }

/** Before the records are followed for the first time. False: the re-visits could not be read. */
export async function noteEarlierEntries(reminds: Remind[], today: string): Promise<boolean> {
  noteReminds(reminds)
  localStore.set('entriesFollowedOn', today)
  await noteWater()
  return noteVisits()
}

/** Before an account is left: later nobody could tell. False when its reminders can't be read. */
export async function noteEarlier(): Promise<boolean> {
  if (localStore.has('entriesFollowedOn') || !localStore.known('token')) return true
  const reminds = await $read('/remind/getRemindList1', {}, quiet)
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
    if (!entries) continue
    const { calendar, local, madeFor } = remindEntries(remind)
    // The calendar knows the last day by itself, and has entries of others, whose numbers may be the same.
    note({ ...entries, calendarId: calendar ? entries.calendarId : '', local, madeFor })
  }
}

async function noteWater(): Promise<void> {
  const drink = await $read('/drink/getDrinkInfo', { clockDate: dayOfDate(now()) }, quiet)
  if (!drink || !hasIds(drink) || heldEntries().some(({ kind }) => kind === 'drink')) return
  const { calendarId, localhostId } = drink
  const wanted = waterEntries(drink)
  note({ ...emptyFor(wanted), calendarId, localhostId, madeFor: wanted.madeFor })
}

async function noteVisits(): Promise<boolean> {
  const visits = await $read('/consultation/getConsultationList', {}, quiet)
  for (const visit of visits ?? []) {
    const holder = revisitHolder(visit)
    const isOver = dayOf(visit.consultationTime) < dayOfDate(now())
    if (holder.isElsewhere || !hasIds(visit) || isOver || heldFor(holder)) continue
    note({ ...emptyFor(holder), calendarId: visit.calendarId, localhostId: visit.localhostId })
  }
  return visits !== undefined
}
