import type { Remind } from '@/contract/remind.ts'
import { countedThreshold } from '@/domain/stockTip.ts'
import { $read } from '@/shell/backend/http.ts'
import { savedBy } from '@/shell/phoneEntries/entries.ts'
import { clearHarmonyLocalByMedicine } from '@/shell/phoneEntries/localReminders.ts'
import { readRinging } from '@/shell/phoneEntries/ownRinging.ts'
import { remindHolder } from '@/shell/phoneEntries/wantedEntries.ts'
import { failureText, remindAttempts, twice } from '@/shell/records/remindAttempts.ts'
import { ToastError, ToastSuccess } from '@/shell/toast/toast.ts'
import { tellTour } from '@/shell/tour/link.ts'
import * as tzAdapterState from '@/shell/time/tzAdapterState.ts'
import { addRecord } from '@/shell/backend/usage.ts'
import { storeStock } from '@/widgets/medicine/storeStock.ts'
import type { ReminderEditor } from '../editor/useReminderEditor.ts'
import { toRemindBody } from '../form/remindBody.ts'
import { isCounted } from '../form/remindForm.ts'
import { isRemindPush } from '../form/remindWays.ts'
import { addAlarms, announceNewRemind } from './afterCreation.ts'
import { tellPhoneFailure } from './phoneFailure.ts'
import * as texts from './texts.ts'
import type { Attempt } from './useSave.ts'

/**
 * Creates the reminder of the form together with its entries in the phone. The phone keeps no entry of an attempt that
 * came to nothing, and the form stays as it is.
 */
export function useCreation({ form, medicine, chests, ways, permission }: ReminderEditor) {
  const attempts = remindAttempts()
  const wantsLocalReminder = () =>
    ways.rows.isLocalRemindDevice && ways.rows.isOfflineRemindActive && form.isOneselfRelation

  async function create({ notices, stop }: Attempt): Promise<boolean> {
    const isChestMedicine = medicine.isChosenMedicine
    const toStored = (time: string) => tzAdapterState.stored(time, form.reminderData.takeUser)
    const body = toRemindBody(form, { toStored, keepsThreshold: isChestMedicine })
    const path = isChestMedicine ? '/remind/addRemindMedicine' : '/remind/addRemind'
    const { places, ...creation } = await attempts.create(path, body, wantsLocalReminder())
    if (creation.outcome === 'created') {
      if (places.local && places.local !== 'made') notices.push(texts.silentPhone)
      // The phone makes them, and loses them as soon as it follows the switch.
      else if (places.local && !form.pushStatus && !(await readRinging())?.mayRing(remindHolder(creation.remind)))
        notices.push(texts.switchedOff)
      await finish(creation.remind, isChestMedicine, notices)
      return true
    }
    if (creation.outcome === 'notSent') tellPhoneFailure(places, permission, stop)
    else if (creation.outcome !== 'refused') stop(failureText(creation))
    else {
      addRecord('创建失败')
      ToastError(failureText(creation))
    }
    return false
  }

  /** What belongs to a new reminder follows. */
  async function finish(remind: Remind, isChestMedicine: boolean, notices: string[]) {
    addRecord('创建成功')
    ToastSuccess('新增成功')
    const { takeUserName, isOneselfRelation, checkVal } = form
    tellTour('remind', { ...remind, nickName: takeUserName, isOneself: isOneselfRelation ? 1 : 0 })
    const chest = chests.chestOf(form.medicine)
    announceNewRemind({ remind, takeUserName, isOneself: isOneselfRelation, chest })
    if (isChestMedicine) await followMedicine(notices)
    if (isOneselfRelation && checkVal.includes('1'))
      notices.push(...addAlarms(remind, takeUserName, isRemindPush(ways.conditions)))
    if (!(await attempts.removeOutdated())) notices.push(twice)
    if (!remind.localhostId) void clearHarmonyLocalByMedicine(remind.medicineName)
  }

  /**
   * A new reminder leaves its medicine as it was: what the user has counted of it follows. The reminder itself is not sent
   * again: carried out late, that would take back what its user has corrected meanwhile.
   */
  async function followMedicine(notices: string[]): Promise<void> {
    const { medicineId: id, medicineCount, medicineThreshold } = form.reminderData
    const before = form.medicine.medicineCount
    if (!isCounted(medicineCount, before)) return
    const threshold = countedThreshold(medicineThreshold, medicineCount, before)
    const medicine = await $read('/medicine/findById', { id })
    const request = medicine && storeStock(medicine, { medicineCount, medicineThreshold: threshold })
    if (!request || (await savedBy(request)) !== 'stored') notices.push(texts.oldStock)
  }

  return { create }
}
