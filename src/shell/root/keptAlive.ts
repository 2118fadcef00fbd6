import { nextTick, shallowRef } from 'vue'
import type { RouteLocationNormalized } from 'vue-router'
import { onOtherPerson } from '../state/enterAccount.ts'
import { router } from '../navigation/router.ts'
import { holdsTypedInput } from '../navigation/typedInput.ts'
import { leftPages } from '../popups/leftPages.ts'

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
  waiting.clear()
  keptAlive.value = []
  await nextTick()
  keptAlive.value = names
})

/**
 * An expired login comes over a form, and every login ends on the home screen. What the user had begun to fill in waits until
 * he opens the form again for the same records, and so does a form that he has left while it was being saved. Some of these
 * forms are else built anew on each visit.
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
const subjects = [
  'id',
  'takeUser',
  'takeUserId',
  'caseId',
  'flagId',
  'remindId',
  'params',
  'from',
  'parentId',
  'editLocalId',
]
const subjectOf = ({ path, query }: RouteLocationNormalized) => [path, ...subjects.map((name) => query[name])].join()
/** By the path of the form. What was being saved waits until it is stored. */
const waiting = new Map<string, { name: string; subject: string; isUnsaved?: () => boolean }>()
let isResumed = false

/** Whether the form on show has waited for its user, and goes on as he has left it. For `onActivated`. */
export const hasWaited = (): boolean => isResumed

const keepWaiting = () => (keptAlive.value = [...names, ...[...waiting.values()].map(({ name }) => name)])

router.beforeResolve(async (to, from) => {
  const form = waiting.get(to.path)
  isResumed = form !== undefined && form.subject === subjectOf(to) && (form.isUnsaved?.() ?? true)
  const name = String(from.name)
  const isUnsaved = leftPages.get(from.path)
  // The next form there is another one.
  leftPages.delete(from.path)
  if (isUnsaved || (to.path === '/login' && forms.includes(name) && holdsTypedInput.value))
    waiting.set(from.path, { name, subject: subjectOf(from), isUnsaved })
  else if (!form || isResumed) return
  if (!isResumed) waiting.delete(to.path)
  keepWaiting()
  // The frame has to know before the screens change.
  await nextTick()
})
router.afterEach(async ({ path }, _from, failure) => {
  if (failure || !waiting.delete(path)) return
  await nextTick()
  keepWaiting()
})
