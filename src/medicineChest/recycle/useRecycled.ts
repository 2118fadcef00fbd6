/*
 * Loads the deleted medicines and reminders that are recent enough, and restores them one at a
 * time. A restore posts the id, takes the entry out of its list and tells the other screens. If
 * the answer is lost, a fresh load shows whether the entry is gone from the bin. A restored
 * reminder is then put back into the phone, and its medicine is offered too if that is still
 * listed.
 */
import { reactive, ref, shallowRef } from 'vue'
import { isSuccess, isYes, sameId } from '@/contract/core.ts'
import type { Id } from '@/contract/core.ts'
import type { Medicine } from '@/contract/medicine.ts'
import type { Remind } from '@/contract/remind.ts'
import { isRecent } from '@/domain/recycleBin.ts'
import { escapeHtml } from '@/domain/text.ts'
import { $post, $read, mayHaveArrived } from '@/shell/backend/http.ts'
import { $modalOverlay } from '@/shell/popups/modalOverlay.ts'
import { now, today } from '@/shell/time/now.ts'
import { tellScreens } from '@/shell/state/tellScreens.ts'
import { ToastError, ToastSuccess } from '@/shell/toast/toast.ts'
import { restartEntries } from '@/widgets/doses/restartEntries.ts'

type Kind = 'medicine' | 'remind'

const paths = { medicine: '/recycle/restoreMedicine', remind: '/recycle/restoreRemind' } as const
const restored = { medicine: '已恢复，药品回到原药箱', remind: '已恢复，提醒回到提醒列表' }

/** What the user has deleted, and how it comes back: one thing at a time. */
export function useRecycled() {
  const state = ref<'loading' | 'ready' | 'failed'>('loading')
  // Replace these lists as a whole: a shallow ref does not notice a push into its array.
  const medicineList = shallowRef<readonly Medicine[]>([])
  const remindList = shallowRef<readonly Remind[]>([])
  /** "remind7" while that one is on its way back */
  const restoringId = ref('')

  async function load(): Promise<boolean> {
    state.value = 'loading'
    const deleted = await $read('/recycle/list')
    state.value = deleted ? 'ready' : 'failed'
    if (!deleted) return false
    const isListed = (entry: { updateTime?: string }) => isRecent(entry, now())
    medicineList.value = (deleted.medicineList ?? []).filter(isListed)
    remindList.value = (deleted.remindList ?? []).filter(isListed)
    return true
  }

  async function restore(kind: Kind, id: Id): Promise<void> {
    // A second tap is dropped, not queued.
    if (restoringId.value) return
    restoringId.value = `${kind}${id}`
    // The order matters: `isListed` must look at the lists that `load` has just filled. Absence
    // proves a return only for an id whose answer was lost at some time; a failed load proves
    // nothing.
    const isBack = (await isDone(kind, id)) || ((await load()) && doubtful.has(`${kind}${id}`) && !isListed(kind, id))
    // This has to be empty before `offerMedicine` calls `restore` again, or the guard above would
    // turn that call away.
    restoringId.value = ''
    if (!isBack) return
    ToastSuccess(restored[kind], 1800)
    medicineList.value = medicineList.value.filter((entry) => kind !== 'medicine' || !sameId(entry.id, id))
    remindList.value = remindList.value.filter((entry) => kind !== 'remind' || !sameId(entry.id, id))
    tellScreens('reminders', 'chest')
    // Not awaited: the restore is over before the phone entries and the question are.
    if (kind === 'remind') void remindAgain(id).then(offerMedicine)
  }

  /** The doses of a restored reminder would count down a stock that nobody sees. */
  async function offerMedicine(reminds: readonly Remind[]): Promise<void> {
    const medicine = medicineList.value.find(({ id }) => reminds.some(({ medicineId }) => sameId(medicineId, id)))
    if (!medicine) return
    // Messages may hold markup, as the one in `remindAgain` does, so the name is escaped.
    const question = {
      message: `「${escapeHtml(medicine.medicineName)}」还在回收箱里，打卡扣减的余量看不到。要一起恢复吗？`,
      confirmButtonText: '恢复药品',
      cancelButtonText: '暂不恢复',
    }
    if (await $modalOverlay.confirm(question)) await restore('medicine', medicine.id)
  }

  /** Their answer was lost: once they are not listed any more, they came back. */
  const doubtful = new Set<string>()
  const isListed = (kind: Kind, id: Id) =>
    (kind === 'medicine' ? medicineList.value : remindList.value).some((entry) => sameId(entry.id, id))

  async function isDone(kind: Kind, id: Id): Promise<boolean> {
    try {
      const { data: reply } = await $post(paths[kind], { id })
      if (!isSuccess(reply)) ToastError(reply.msg)
      return isSuccess(reply)
    } catch (error) {
      if (mayHaveArrived(error)) doubtful.add(`${kind}${id}`)
      return false
    }
  }

  return reactive({ state, medicineList, remindList, restoringId, load, restore })
}

/** The phone has forgotten a deleted reminder, and each stage of a deleted course. Resolves to them. */
async function remindAgain(id: Id): Promise<Remind[]> {
  // Without an answer the user may try again as often as he likes. Declining yields an empty list,
  // so no medicine is offered.
  const reminds = await $read('/remind/getRemindList1', { clockDate: today.value })
  if (!reminds) {
    const question = {
      message: '提醒已恢复，但还没有放回这部手机，<b>到点可能不会响</b>。',
      confirmButtonText: '重试',
      cancelButtonText: '知道了',
    }
    return (await $modalOverlay.confirm(question)) ? remindAgain(id) : []
  }
  const own = reminds.filter((remind) => sameId(remind.id, id) || sameId(remind.parentId, id))
  // Paused and cut-off reminders get no entries, and do not lead to the offer of their medicine.
  const running = own.filter(({ isPause, isCutOff }) => !isYes(isPause) && !isYes(isCutOff))
  await Promise.all(running.map((remind) => restartEntries(remind)))
  return running
}
