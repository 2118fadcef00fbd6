import { isYes } from '@/contract/core.ts'
import type { Remind } from '@/contract/remind.ts'
import { isReminding, remindsHere } from '@/domain/remindPhone.ts'
import { $read } from '@/shell/backend/http.ts'
import { replaceEntries } from '@/shell/phoneEntries/entries.ts'
import { remindEntries } from '@/shell/phoneEntries/wantedEntries.ts'
import { localStore } from '@/shell/state/storage.ts'
import { tellScreens } from '@/shell/state/tellScreens.ts'
import { ToastError, ToastSuccess } from '@/shell/toast/toast.ts'
import { registerAgain } from '../check/registration.ts'
import { thisPhone } from '../check/thisPhone.ts'

const readingTime = 3000

/** The home screen compares the phone with the reminders when it is shown next; it does so anyway where it never has. */
export function followLater(): void {
  if (localStore.has('entriesFollowedOn')) localStore.set('entriesFollowedOn', '')
  tellScreens('reminders')
}

/**
 * The phone's own reminders of medicines follow the switch, once it is stored. The reminders keep their native ids while it is
 * off: by them is known which ones the phone is to have again. Android has none.
 */
export async function followSwitch(isOn: boolean): Promise<void> {
  const phone = thisPhone()
  const reminds = await $read('/remind/getRemindList1', { clockDate: phone.today }, { skipBizToast: true })
  if (!reminds) return followLater()
  // The ids may be those of a second phone, which has stored its own last.
  const isLocal = (remind: Remind) =>
    !isYes(remind.isShare) && remindsHere(remind, phone.account) && Boolean(remind.localhostId)
  const local = phone.shell === 'Android' ? [] : reminds.filter(isLocal)

  if (!isOn) {
    const none = local.map((remind) => remindEntries(remind, { only: 'local', isLocal: false }))
    await replaceEntries(none, { save: async () => 'stored' })
    return ToastError('关闭后，第二天生效')
  }
  const running = local.filter((remind) => isReminding(remind, phone.today))
  if (!running.length) return
  const { outcome, words } = await registerAgain(running)
  if (outcome === 'noPermission') ToastSuccess('暂无应用通知权限，请前往设置开启权限！', readingTime)
  else if (outcome === 'incomplete') ToastSuccess(words, readingTime)
  else if (outcome !== 'done') {
    followLater()
    ToastError('手机上的本地提醒还没有恢复，请到「提醒体检」里修复', readingTime)
  }
}
