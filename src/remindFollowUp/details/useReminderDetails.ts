import { computed, onBeforeUnmount, ref, shallowRef, watch } from 'vue'
import { isSuccess, sameId } from '@/contract/core.ts'
import type { Remind } from '@/contract/remind.ts'
import type { RemindShareUser } from '@/contract/remindShare.ts'
import { remindOfDetails } from '@/domain/doseClock.ts'
import { isStockShown, stockDaysText } from '@/domain/stockTip.ts'
import { $post, isNotThere, postToShow } from '@/shell/backend/http.ts'
import { accountId } from '@/shell/user/loginState.ts'
import { localStore } from '@/shell/state/storage.ts'
import { ToastError } from '@/shell/toast/toast.ts'
import type { Failure } from '@/shell/backend/useReading.ts'
import { readAlsoUsing, readMedicine } from '@/widgets/doses/useStock.ts'
import { rightsOf } from './rights.ts'

/** One reminder with all that belongs to it. What is shown stays until it was read anew, or is gone. */
export function useReminderDetails(remindId: string, onRead: () => void) {
  const remind = shallowRef<Remind>()
  const remindShare = shallowRef<readonly RemindShareUser[]>([])
  const hasFailed = ref<Failure>(false)
  let latest = 0

  async function readDetails(post = $post) {
    const { data: reply } = await post('/remindFeedback/getRemindDetails', { remindId })
    if (isSuccess(reply)) return reply.data
    ToastError(reply.msg)
  }

  async function reminderList(): Promise<void> {
    const turn = ++latest
    let isGone = false
    const details = await readDetails(postToShow).catch((error) => void (isGone = isNotThere(error)))
    if (turn !== latest) return
    hasFailed.value = isGone ? 'gone' : !details
    if (isGone) remind.value = undefined
    if (!details) return
    remindShare.value = details.remindShare
    remind.value = remindOfDetails(remind.value ?? details.remind, details)
    localStore.set('remindDetails', String(details.remind.id))
    onRead()
  }

  /** As it is stored at present, without showing it; one that is gone is shown no longer. */
  async function readRemind(): Promise<Remind | undefined> {
    try {
      return (await readDetails())?.remind
    } catch (error) {
      if (isNotThere(error)) void reminderList()
      throw error
    }
  }

  // By this the note editor of earlier versions knows whom a note is about: elsewhere it is about nobody.
  onBeforeUnmount(() => {
    latest++
    localStore.remove('remindDetails')
  })

  const userInfo = computed(() => remindShare.value.find(({ id }) => sameId(id, accountId())))

  return {
    remind,
    hasFailed,
    reminderList,
    readRemind,
    rights: computed(() => rightsOf(userInfo.value, remind.value ?? {})),
    /** all but its creator */
    shareMembers: computed(() => remindShare.value.filter(({ id, shareType }) => id && Number(shareType) !== 0)),
    countData: useCountData(() => remind.value),
  }
}

export interface CountData {
  medicineCount: number
  /** undefined when nothing is used up */
  countDay: string | undefined
  isMedicineThreshold: boolean
}

/** What is left of the medicine; undefined until that is known. */
function useCountData(remind: () => Remind | undefined) {
  const countData = shallowRef<CountData>()
  watch(remind, async (record) => {
    if (!record?.medicineId) return
    // Whoever only shares the reminder may not see the medicine itself.
    const found = await readMedicine(record, { skipBizToast: true })
    const medicine = found ?? (record.medicineCount === undefined ? undefined : record)
    if (!medicine) return
    const others = found ? await readAlsoUsing(record, found) : []
    if (remind() !== record) return
    if (!isStockShown(medicine)) return void (countData.value = undefined)
    const stock = Number(medicine.medicineCount) || 0
    const { medicineThreshold: threshold } = medicine
    const isSet = String(threshold ?? '') !== ''
    countData.value = {
      medicineCount: stock,
      countDay: stockDaysText(record, stock, others),
      isMedicineThreshold: stock <= 0 || (isSet && stock <= Number(threshold)),
    }
  })
  return countData
}
