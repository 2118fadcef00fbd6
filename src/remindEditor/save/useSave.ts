import { ref } from 'vue'
import type { Remind, RemindBody } from '@/contract/remind.ts'
import { $modalOverlay } from '@/shell/modalOverlay.ts'
import { now } from '@/shell/now.ts'
import type { Places } from '@/shell/phone/entries.ts'
import { clearHarmonyLocalByMedicine } from '@/shell/phone/localReminders.ts'
import { failureText, remindAttempts, twice } from '@/shell/remindAttempts.ts'
import type { Creation } from '@/shell/remindCreation.ts'
import { hasScreen, $routPush } from '@/shell/router.ts'
import { useAppStore } from '@/shell/store.ts'
import { ToastError, ToastSuccess } from '@/shell/toast.ts'
import * as tzAdapterState from '@/shell/tzAdapterState.ts'
import { addRecord } from '@/shell/usage.ts'
import { refusals } from '../editor/useRemindWays.ts'
import type { ReminderEditor } from '../editor/useReminderEditor.ts'
import type { SectionId } from '../focus/steps.ts'
import { findFault, isExpired } from '../form/checkReminder.ts'
import { toRemindBody } from '../form/remindBody.ts'
import { isRemindPush } from '../form/remindWays.ts'
import { addAlarms, announceNewRemind } from './afterCreation.ts'
import * as texts from './texts.ts'

export type SaveKind = 'continue' | 'leave'

interface Hooks {
  /** the section where something is missing or wrong; none: the form is complete */
  onChecked: (faulty: SectionId | undefined) => void
  /** tells whether the form stays, for another reminder */
  onSaved: (kind: SaveKind, medicineName: string) => boolean
}

/**
 * Saves the form: checks it, puts the reminder into the phone and creates it. The phone keeps no entry of a save that
 * came to nothing, and the form stays as it is.
 */
export function useSave(editor: ReminderEditor, { onChecked, onSaved }: Hooks) {
  const { form, medicine, chests, ways, plan, permission } = editor
  const store = useAppStore()
  const isSaving = ref(false)
  /** why the last save stopped, where a passing message would not do */
  const problem = ref('')
  const attempts = remindAttempts()
  /** the form is on its way out: a second tap must not save it again */
  let isDone = false

  async function putObject(kind: SaveKind = 'leave') {
    if (isSaving.value || isDone) return
    problem.value = ''
    const faulty = checkForm()
    onChecked(faulty)
    if (faulty) return
    isSaving.value = true
    const remind = await factory().finally(() => (isSaving.value = false))
    if (remind) isDone = !onSaved(kind, remind.medicineName)
  }

  function checkForm(): SectionId | undefined {
    const fault = findFault(form)
    if (fault) ToastError(fault.message)
    else if (isExpired(form, now())) refuseExpired()
    else return undefined
    return fault?.section ?? 'sec-period'
  }

  function refuseExpired() {
    const { medicineId } = form.reminderData
    if (!medicineId || !hasScreen('/addVirtualMedicine')) return ToastError('药品保质期已过')
    $modalOverlay
      .confirm('该药品已到期，如需修改请前往药箱', '提示')
      .then(() => $routPush({ path: '/addVirtualMedicine', query: { id: String(medicineId) } }))
      .catch(() => {})
  }

  /** Resolves to the stored reminder; to nothing when the user has to do something first. */
  async function factory(): Promise<Remind | undefined> {
    if (!form.reminderData.remindTimeEnd) plan.applyLongEffectEnd()
    const refused = form.isOneselfRelation ? undefined : (['2', '1'] as const).find((code) => form.checkVal.includes(code))
    if (refused) return void ToastError(refusals[refused])

    const notices: string[] = []
    const answer = needsPermission() ? await permission.ask() : 'allowed'
    if (answer === 'refused') return undefined
    if (answer === 'unanswered') notices.push(texts.unsurePhone)

    const isChestMedicine = medicine.isChosenMedicine
    const toStored = (time: string) => tzAdapterState.stored(time, form.reminderData.takeUser)
    const body = toRemindBody(form, { toStored, keepsThreshold: isChestMedicine })
    const remind = await create(body, isChestMedicine, notices)
    if (!remind) return undefined

    await finish(remind, isChestMedicine, notices)
    return remind
  }

  /** The reminder is stored: what belongs to it follows, and the user reads what he has to know. */
  async function finish(remind: Remind, isChestMedicine: boolean, notices: string[]) {
    addRecord('创建成功')
    ToastSuccess('新增成功')
    const { takeUserName, isOneselfRelation, checkVal } = form
    const chest = chests.chestOf(form.medicine)
    announceNewRemind({ remind, takeUserName, isOneself: isOneselfRelation, chest, isChestMedicine })
    if (isOneselfRelation && checkVal.includes('1')) {
      if (!addAlarms(remind, takeUserName)) notices.push(texts.noAlarm)
      else if (!isRemindPush(ways.conditions)) notices.push(texts.dailyAlarm)
    }
    if (!(await attempts.removeOutdated())) notices.push(twice)
    if ((store.isHOM || store.isOpenHarmony) && !remind.localhostId) void clearHarmonyLocalByMedicine(remind.medicineName)
    for (const notice of notices) await $modalOverlay.alert(notice, '请留意').catch(() => {})
  }

  const needsPermission = () =>
    form.checkVal.includes('3') &&
    (store.isAndroid || form.isIntelligentReminder || !isRemindPush(ways.conditions))

  const wantsLocalReminder = () =>
    ways.rows.isLocalRemindDevice && ways.rows.isOfflineRemindActive && form.isOneselfRelation

  async function create(body: RemindBody, isChestMedicine: boolean, notices: string[]): Promise<Remind | undefined> {
    const path = isChestMedicine ? '/remind/addRemindMedicine' : '/remind/addRemind'
    const { places, ...creation } = await attempts.create(path, body, wantsLocalReminder())
    if (places.local && places.local !== 'made') notices.push(texts.silentPhone)
    if (creation.outcome === 'created') return creation.remind
    tellFailure(creation, places)
  }

  function tellFailure(creation: Exclude<Creation, { outcome: 'created' }>, places: Places) {
    if (creation.outcome === 'refused') {
      addRecord('创建失败')
      ToastError(failureText(creation))
    } else if (creation.outcome !== 'notSent') problem.value = failureText(creation)
    else if (places.calendar === 'noPermission') ToastError('暂无日历权限，请前往设置开启权限！')
    else if (places.local === 'noPermission') permission.getPermissionTip()
    else problem.value = texts.noCalendarEntry
  }

  return { isSaving, problem, putObject }
}
