/*
 * Turns the user's taps on the reminder rows and switches into form changes. The decisions are
 * made by the functions of `rules`: they get the form, some of them also `conditions`, and
 * `change` writes the fields they return back over the form. `rows` is computed from the same two
 * sources, so it follows each change and in turn steers what the next tap does. Whoever alters the
 * start or the frequency has to write the form first and then call `afterStartChange` or
 * `changeCheckVal`.
 */
import { computed, ref, watch } from 'vue'
import { isLongTerm } from '@/domain/remindTerms.ts'
import { $read } from '@/shell/backend/http.ts'
import type { FormChanges } from '@/shell/popups/backQuestion.ts'
import { localStore } from '@/shell/state/storage.ts'
import { useAppStore } from '@/shell/state/store.ts'
import { ToastError } from '@/shell/toast/toast.ts'
import type { RemindForm } from '../form/remindForm.ts'
import * as rules from '../form/remindWays.ts'
import type { PhoneWay, RemindWays, WayConditions } from '../form/remindWays.ts'
import type { PermissionTip } from './usePermissionTip.ts'

export type HelpKind = 'notify' | 'smart' | 'auto' | 'critical'

/** How the user is reminded: the rows to choose from and the switches under them. */
export function useRemindWays(
  form: RemindForm,
  { permission, changes }: { permission: PermissionTip; changes: FormChanges },
) {
  const store = useAppStore()
  const conditions = computed<WayConditions>(() => ({
    start: form.reminderData.remindTime,
    today: form.today,
    executeFrequency: form.reminderData.executeFrequency,
    repeatFrequency: form.reminderData.repeatFrequency,
    isOneself: form.isOneselfRelation,
    shell: store.phoneModel,
    kind: form.kind,
  }))
  const rows = computed(() => rules.wayRows(form, conditions.value))
  const change = (ways: RemindWays) => void Object.assign(form, ways)

  const remindSheetType = ref<HelpKind>('notify')
  const remindSheetVisible = ref(false)
  function openRemindSheet(kind: HelpKind) {
    remindSheetType.value = kind
    remindSheetVisible.value = true
  }

  /** The account's pushes are off: the notice that leads to the settings. */
  const pushVisible = ref(false)

  function onAppRemindClick() {
    // A tap on the active row removes it. Otherwise the row is selected if `pushStatus` is set,
    // with `isIntelligentReminder` passed as true in a copy; if it is not, only the notice opens
    // and the form stays as it is.
    if (rows.value.isAppRemindActive) change(rules.removeRemindWay3(form))
    else if (form.pushStatus) change(rules.selectAppRemindChannel({ ...form, isIntelligentReminder: true }))
    else pushVisible.value = true
  }

  function onOfflineRemindClick() {
    if (!rows.value.isLocalRemindSupported) return
    change(rows.value.isOfflineRemindActive ? rules.removeRemindWay3(form) : rules.selectOfflineRemindChannel(form))
  }

  function onRecordOnlyClick() {
    // A second tap does not switch this off again.
    if (form.isSwithRecord) return
    change(rules.selectRecordOnly(form))
    // An ordinary end date stays; only a long-term one is emptied.
    if (isLongTerm(form.reminderData.remindTimeEnd, form.since)) form.reminderData.remindTimeEnd = ''
  }

  /** What a stored reminder for another person has can be dropped all the same. */
  function reminderModeChange(code: PhoneWay) {
    // For another person, code 1 is toggled if `checkVal` already holds it; if not, `refusals[1]`
    // is shown and the form stays unchanged.
    if (form.isOneselfRelation || form.checkVal.includes(code)) change(rules.toggleWay(form, code))
    else ToastError(refusals[code])
  }

  function changeIntelligentReminder(on: boolean) {
    // While the row is locked the result is false, even when `on` is true.
    form.isIntelligentReminder = on && !rows.value.isSmartReminderLocked
  }

  const autoVisible = ref(false)
  function changeAuto(on: boolean) {
    // Takes effect before the notice is answered, which is why `cancelAuto` has to take it back. A
    // truthy `isOnlyAuto` in the local store suppresses the notice.
    form.isAuto = on
    autoVisible.value = on && !localStore.get('isOnlyAuto')
  }
  /** With a stored reminder the notice only tells: it stays switched on. */
  function cancelAuto() {
    autoVisible.value = false
    if (form.kind !== 'stored') form.isAuto = false
  }

  function changeCriticalReminder(on: boolean) {
    form.isCriticalReminder = on
    // `ask` reads `isCriticalReminder` when the answer arrives: "noCritical" counts as a refusal
    // only while it is on. The result shows through the permission tip, so nothing waits for it
    // here.
    if (on) void permission.ask()
  }
  // Once the row disappears its switch goes off, and it stays off when the row returns. The
  // watcher runs on changes only, so the initial value is not touched.
  watch(
    () => rows.value.showCriticalReminderRow,
    (isShown) => {
      if (!isShown) form.isCriticalReminder = false
    },
  )

  /** Reads whether the account lets the app push. Unread it stays as it was. */
  async function getInitPushStatus() {
    const switches = await $read('/push/getSwitchInfo')
    // Only 1, as number or text, counts as off; any other value, even a missing one, counts as on.
    if (switches) changes.fillIn(() => change(rules.withPushStatus(form, String(switches.remindOneSwitch) !== '1')))
  }

  return {
    rows,
    conditions,
    remindSheetType,
    remindSheetVisible,
    openRemindSheet,
    pushVisible,
    onAppRemindClick,
    onOfflineRemindClick,
    onRecordOnlyClick,
    reminderModeChange,
    changeIntelligentReminder,
    autoVisible,
    changeAuto,
    cancelAuto,
    changeCriticalReminder,
    getInitPushStatus,
    /** after another take user or frequency was chosen */
    changeCheckVal: () => change(rules.changeCheckVal(form, conditions.value)),
    afterStartChange: () => change(rules.afterStartChange(form, conditions.value)),
  }
}
export type RemindWaysEditor = ReturnType<typeof useRemindWays>

/**
 * Keyed by the codes of `PhoneWay`; a further code needs its own text here.
 */
export const refusals = { 1: '无法给绑定用户创建闹钟提醒！', 2: '无法给绑定用户创建日历提醒！' }
