/*
 * Holds the state of the diagnosis screen: the chosen reminder, its lines, and the phone's last
 * answers on permission and registered ids. The reminders themselves stay in the checkup that is
 * passed in, so a reload there also renews the chosen one. load fills the marks of the list, while
 * select asks the phone again before it explains one reminder. A trip to the editor is bridged by
 * a session flag, which restore reads on return.
 */
import { computed, reactive, ref, shallowRef } from 'vue'
import { sameId } from '@/contract/core.ts'
import type { Id } from '@/contract/core.ts'
import type { Remind } from '@/contract/remind.ts'
import { appReminder } from '@/domain/remindPhone.ts'
import { listLocalReminders, localIdsHere } from '@/shell/phoneEntries/localReminders.ts'
import { $routPush } from '@/shell/navigation/router.ts'
import { sessionFlags } from '@/shell/state/storage.ts'
import { isOff, readSwitches } from '../pushSwitches.ts'
import { thisPhone } from '../thisPhone.ts'
import { checkPermission } from '../useCheckup.ts'
import type { Checkup } from '../useCheckup.ts'
import { diagnose, isFaulty } from './diagnosis.ts'
import type { DiagnosisLine } from './diagnosis.ts'

export type Diagnosis = ReturnType<typeof useDiagnosis>

/** The reminders one by one, and why the chosen one does or does not arrive. */
export function useDiagnosis(checkup: Checkup) {
  const isAllowed = ref<boolean>()
  const listedIds = shallowRef<string[] | null>(null)
  // Replaces the whole array, as a shallowRef notices no change inside it; null stands for a phone
  // that gave no list.
  const readPhone = async () => void (listedIds.value = (await listLocalReminders())?.map(({ id }) => id) ?? null)
  const isLoading = ref(false)
  const chosenId = ref<Id>()
  // Looked up by id, so it becomes undefined when a reload no longer contains the reminder.
  const chosen = computed(() => checkup.reminds?.find(({ id }) => sameId(id, chosenId.value)))
  const lines = shallowRef<DiagnosisLine[]>([])
  let latest = 0

  async function load(): Promise<void> {
    if (isLoading.value) return
    isLoading.value = true
    // The phone is asked at the same time but awaited last: the list appears as soon as the
    // reminders are there, and the marks follow when a slow phone answers.
    const phone = [checkPermission().then((answer) => (isAllowed.value = answer)), readPhone()]
    await checkup.loadReminds()
    isLoading.value = false
    await Promise.all(phone)
  }

  const factsOf = (remind: Remind) => ({
    phone: thisPhone(),
    isUnsupported: checkup.isUnsupported,
    expectedIds: localIdsHere(remind),
    listedIds: listedIds.value,
    isAllowed: isAllowed.value,
  })
  const isBad = (remind: Remind) => isFaulty(remind, factsOf(remind))

  /** An answer for a reminder that was left meanwhile is dropped. */
  async function select(remind: Remind): Promise<void> {
    const turn = ++latest
    chosenId.value = remind.id
    lines.value = [{ st: 'wait', text: '诊断中…' }]
    // The list of registered ids matters only where the phone itself reminds; otherwise false
    // takes the place of that promise and resolves at once.
    const isInPhone = appReminder(remind, thisPhone()) === 'phone'
    const [permission, switches] = await Promise.all([checkPermission(), readSwitches(), isInPhone && readPhone()])
    // A later select or a leave has raised the counter meanwhile, so these lines would belong to
    // the wrong reminder.
    if (turn !== latest) return
    isAllowed.value = permission
    lines.value = diagnose(remind, { ...factsOf(remind), isPushOff: isOff(switches?.remindOneSwitch) })
  }

  function leave(): void {
    // Makes a select that is still waiting drop its answer.
    latest++
    chosenId.value = undefined
  }

  /** After a repair: the same reminder, as it is now. */
  const again = async () => void (chosen.value && (await select(chosen.value)))

  /** The way back from there leads to the same reminder. */
  function edit({ id }: Remind): void {
    sessionFlags.set('ckMedSel', String(id))
    void $routPush({ path: '/editReminder', query: { id } })
  }

  /** Whether the screen was left for the editor. */
  function restore(): boolean {
    const id = sessionFlags.get('ckMedSel')
    // Removed before anything else, so that it works for one return only.
    sessionFlags.remove('ckMedSel')
    if (!id) return false
    void load().then(() => {
      const remind = checkup.reminds?.find((each) => sameId(each.id, id))
      if (remind) void select(remind)
    })
    // Tells that a return was recognised, not that the reminder is loaded or still exists.
    return true
  }

  return reactive({ chosen, lines, isLoading, load, isBad, select, leave, again, edit, restore })
}
