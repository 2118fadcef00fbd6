import { isSuccess, sameId } from '@/contract/core.ts'
import type { Id } from '@/contract/core.ts'
import type { Medicine, MedicineForm } from '@/contract/medicine.ts'
import { logCase } from './activityLog.ts'
import { $create } from '../backend/createOnce.ts'
import { $get, $post } from '../backend/http.ts'
import { accountId } from '../user/loginState.ts'
import { tellScreens } from '../state/tellScreens.ts'
import { ToastError } from '../toast/toast.ts'

type Added = MedicineForm & Pick<Medicine, 'medicineName'> & { id: Id }

/** Copies that were made and not bound yet, by case and medicine: another try takes them up. */
const copies = new Map<string, Added>()

/**
 * Puts a medicine of the user's chest into the prescription of a case:
 *
 *     const bound = await addToCase(caseId, medicine)
 *     if (bound) ToastSuccess('新增成功')      // the medicine as the case has it; else the user knows why not
 *
 * The case of somebody else gets a copy in that person's chest. Nothing is bound without it.
 */
export async function addToCase<Medicine extends Added>(caseId: Id, medicine: Medicine): Promise<Added | undefined> {
  const owner = await ownerOf(caseId)
  const own = owner && (sameId(owner, accountId()) ? medicine : await copyFor(caseId, medicine))
  if (!own) return undefined
  const reply = await $post('/case/addCaseMe', {}, { caseId, medicineId: own.id }).catch(() => undefined)
  if (!isSuccess(reply?.data)) return void (reply && ToastError(reply.data.msg))
  copies.delete(`${caseId} ${medicine.id}`)
  logCase(caseId, 'medicineAdded', { text: medicine.medicineName })
  tellScreens('cases')
  return own
}

async function ownerOf(caseId: Id): Promise<Id | undefined> {
  const reply = await $get('/case/caseDetail', { id: caseId }).catch(() => undefined)
  if (reply && !reply.data) ToastError(reply.msg || '这个诊籍已经不在了')
  return reply?.data?.createBy
}

async function copyFor(caseId: Id, medicine: Added): Promise<Added | undefined> {
  const key = `${caseId} ${medicine.id}`
  const made = copies.get(key)
  if (made) return made
  // The chest of the case's owner can't be looked into: after a lost answer the user is asked before a second copy.
  const reply = await $create('/medicine/caseAddMedicine', { ...medicine, caseId }, async () => [])
  // Where the answer names no copy, the medicine itself stands for it.
  if (isSuccess(reply)) copies.set(key, reply.data?.id ? reply.data : medicine)
  else if (reply) ToastError(reply.msg)
  return copies.get(key)
}
