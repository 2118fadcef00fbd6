import type { RemindBody } from '@/contract/remind.ts'
import { mirrorCalendar, mirrorLocalReminders, removeMirrored } from '@/shell/mirroring.ts'
import { remindCalendarData, remindLocalData } from '@/shell/remindPayloads.ts'

export type NewEntries =
  /** `isSilent`: the phone has no room for the local reminders */
  | { outcome: 'mirrored'; ids: { calendarId: string; localhostId: string }; isSilent: boolean }
  | { outcome: 'noCalendarPermission' | 'noCalendarEntry' | 'noNotificationPermission' }

/** Puts a reminder that is about to be created into the phone: all that is wanted, or nothing. */
export async function mirrorNewRemind(body: RemindBody, wanted: { calendar: boolean; local: boolean }): Promise<NewEntries> {
  const [calendar, local] = await Promise.all([
    wanted.calendar ? mirrorCalendar(remindCalendarData(body)) : undefined,
    wanted.local ? mirrorLocalReminders(remindLocalData(body)) : undefined,
  ])
  const ids = { calendarId: calendar?.ids ?? '', localhostId: local?.ids ?? '' }
  const stop = (outcome: Exclude<NewEntries['outcome'], 'mirrored'>): NewEntries => {
    removeMirrored(ids)
    return { outcome }
  }
  if (calendar?.outcome === 'noPermission') return stop('noCalendarPermission')
  if (calendar && calendar.outcome !== 'created') return stop('noCalendarEntry')
  if (local?.outcome === 'noPermission') return stop('noNotificationPermission')
  return { outcome: 'mirrored', ids, isSilent: local !== undefined && local.outcome !== 'created' }
}
