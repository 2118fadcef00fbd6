import type { RemindBody } from '@/contract/remind.ts'
import { mirrorCalendar, mirrorLocalReminders } from '@/shell/phone/mirroring.ts'
import type { Mirrored } from '@/shell/phone/mirroring.ts'
import { dropEntries, keepEntries } from '@/shell/remindCreation.ts'
import { remindCalendarData, remindLocalData } from '@/shell/phone/remindPayloads.ts'

export type NewEntries =
  /** `isSilent`: the phone has no room for the local reminders */
  | { outcome: 'mirrored'; isSilent: boolean }
  | { outcome: 'noCalendarPermission' | 'noCalendarEntry' | 'noNotificationPermission' }

/** Puts a reminder that is about to be created into the phone, all that is wanted or nothing: its body gets the ids. */
export async function mirrorNewRemind(body: RemindBody, wanted: { calendar: boolean; local: boolean }): Promise<NewEntries> {
  const keep = (name: 'calendarId' | 'localhostId') => (mirrored: Mirrored) => {
    keepEntries(body, { [name]: mirrored.ids })
    return mirrored
  }
  Object.assign(body, { calendarId: '', localhostId: '' })
  const [calendar, local] = await Promise.all([
    wanted.calendar ? mirrorCalendar(remindCalendarData(body)).then(keep('calendarId')) : undefined,
    wanted.local ? mirrorLocalReminders(remindLocalData(body)).then(keep('localhostId')) : undefined,
  ])
  const stop = (outcome: Exclude<NewEntries['outcome'], 'mirrored'>): NewEntries => {
    dropEntries(body)
    return { outcome }
  }
  if (calendar?.outcome === 'noPermission') return stop('noCalendarPermission')
  if (calendar && calendar.outcome !== 'created') return stop('noCalendarEntry')
  if (local?.outcome === 'noPermission') return stop('noNotificationPermission')
  return { outcome: 'mirrored', isSilent: local !== undefined && local.outcome !== 'created' }
}
