import { isSuccess } from '@/contract/core.ts'
import { mayHaveArrived, tellFailure } from './http.ts'
import type { postInDoubt } from './http.ts'
import { ToastError } from '../toast/toast.ts'

/**
 * Whether a record is gone after a request to delete it, or to leave it; else the user knows why not:
 *
 *     await isRemoved(postInDoubt('/case/deleteCase', { id }), async () => !(await read())?.some((other) => other.id === id))
 *
 * Where no success came back, `isGone` looks: the answer may have been lost, or an earlier try has done it.
 */
export async function isRemoved(
  request: ReturnType<typeof postInDoubt>,
  isGone: () => Promise<boolean>,
  failure = '',
): Promise<boolean> {
  try {
    const { data: reply } = await request
    if (!isSuccess(reply)) ToastError(reply.msg || failure)
    return isSuccess(reply)
  } catch (error) {
    if (await isGone()) return true
    if (failure) ToastError(failure)
    else if (mayHaveArrived(error)) tellFailure(error)
    return false
  }
}
