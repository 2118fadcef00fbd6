import type { CaseDetail, CaseRecord, NoteForm } from '@/contract/case.ts'
import { isSuccess } from '@/contract/core.ts'
import type { Id } from '@/contract/core.ts'
import { logCase } from '@/shell/activityLog.ts'
import { $post } from '@/shell/http.ts'
import { $modalOverlay } from '@/shell/modalOverlay.ts'
import { ToastError, ToastSuccess } from '@/shell/toast.ts'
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
  if (!(await $modalOverlay.confirm({ title: '提示', message: '是否确认删除?', confirmButtonClass: 'danger' }).catch(() => false))) return false
  const response = await $post('/case/deleteCaseRe', {}, { id }).catch(() => undefined)
  if (!isSuccess(response?.data)) {
    if (response) ToastError(response.data.msg)
    return false
  }
  logCase(caseId, 'recordDeleted')
  ToastSuccess('记录删除成功')
  return true
}
