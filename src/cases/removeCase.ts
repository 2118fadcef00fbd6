import type { Case } from '@/contract/case.ts'
import { sameId } from '@/contract/core.ts'
import type { Id } from '@/contract/core.ts'
import { logCase } from '@/shell/records/activityLog.ts'
import { $read, postInDoubt } from '@/shell/backend/http.ts'
import { accountId } from '@/shell/user/loginState.ts'
import { removeEntries } from '@/shell/phoneEntries/entries.ts'
import { revisitHolder } from '@/shell/phoneEntries/wantedEntries.ts'
import { isCarriedOut } from '@/shell/backend/isCarriedOut.ts'
import { tellScreens } from '@/shell/state/tellScreens.ts'
import { notifyCardRefresh } from '@/shell/phone/notifyCardRefresh.ts'

type Removed = Pick<Case, 'id' | 'caseName'>

/**
 * Deletes a case, or leaves one that others share. True once it is done; else the user knows why not. Its question and its
 * success are the screen's to tell. What this phone holds of its re-visits goes with it: later nothing could remove that.
 */
export const deleteCase = (removed: Removed): Promise<boolean> =>
  remove(removed, () => postInDoubt('/case/deleteCase', { id: removed.id }))

export async function leaveCase(removed: Removed): Promise<boolean> {
  const userId = accountId() ?? ''
  const isDone = await remove(removed, () => postInDoubt('/case/deleteCaseUser', { caseId: removed.id, userId }))
  if (isDone) logCase(removed.id, 'memberLeft', { text: removed.caseName })
  return isDone
}

async function remove({ id }: Removed, request: () => ReturnType<typeof postInDoubt>): Promise<boolean> {
  // Without the list the phone would remind for ever of visits that no record knows.
  const visits = await $read('/consultation/getAllConsultationList', { caseId: id })
  if (!visits || !(await isCarriedOut(request(), () => isGone(id)))) return false
  void removeEntries(visits.map(revisitHolder)).catch(() => {})
  // The case list reads its cases anew, and no reminder's card names a case that is gone.
  tellScreens('cases', 'reminders')
  notifyCardRefresh()
  return true
}

async function isGone(id: Id): Promise<boolean> {
  const lists = await Promise.all(([1, 2] as const).map((type) => $read('/case/caseList', { type })))
  return lists.every((list) => list && !list.some((other) => sameId(other.id, id)))
}
