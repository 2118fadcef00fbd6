import { nextTick, shallowRef } from 'vue'
import type { RouteLocationNormalized } from 'vue-router'
import { onOtherPerson } from '../enterAccount.ts'
import { router } from '../router.ts'
import { holdsTypedInput } from '../typedInput.ts'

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

/**
 * Forms that are built anew on each visit, but for one: an expired login comes over them, and every login ends on the home
 * screen. What the user had begun to fill in waits until he opens the form again for the same records.
 */
const forms = ['addVirtualMedicine', 'flagCustomMetrics', 'editFlagValues', 'addFlag01', 'editFlag']
const subjectOf = ({ path, query: { id, caseId, flagId } }: RouteLocationNormalized) => [path, id, caseId, flagId].join()
let waiting: { path: string; subject: string } | undefined

router.beforeResolve(async (to, from) => {
  const name = String(from.name)
  if (to.path === '/login' && forms.includes(name) && holdsTypedInput.value) {
    waiting = { path: from.path, subject: subjectOf(from) }
    keptAlive.value = [...names, name]
  } else if (to.path === waiting?.path && subjectOf(to) !== waiting.subject) keptAlive.value = names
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
