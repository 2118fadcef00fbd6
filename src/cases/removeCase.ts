import type { Case } from '@/contract/case.ts'
import { isSuccess } from '@/contract/core.ts'
import type { Reply } from '@/contract/core.ts'
import { logCase } from '@/shell/activityLog.ts'
import { $post, $read } from '@/shell/http.ts'
import { accountId } from '@/shell/loginState.ts'
import { removeEntries } from '@/shell/phone/entries.ts'
import { revisitHolder } from '@/shell/phone/wantedEntries.ts'
import { tellScreens } from '@/shell/tellScreens.ts'
import { ToastError } from '@/shell/toast.ts'
import { notifyCardRefresh } from './caseCard.ts'

type Removed = Pick<Case, 'id' | 'caseName'>

/**
 * Deletes a case, or leaves one that others share. True once it is done; else the user knows why not. Its question and its
 * success are the screen's to tell. What this phone holds of its re-visits goes with it: later nothing could remove that.
 */
export const deleteCase = (removed: Removed): Promise<boolean> => remove(removed, () => $post('/case/deleteCase', { id: removed.id }))

export async function leaveCase(removed: Removed): Promise<boolean> {
  const userId = accountId() ?? ''
  const isDone = await remove(removed, () => $post('/case/deleteCaseUser', { caseId: removed.id, userId }))
  if (isDone) logCase(removed.id, 'memberLeft', { text: removed.caseName })
  return isDone
}

async function remove({ id }: Removed, request: () => Promise<{ data: Reply<null> }>): Promise<boolean> {
  // Without the list the phone would remind for ever of visits that no record knows.
  const visits = await $read('/consultation/getAllConsultationList', { caseId: id })
  const response = visits && (await request().catch(() => undefined))
  if (!isSuccess(response?.data)) {
    if (response) ToastError(response.data.msg)
    return false
  }
  void removeEntries(visits!.map(revisitHolder)).catch(() => {})
  // The case list reads its cases anew, and no reminder's card names a case that is gone.
  tellScreens('cases', 'reminders')
  notifyCardRefresh()
  return true
}
