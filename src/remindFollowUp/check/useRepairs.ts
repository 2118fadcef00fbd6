import { computed, reactive, ref } from 'vue'
import type { Remind } from '@/contract/remind.ts'
import { sameId } from '@/contract/core.ts'
import { appReminder } from '@/domain/remindPhone.ts'
import { canEditRemind } from '@/domain/remindRights.ts'
import { $modalOverlay } from '@/shell/popups/modalOverlay.ts'
import { replaceEntries } from '@/shell/phoneEntries/entries.ts'
import { listLocalReminders, localIdsHere } from '@/shell/phoneEntries/localReminders.ts'
import { remindEntries } from '@/shell/phoneEntries/wantedEntries.ts'
import { tellScreens } from '@/shell/state/tellScreens.ts'
import { ToastSuccess } from '@/shell/toast/toast.ts'
import { canRegister } from './medicine/diagnosis.ts'
import { isOff, readSwitches } from './pushSwitches.ts'
import { registerAgain } from './registration.ts'
import { thisPhone } from './thisPhone.ts'
import { checkPermission } from './useCheckup.ts'
import type { Checkup } from './useCheckup.ts'
import { permissionMissing, silentReminds } from './verdicts.ts'

const readingTime = 3000
const failed = '修改失败，请稍后重试'

export type Repairs = ReturnType<typeof useRepairs>

/**
 * Puts right what the checks have found. Each repair begins with the reminders as they are stored now, and what the phone
 * can't take is left to the server: a repair never leaves a reminder to nobody.
 */
export function useRepairs(checkup: Checkup) {
  const isFixing = ref(false)
  /** the last repair has registered everything anew: it may be repeated */
  const isRegistered = ref(false)

  async function alone(repair: () => Promise<void>): Promise<void> {
    if (isFixing.value) return
    isFixing.value = true
    await repair().finally(() => (isFixing.value = false))
  }

  /** The reminders of a repair that still need it; undefined, after a word to the user: they can't be read. */
  async function current(isAffected: (remind: Remind) => boolean): Promise<Remind[] | undefined> {
    const before = checkup.reminds
    const reminds = await checkup.loadReminds()
    if (reminds) return reminds.filter(isAffected)
    checkup.reminds = before
    ToastSuccess(failed)
    return undefined
  }

  /** What would be registered now would be silent, or gone again tomorrow. */
  async function mayRemind(): Promise<boolean> {
    const [isAllowed, switches] = await Promise.all([checkPermission(), readSwitches()])
    if (isAllowed === false) ToastSuccess('暂无应用通知权限，请先开启权限后再修复')
    else if (isOff(switches?.remindOneSwitch)) ToastSuccess('用药提醒的推送已关闭，请先在推送设置里打开', readingTime)
    else return true
    return false
  }

  /** Registers them and says what has become of it. */
  async function register(reminds: Remind[], success: string): Promise<void> {
    const { outcome, words } = await registerAgain(reminds)
    if (outcome === 'noPermission') checkup.show('permission', permissionMissing)
    ToastSuccess(words || success, words ? readingTime : undefined)
    await checkup.checkAgain()
  }

  const fixRegister = () =>
    alone(async () => {
      if (!(await mayRemind())) return
      const question =
        '只会重新登记已经在用的本地提醒。服务端推送，以及按疗程服用、本地不支持的药，不会改过去。确定继续？'
      if (!(await $modalOverlay.confirm(question, '一键修复'))) return
      const phone = thisPhone()
      const [reminds, list] = await Promise.all([current((remind) => canRegister(remind, phone)), listLocalReminders()])
      if (!reminds) return
      if (!reminds.length) return ToastSuccess('没有需要重设的本地提醒，服务端推送不会改成本地提醒')
      // What rings is left alone while something else is missing.
      const registered = new Set(list?.map(({ id }) => id))
      const lacking = reminds.filter((remind) => list && localIdsHere(remind).some((id) => !registered.has(id)))
      await register(lacking.length ? lacking : reminds, '修复完成，已重新注册全部提醒')
      isRegistered.value = true
    })

  const fixOne = ({ id }: Remind) =>
    alone(async () => {
      if (!(await mayRemind()) || !(await $modalOverlay.confirm('将重新设置这条本地提醒，确定继续？', '修复提醒')))
        return
      const reminds = await current((remind) => sameId(remind.id, id) && canRegister(remind, thisPhone()))
      if (reminds?.length) await register(reminds, '已修复这条提醒')
      else if (reminds) ToastSuccess('这条走服务端推送，不用登记成本地提醒')
    })

  async function leaveToServer(isAffected: (remind: Remind) => boolean): Promise<void> {
    const phone = thisPhone()
    const reminds = await current(
      (remind) => isAffected(remind) && canEditRemind(remind) && appReminder(remind, phone) === 'nobody',
    )
    if (!reminds) return
    const wanted = reminds.map((remind) => remindEntries(remind, { only: 'local', isLocal: false }))
    const { saved } = await replaceEntries(wanted)
    tellScreens('reminders')
    ToastSuccess(saved === 'stored' ? '已改为推送' : failed)
    await checkup.checkAgain()
  }

  const silent = computed(() => silentReminds(checkup.reminds ?? [], thisPhone()).filter(canEditRemind))

  const fixCarry = () =>
    alone(async () => {
      if (!silent.value.length) return ToastSuccess('没有可以改为推送的提醒')
      const question = '会清掉这些本地编号，改由服务器推送。原来那台手机上的本地提醒不再跟这些药对应。确定继续？'
      if (await $modalOverlay.confirm(question, '改为推送')) await leaveToServer(() => true)
    })

  const fixCarryOne = ({ id }: Remind) =>
    alone(async () => {
      const isSure = await $modalOverlay.confirm('会清掉这条的本地编号，改由服务器推送。确定继续？', '改为推送')
      if (isSure) await leaveToServer((remind) => sameId(remind.id, id))
    })

  return reactive({ isFixing, isRegistered, silent, fixRegister, fixOne, fixCarry, fixCarryOne })
}
