import { nextTick, shallowRef } from 'vue'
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

const isLogin = (path: string) => /^\/(login|registeringAccount|forgotPassword)/.test(path)

/** An expired login comes over any screen. A form that the user has begun to fill in waits below until he is back. */
router.beforeResolve(async ({ path }, { matched }) => {
  const form = matched[0]?.components?.default as { name?: string } | undefined
  if (path !== '/login' || !holdsTypedInput.value || !form?.name || names.includes(form.name)) return
  keptAlive.value = [...names, form.name]
  // The frame has to know before the screen is left.
  await nextTick()
})
router.afterEach(async ({ path }, _from, failure) => {
  if (failure || isLogin(path)) return
  await nextTick()
  keptAlive.value = names
})
