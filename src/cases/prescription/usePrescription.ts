import { computed, reactive, shallowRef } from 'vue'
import { isYes, sameId } from '@/contract/core.ts'
import type { Id } from '@/contract/core.ts'
import type { Medicine, MedicineForm } from '@/contract/medicine.ts'
import type { Remind } from '@/contract/remind.ts'
import { arePaused, plansByMedicine, plansOf } from '@/domain/plans.ts'
import { canEditRemind } from '@/domain/remindRights.ts'
import { logCase } from '@/shell/records/activityLog.ts'
import { addToCase } from '@/shell/records/caseMedicine.ts'
import { saveOnto } from '@/shell/records/saveOnto.ts'
import { caseIdOf } from '@/shell/records/updatePayload.ts'
import { $read, postInDoubt } from '@/shell/backend/http.ts'
import { $modalOverlay } from '@/shell/popups/modalOverlay.ts'
import { today } from '@/shell/time/now.ts'
import { isCarriedOut } from '@/shell/backend/isCarriedOut.ts'
import { tellScreens } from '@/shell/state/tellScreens.ts'
import { ToastError, ToastSuccess } from '@/shell/toast/toast.ts'
import type { ShownCase } from '../useCase.ts'

/** A medicine to put into a prescription: one of the chest, or what a reminder knows of it. */
export type PickedMedicine = MedicineForm & Pick<Medicine, 'medicineName'> & { id: Id }

export interface Prescribed extends Pick<Medicine, 'medicineName'> {
  id: Id
  image?: string
  /** reminders of this case by which it is taken */
  remindCount: number
  /** all of them are paused */
  isPaused?: boolean
  /** it has just been added, and the backend has not answered */
  isNew?: boolean
}

/**
 * The prescription of a case, and its changes:
 *
 *     const prescription = usePrescription(caseId, record)
 *     void prescription.countReminds()                // after each reading of the case
 *     if (prescription.isNew(medicine)) await prescription.add(medicine)     // the medicine as the case has it
 */
export function usePrescription(caseId: Id, record: ShownCase) {
  const plans = shallowRef<ReadonlyMap<string, readonly Remind[]>>()
  const added = shallowRef<readonly PickedMedicine[]>([])

  /** The backend may count what has ended. Where nobody else has a part in the case, the user's own reminders tell it all. */
  function countOf({ id, remindCount }: Pick<Medicine, 'id' | 'remindCount'>): number {
    const own = plans.value?.get(String(id))?.length ?? 0
    const isAlone = (record.data?.userList ?? []).length <= 1
    return plans.value && isAlone ? own : Math.max(own, Number(remindCount) || 0)
  }

  const list = computed<Prescribed[]>(() => {
    const stored = record.data?.medicineList ?? []
    const coming = added.value.filter(
      ({ medicineName }) => !stored.some((other) => other.medicineName === medicineName),
    )
    return [
      ...stored.map((medicine) => {
        const [remindCount, own] = [countOf(medicine), plans.value?.get(String(medicine.id)) ?? []]
        // Whether a plan of somebody else is paused, only the backend knows; of several it tells of the first alone.
        const isPaused = own.length
          ? arePaused(own) && own.length === remindCount
          : remindCount === 1 && isYes(medicine.isPause)
        return { ...medicine, remindCount, isPaused }
      }),
      ...coming.map(({ id, medicineName }) => ({ id, medicineName, remindCount: 0, isNew: true })),
    ]
  })
  const names = computed(() => list.value.map(({ medicineName }) => medicineName).filter(Boolean))

  async function countReminds(): Promise<void> {
    if (!record.data?.medicineList?.length) return
    const reminds = await $read('/remind/getRemindList1', { clockDate: today.value })
    if (!reminds) return
    plans.value = plansByMedicine(
      reminds.filter((remind) => sameId(caseIdOf(remind), caseId)),
      today.value,
    )
  }

  /**
   * The plan by which the person of the case takes a medicine already, outside any case; null: there is none. Undefined:
   * nobody can say, and the user knows.
   */
  async function findUnfiled({ id }: Pick<Prescribed, 'id'>): Promise<Remind | null | undefined> {
    const reminds = await $read('/remind/getRemindList1', { clockDate: today.value })
    const isHis = ({ takeUser, nickName }: Remind) =>
      sameId(takeUser, record.data?.caseUser) || nickName === record.data?.nickName
    return (
      reminds &&
      (plansOf(id, reminds, today.value).find((plan) => isHis(plan) && !caseIdOf(plan) && canEditRemind(plan)) ?? null)
    )
  }

  /** Files a plan that runs already under this case. */
  async function file({ id, medicineName }: Remind): Promise<void> {
    const read = async () => (await $read('/remind/findRemind', { remindId: id })) ?? undefined
    const change = { caseId: String(caseId), oldCaseId: '', oldMedicineName: medicineName }
    if (!(await saveOnto(read, () => change))) return
    ToastSuccess('已关联')
    tellScreens('reminders', 'cases')
    await countReminds()
  }

  /** Whether a medicine can be added; the user is told why not. */
  function isNew({ medicineName }: PickedMedicine): boolean {
    const isKnown = names.value.includes(medicineName)
    if (isKnown) ToastError('不允许重复添加')
    return !isKnown
  }

  /** It shows at once, and goes again where it can't be stored. */
  async function add(medicine: PickedMedicine): Promise<PickedMedicine | undefined> {
    added.value = [...added.value, medicine]
    const bound = await addToCase(caseId, medicine)
    if (bound) {
      await record.read()
      void countReminds()
    }
    added.value = added.value.filter((other) => other !== medicine)
    return bound
  }

  /** Asks first, since the reminders of that medicine leave the case with it. True once it is gone. */
  async function remove({ id, medicineName }: Pick<Prescribed, 'id' | 'medicineName'>): Promise<boolean> {
    const message = '是否确认删除?(该操作会将已关联的提醒解除)'
    if (!(await $modalOverlay.confirm({ message, confirmButtonClass: 'danger' }))) return false
    const isGone = async () => {
      const stored = await $read('/case/caseDetail', { id: caseId })
      return Boolean(stored) && !stored!.medicineList.some((medicine) => sameId(medicine.id, id))
    }
    if (!(await isCarriedOut(postInDoubt('/case/deleteCaseMe', {}, { caseId, medicineId: id }), isGone))) return false
    record.show((shown) => ({
      ...shown,
      medicineList: shown.medicineList.filter((medicine) => !sameId(medicine.id, id)),
    }))
    ToastSuccess('药方删除成功')
    logCase(caseId, 'medicineRemoved', { text: medicineName })
    tellScreens('cases', 'reminders')
    return true
  }

  return reactive({ list, names, countReminds, findUnfiled, file, isNew, add, remove })
}
export type Prescription = ReturnType<typeof usePrescription>
