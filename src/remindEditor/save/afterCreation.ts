import { isSuccess, isYes } from '@/contract/core.ts'
import type { MedicineChest } from '@/contract/medicine.ts'
import type { Remind } from '@/contract/remind.ts'
import { dayOf } from '@/domain/days.ts'
import { $get, $post } from '@/shell/http.ts'
import { clearHarmonyLocalByMedicine, removeMirrored } from '@/shell/phone/mirroring.ts'
import * as nativeBridge from '@/shell/phone/nativeBridge.ts'
import { announceRemind } from '@/shell/remindCreation.ts'
import { remindAlarmData } from '@/shell/phone/remindPayloads.ts'
import { refreshWidgetCard } from '@/shell/phone/shellCalls.ts'
import { localStore } from '@/shell/storage.ts'

/** What follows once the backend has stored a new reminder. Nobody waits for it. */

const ignore = () => {}

export interface NewRemind {
  remind: Remind
  takeUserName: string
  /** the chest in which the medicine lies */
  chest?: MedicineChest
  /** the medicine was the chest's before */
  isChestMedicine: boolean
}

export function announceNewRemind({ remind, takeUserName, chest, isChestMedicine }: NewRemind): void {
  const { medicineName, isOneself, remindTime } = remind
  localStore.set('remindTime', dayOf(remindTime))
  localStore.writeJson('ipParams', { medicineName, relationName: takeUserName, isOneself: isYes(isOneself) ? 1 : 0 })
  announceRemind(remind, chest)
  if (isChestMedicine) $post('/remind/updateRemind', remind).catch(ignore)
  refreshWidgetCard()
  // The backend prepares what it knows of the medicine before somebody asks.
  $get('/remote/queryEffect', { name: medicineName }, { skipBizToast: true }).catch(ignore)
}

/** False: the phone has no alarm. The application can't remove one again, so it comes last. */
export function addAlarms(remind: Remind, takeUserName: string): boolean {
  try {
    return Boolean(nativeBridge.addAlarm(remindAlarmData(remind, takeUserName)).result ?? true)
  } catch {
    return false
  }
}

/** An earlier reminder of the same medicine may have left local reminders behind that no record knows any more. */
export async function clearLeftovers(medicineName: string): Promise<void> {
  const reply = await $get('/remind/getRemindList1', {}, { skipBizToast: true }).catch(() => undefined)
  if (reply?.data) await clearHarmonyLocalByMedicine(medicineName, reply.data.map(({ localhostId }) => localhostId))
}

/** Removes a reminder in whose place another one was created. False: it is still there. */
export async function removeReplaced(remind: Remind): Promise<boolean> {
  const response = await $post('/remind/deleteRemind', { id: remind.id }).catch(() => undefined)
  const isRemoved = isSuccess(response?.data)
  if (isRemoved) removeMirrored(remind)
  return isRemoved
}
