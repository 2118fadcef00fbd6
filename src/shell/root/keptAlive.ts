import { nextTick, shallowRef } from 'vue'
import { onOtherPerson } from '../enterAccount.ts'

/** Component names of the screens that keep their state when they are left. Every other screen is rebuilt on each visit. */
const names = [
  'remindMeds',
  'healthCalendar',
  'virtualMedicine',
  'medicalRecord',
  'my',
  'accountDetails',
  'flagsPage',
  'addRecheck',
  'recheckPage',
  'addReminder',
  'editReminder',
  'chineseMedicine',
  'patientDetails',
  'checkRemindList',
  'findMedicine',
  'searchMedicine',
  'findSearch',
  'collectMedicine',
  'recipeMedicine',
  'shareRemindMember',
  'memberFamily',
  'caseMetrics',
]

export const keptAlive = shallowRef(names)

// A list that is empty for a moment throws away what the last person has left in the hidden screens.
onOtherPerson(async () => {
  keptAlive.value = []
  await nextTick()
  keptAlive.value = names
})
