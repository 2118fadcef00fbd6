import type { CaseDetail, CaseRecord, NoteForm } from '@/contract/case.ts'
import { sameId } from '@/contract/core.ts'
import type { Id } from '@/contract/core.ts'
import { logCase } from '@/shell/records/activityLog.ts'
import { $read, postInDoubt } from '@/shell/backend/http.ts'
import { $modalOverlay } from '@/shell/popups/modalOverlay.ts'
import { isCarriedOut } from '@/shell/backend/isCarriedOut.ts'
import { ToastSuccess } from '@/shell/toast/toast.ts'
import { writeCaseRecord } from '@/widgets/editor/index.ts'

/**
 * Writes a process record of a case, or changes one. Resolves to it once it is stored, or to undefined when the user has
 * left it; the screen then reads its records again. Who may change a record: `canChangeRecord` in `caseRights.ts`.
 */
export async function editRecord(
  detail: Pick<CaseDetail, 'id' | 'caseName' | 'medicineList'>,
  record?: CaseRecord,
  options?: { viewFirst?: boolean },
): Promise<NoteForm | undefined> {
  const saved = await writeCaseRecord(detail, record, options)
  // What was filed from a note changes with it: that is the notebook's matter.
  if (saved && !record?.noteId) logCase(detail.id, 'recordSaved')
  return saved
}

/** Asks, and deletes a process record. True once it is gone. */
export async function deleteCaseRe(caseId: Id, { id }: Pick<CaseRecord, 'id'>): Promise<boolean> {
  if (!(await $modalOverlay.confirm({ message: '是否确认删除?', confirmButtonClass: 'danger' }))) return false
  const isGone = async () => {
    const stored = await $read('/case/caseDetail', { id: caseId })
    return Boolean(stored) && !stored!.caseRecordList.some((record) => sameId(record.id, id))
  }
  if (!(await isCarriedOut(postInDoubt('/case/deleteCaseRe', {}, { id }), isGone))) return false
  logCase(caseId, 'recordDeleted')
  ToastSuccess('记录删除成功')
  return true
}
