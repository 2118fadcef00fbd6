/*
 * Deletes one indicator after a confirmation and settles the doubt when the answer is unclear, by
 * looking whether it is still listed. The success message and the refresh of the card come only
 * after that.
 */
import { sameId } from '@/contract/core.ts'
import type { Flag } from '@/contract/qualitative.ts'
import { $read, postInDoubt } from '@/shell/backend/http.ts'
import { $modalOverlay } from '@/shell/popups/modalOverlay.ts'
import { notifyCardRefresh } from '@/shell/phone/notifyCardRefresh.ts'
import { isCarriedOut } from '@/shell/backend/isCarriedOut.ts'
import { ToastSuccess } from '@/shell/toast/toast.ts'

/** Asks, and deletes an indicator with all its values. True once it is gone, and the user knows. */
export async function removeFlag({ id }: Pick<Flag, 'id'>): Promise<boolean> {
  const message = '这会连同删除该指标下的所有历史纪录，是否确认删除该指标？'
  if (!(await $modalOverlay.confirm({ message, confirmButtonClass: 'danger' }))) return false
  // A list that could not be read proves nothing; an empty one does prove the deletion.
  const isGone = async () => {
    const flags = await $read('/qualitative/getFlagList')
    return Boolean(flags) && !flags!.some((flag) => sameId(flag.id, id))
  }
  if (!(await isCarriedOut(postInDoubt('/qualitative/deleteFlag', { id }), isGone))) return false
  ToastSuccess('删除成功')
  notifyCardRefresh()
  return true
}
