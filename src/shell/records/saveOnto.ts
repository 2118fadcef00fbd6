import { isSuccess } from '@/contract/core.ts'
import type { Remind, RemindUpdateBody } from '@/contract/remind.ts'
import { $post } from '../backend/http.ts'
import { ToastSuccess } from '../toast/toast.ts'
import { buildUpdatePayload } from './updatePayload.ts'

/** Reads the reminder as it is stored; undefined after a failure that the user knows of. */
export type ReadRemind = () => Promise<Remind | undefined>

/**
 * Changes a few fields of the reminder as it is stored by now. Resolves to what was stored before, or to undefined after
 * telling why it failed.
 */
export async function saveOnto(
  read: ReadRemind,
  change: (stored: Remind) => Partial<RemindUpdateBody>,
): Promise<Remind | undefined> {
  try {
    const stored = await read()
    if (!stored) return undefined
    const { data: reply } = await $post('/remind/updateRemind', { ...buildUpdatePayload(stored), ...change(stored) })
    if (isSuccess(reply)) return stored
    ToastSuccess(reply.msg || '操作失败')
  } catch {
    ToastSuccess('操作失败')
  }
}
