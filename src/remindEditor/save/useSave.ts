import { ref } from 'vue'
import { $modalOverlay } from '@/shell/popups/modalOverlay.ts'
import { now } from '@/shell/time/now.ts'
import { unsurePermission } from '@/shell/phone/notificationPermission.ts'
import { $routPush } from '@/shell/navigation/router.ts'
import { useAppStore } from '@/shell/state/store.ts'
import { ToastError } from '@/shell/toast/toast.ts'
import { refusals } from '../editor/useRemindWays.ts'
import type { ReminderEditor } from '../editor/useReminderEditor.ts'
import type { SectionId } from '../focus/steps.ts'
import { findFault, isExpired } from '../form/checkReminder.ts'
import { isRemindPush, phoneWays } from '../form/remindWays.ts'

export type SaveKind = 'continue' | 'leave'

/** One tap on the save button, for whoever keeps the form. */
export interface Attempt {
  /** what the user has to read and close once it is saved */
  notices: string[]
  /** why it is not, where a passing message would not do */
  stop: (problem: string) => false
}

interface Hooks {
  /** the section where something is missing or wrong; none: the form is complete */
  onChecked: (faulty: SectionId | undefined) => void
  /** Creates, updates or plans the reminder of a complete form. False: the user has to do something first. */
  keep: (attempt: Attempt) => Promise<boolean>
  /** tells whether the form stays, for another reminder */
  onSaved: (kind: SaveKind) => boolean
}

/** What every page of the editor does around saving: the checks, the permission to notify, and what has to be read after. */
export function useSave({ form, ways, plan, permission }: ReminderEditor, { onChecked, keep, onSaved }: Hooks) {
  const store = useAppStore()
  const isSaving = ref(false)
  const problem = ref('')
  /** the form is on its way out: a second tap must not save it again */
  let isDone = false

  function stop(message: string): false {
    problem.value = message
    return false
  }

  async function putObject(kind: SaveKind = 'leave') {
    if (isSaving.value || isDone) return
    problem.value = ''
    const faulty = checkForm()
    onChecked(faulty)
    if (faulty) return
    isSaving.value = true
    const isSaved = await factory().finally(() => (isSaving.value = false))
    if (isSaved) isDone = !onSaved(kind)
  }

  function checkForm(): SectionId | undefined {
    const fault = findFault(form)
    if (fault) ToastError(fault.message)
    else if (isExpired(form, now())) void refuseExpired()
    else return undefined
    return fault?.section ?? 'sec-period'
  }

  async function refuseExpired(): Promise<void> {
    const { medicineId } = form.reminderData
    if (!medicineId) return ToastError('药品保质期已过')
    if (await $modalOverlay.confirm('该药品已到期，如需修改请前往药箱'))
      await $routPush({ path: '/addVirtualMedicine', query: { id: String(medicineId) } })
  }

  async function factory(): Promise<boolean> {
    if (form.kind !== 'stored' && !isForThisPhone()) return false
    const notices: string[] = []
    const answer = needsPermission() ? await permission.ask() : 'allowed'
    if (answer === 'refused') return false
    if (answer === 'unanswered') notices.push(unsurePermission)

    const isSaved = await keep({ notices, stop })
    for (const notice of isSaved ? notices : []) await $modalOverlay.alert(notice, '请留意')
    return isSaved
  }

  /** A new plan has an end, and asks nothing of this phone for another person. */
  function isForThisPhone(): boolean {
    if (!form.reminderData.remindTimeEnd) plan.applyLongEffectEnd()
    const refused = phoneWays.find((code) => !form.isOneselfRelation && form.checkVal.includes(code))
    if (refused) ToastError(refusals[refused])
    return !refused
  }

  const needsPermission = () =>
    form.checkVal.includes('3') && (store.isAndroid || form.isIntelligentReminder || !isRemindPush(ways.conditions))

  return { isSaving, problem, putObject }
}
