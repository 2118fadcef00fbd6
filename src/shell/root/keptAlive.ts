import { nextTick, shallowRef } from 'vue'
import type { RouteLocationNormalized } from 'vue-router'
import { onOtherPerson } from '../state/enterAccount.ts'
import { router } from '../navigation/router.ts'
import { holdsTypedInput } from '../navigation/typedInput.ts'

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
  waiting = undefined
  keptAlive.value = []
  await nextTick()
  keptAlive.value = names
})

/**
 * An expired login comes over a form, and every login ends on the home screen. What the user had begun to fill in waits until
 * he opens the form again for the same records. Some of these forms are else built anew on each visit.
 */
const forms = [
  'addVirtualMedicine',
  'flagCustomMetrics',
  'editFlagValues',
  'addCase',
  'addFlag01',
  'editFlag',
  'addReminder',
  'editReminder',
  'addRecheck',
  'recheckPage',
]
const subjects = ['id', 'caseId', 'flagId', 'remindId', 'params', 'from', 'parentId', 'editLocalId']
const subjectOf = ({ path, query }: RouteLocationNormalized) => [path, ...subjects.map((name) => query[name])].join()
let waiting: { path: string; subject: string } | undefined
let isResumed = false

/** Whether the form on show has waited for its user, and goes on as he has left it. For `onActivated`. */
export const hasWaited = (): boolean => isResumed

router.beforeResolve(async (to, from) => {
  const name = String(from.name)
  isResumed = waiting !== undefined && subjectOf(to) === waiting.subject
  if (to.path === '/login' && forms.includes(name) && holdsTypedInput.value) {
    waiting = { path: from.path, subject: subjectOf(from) }
    keptAlive.value = [...names, name]
  } else if (to.path === waiting?.path && !isResumed) keptAlive.value = names
  else return
  // The frame has to know before the screens change.
  await nextTick()
})
router.afterEach(async ({ path }, _from, failure) => {
  if (failure || path !== waiting?.path) return
  waiting = undefined
  await nextTick()
  keptAlive.value = names
})
