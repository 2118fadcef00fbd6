import { reactive, ref, shallowRef } from 'vue'
import { isSuccess } from '@/contract/core.ts'
import type { Id } from '@/contract/core.ts'
import type { Medicine, NewMedicineForm } from '@/contract/medicine.ts'
import { dayDiff, dayOf } from '@/domain/days.ts'
import { logChest } from '@/shell/records/activityLog.ts'
import { addToCase } from '@/shell/records/caseMedicine.ts'
import { $create, isUnanswered } from '@/shell/backend/createOnce.ts'
import { $post, $read } from '@/shell/backend/http.ts'
import { today } from '@/shell/time/now.ts'
import { tellScreens } from '@/shell/state/tellScreens.ts'
import { ToastError, ToastSuccess } from '@/shell/toast/toast.ts'
import type { Pack } from '../page/usePack.ts'
import { hasName, toBody } from '../rules/medicineFields.ts'
import type { MedicineEditor } from '../useMedicineForm.ts'
import { chestGone, nameMissing, refusalText } from './refusals.ts'

const path = '/medicine/addMedicine'
const sourceChest = 3

/** What the chest holds of a medicine that was sent. One just like it that has been there for longer is another box. */
const findLike = async ({ medicineName, medicineChestId = 0, medicineCount, expirationDate }: NewMedicineForm) =>
  (await $read('/medicine/findByCategory', { medicineChestId }, { skipBizToast: true }))?.filter(
    (other) =>
      other.medicineName === medicineName &&
      Number(other.medicineCount) === Number(medicineCount) &&
      dayOf(other.expirationDate) === expirationDate &&
      dayDiff(today.value, other.createTime) <= 1,
  )

interface Options {
  /** the new medicine also goes into the prescription of that case */
  caseId?: Id
  /** the first one of a visit to the page */
  isFirst: boolean
  /** a recognised pack, which may still be filling the form in */
  pack: Pick<Pack, 'facts' | 'count' | 'whenFilled'>
}

/**
 * Adds the medicine in the form, once. Where a later step fails, the next save goes on from there: what is in the chest
 * already is changed and not added again.
 */
export function useNewMedicine(editor: MedicineEditor, { caseId, isFirst, pack }: Options) {
  const { fields, place } = editor
  const isSaving = ref(false)
  /** it lies in the chest, and not in its case yet */
  const isUnlinked = ref(false)
  /** what was sent last, for a medicine that is not finished */
  let sent: NewMedicineForm | undefined
  const added = shallowRef<Medicine>()
  /** what was finished last: as long as the form holds nothing else, another tap adds no second one */
  let finished = ''

  const toNewBody = (): NewMedicineForm => {
    const { medicineChestId, thumbnail, ...body } = toBody(fields, sourceChest)
    return {
      ...body,
      ...(Number(medicineChestId) && { medicineChestId }),
      ...(thumbnail && { thumbnail }),
      ...(caseId !== undefined && { caseId: Number(caseId) || 0 }),
      ...pack.facts,
      medicineInfo: '',
      record: '',
      takeTime: '',
      takeUser: '',
      remindWay: '2',
      medicineResource: '2',
      ...(isFirst && { frequency: '1', calendarId: '' }),
    }
  }

  const contentOf = (body: NewMedicineForm) => JSON.stringify([body, pack.count])

  /** Resolves to whether everything is done; else the user knows why not. */
  async function save(): Promise<boolean> {
    if (isSaving.value) return false
    if (!hasName(fields)) {
      ToastError(nameMissing)
      return false
    }
    isSaving.value = true
    try {
      await pack.whenFilled()
      return (await editor.photosStored()) && (await store())
    } finally {
      isSaving.value = false
    }
  }

  async function store(): Promise<boolean> {
    const body = toNewBody()
    const content = contentOf(body)
    if (content === finished) return true
    const medicine = added.value ?? (await add(body))
    if (!medicine || !(await bringUpToDate(medicine, body))) return false
    if (!isUnlinked.value) announce()
    if (caseId !== undefined) {
      isUnlinked.value = !(await addToCase(caseId, {
        ...medicine,
        ...body,
        id: medicine.id,
        medicineName: fields.medicineName,
      }))
      if (isUnlinked.value) return false
    }
    added.value = undefined
    sent = undefined
    finished = content
    return true
  }

  /** After a lost answer the same medicine is asked for again, so that it is found, whatever was changed since. */
  async function add(body: NewMedicineForm): Promise<Medicine | undefined> {
    if (!sent || !isUnanswered(path, sent)) sent = body
    const wanted = sent
    const reply = await $create(path, wanted, () => findLike(wanted))
    if (!reply) await tellGoneChest()
    if (!isSuccess(reply)) return void (reply && ToastError(refusalText(reply.msg)))
    return (added.value = reply.data)
  }

  /** Of a chest that is gone the backend says no more than that there is none. */
  async function tellGoneChest(): Promise<void> {
    if (!Number(fields.medicineChestId)) return
    await place.loadChests()
    if (place.chests && !place.chest) ToastError(chestGone, 3000)
  }

  async function bringUpToDate({ id }: Medicine, body: NewMedicineForm): Promise<boolean> {
    if (JSON.stringify(body) === JSON.stringify(sent)) return true
    const reply = await $post('/medicine/updateMedicine', {
      ...body,
      medicineChestId: fields.medicineChestId,
      id,
    }).catch(() => undefined)
    if (isSuccess(reply?.data)) sent = body
    else if (reply) ToastError(refusalText(reply.data.msg))
    return isSuccess(reply?.data)
  }

  function announce(): void {
    tellScreens('chest')
    if (place.chest) logChest(place.chest, 'medicineAdded', { text: fields.medicineName })
    ToastSuccess('新增成功')
  }

  return reactive({ isSaving, isUnlinked, isFinished: () => contentOf(toNewBody()) === finished, save })
}
export type NewMedicine = ReturnType<typeof useNewMedicine>
