import type { NativeIds } from '@/domain/heldEntries.ts'
import { attempt } from '../phone/nativeAnswers.ts'
import * as nativeBridge from '../phone/nativeBridge.ts'
import { getDeleteCalendarData, getDeleteSystemReminderData, splitIds } from './reminderPayloadBuilder.ts'

/** The phone answers nothing to it. */
export function removeFromPhone({ calendarId, localhostId }: NativeIds): void {
  if (splitIds(calendarId).length) attempt(() => nativeBridge.deleteCalendar(getDeleteCalendarData(calendarId)))
  if (splitIds(localhostId).length) {
    attempt(() => nativeBridge.deleteLocalReminder(getDeleteSystemReminderData(localhostId)))
  }
}
