/*
 * Gathers fields of the form into one nested array whose objects and lists are the form's own, so
 * a snapshot for later comparison needs copying.
 */
import type { RemindForm } from '../form/remindForm.ts'

/** What the user can change in the form. */
export function formContent(form: RemindForm) {
  const { reminderData, takeTimeList, takeDoseList, isSameDose, repeatTime, checkVal, remindWay3Channel } = form
  const { isIntelligentReminder, isCriticalReminder, isAuto } = form
  const ways = [checkVal, remindWay3Channel, isIntelligentReminder, isCriticalReminder, isAuto]
  return [reminderData, takeTimeList, takeDoseList, isSameDose, repeatTime, ways]
}
