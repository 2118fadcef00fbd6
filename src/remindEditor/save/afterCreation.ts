import type { MedicineChest } from '@/contract/medicine.ts'
import type { Remind } from '@/contract/remind.ts'
import { dayOf } from '@/domain/days.ts'
import { $get } from '@/shell/backend/http.ts'
import * as nativeBridge from '@/shell/phone/nativeBridge.ts'
import { announceRemind } from '@/shell/records/remindCreation.ts'
import { refreshWidgetCard } from '@/shell/phone/shellCalls.ts'
import { remindAlarmData } from '@/shell/phoneEntries/wantedEntries.ts'
import type { MirroredRemind } from '@/shell/phoneEntries/wantedEntries.ts'
import { localStore } from '@/shell/state/storage.ts'
import * as texts from './texts.ts'

/** What follows once the backend has stored a new reminder. Nobody waits for it. */

export interface NewRemind {
  remind: Remind
  takeUserName: string
  isOneself: boolean
  /** the chest in which the medicine lies */
  chest?: MedicineChest
}

export function announceNewRemind({ remind, takeUserName, isOneself, chest }: NewRemind): void {
  const { medicineName, remindTime } = remind
  localStore.set('remindTime', dayOf(remindTime))
  localStore.writeJson('ipParams', { medicineName, relationName: takeUserName, isOneself: isOneself ? 1 : 0 })
  announceRemind(remind, chest)
  refreshWidgetCard()
  // The backend prepares what it knows of the medicine before somebody asks.
  $get('/remote/queryEffect', { name: medicineName }, { isUnseen: true }).catch(() => {})
}

/**
 * Sets the phone's alarms. The application can't remove one again, so they come last. Answers what the user has to know
 * about them: `isEveryDay` tells whether they ring on the right days only.
 */
export function addAlarms(remind: MirroredRemind, takeUserName: string, isEveryDay: boolean): string[] {
  try {
    const { result } = nativeBridge.addAlarm(remindAlarmData(remind, takeUserName))
    if (result ?? true) return isEveryDay ? [] : [texts.dailyAlarm]
  } catch {
    // The shell has none.
  }
  return [texts.noAlarm]
}
