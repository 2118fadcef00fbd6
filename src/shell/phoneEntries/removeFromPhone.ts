/*
 * Deletes the calendar entries and local reminders of a record through the shell, each kind with
 * its own request, and adds the ids of a request that was not taken to `entriesToRemove`.
 */
import type { BridgeResult } from '@/contract/native.ts'
import type { NativeIds } from '@/domain/heldEntries.ts'
import { attempt } from '../phone/nativeAnswers.ts'
import * as nativeBridge from '../phone/nativeBridge.ts'
import { localStore } from '../state/storage.ts'
import { getDeleteCalendarData, getDeleteSystemReminderData, splitIds } from './reminderPayloadBuilder.ts'

/** The phone answers nothing to it. What its shell does not take now is removed at the next start, see `removeLeft`. */
export function removeFromPhone({ calendarId, localhostId }: NativeIds): void {
  // No ids count as taken, so an empty text sends nothing. Otherwise only the answer `false` keeps
  // the ids for later.
  const isTaken = (ids: string, send: () => BridgeResult) => !splitIds(ids).length || attempt(send) !== false
  const left = {
    calendarId: isTaken(calendarId, () => nativeBridge.deleteCalendar(getDeleteCalendarData(calendarId)))
      ? ''
      : calendarId,
    localhostId: isTaken(localhostId, () => nativeBridge.deleteLocalReminder(getDeleteSystemReminderData(localhostId)))
      ? ''
      : localhostId,
  }
  if (!left.calendarId && !left.localhostId) return
  const before = localStore.readJson('entriesToRemove')
  localStore.writeJson('entriesToRemove', {
    calendarId: joined(before?.calendarId, left.calendarId),
    localhostId: joined(before?.localhostId, left.localhostId),
  })
}

/**
 * "5;6" and "6,7" become "5,6,7": no id is noted twice, and nothing noted earlier is lost.
 */
const joined = (...ids: (string | undefined)[]) => [...new Set(ids.flatMap((each) => splitIds(each)))].join()
