import { isSuccess } from '@/contract/core.ts'
import { mayHaveArrived, tellFailure } from './http.ts'
import type { postInDoubt } from './http.ts'
import { ToastError } from '../toast/toast.ts'

/**
 * Whether the backend has carried out a change or a deletion; else the user knows why not:
 *
 *     await isCarriedOut(postInDoubt('/case/deleteCase', { id }), async () => !(await read())?.some((other) => other.id === id))
 *
 * Where neither success nor refusal came back, `isStoredSo` looks at what is stored: the answer may have been lost, or an earlier
 * try has done it. What may be sent twice needs no look. Where the phone's entries hang on the answer, `savedBy` tells
 * a lost one from a refusal.
 */
export async function isCarriedOut(
  request: ReturnType<typeof postInDoubt>,
  isStoredSo?: () => Promise<boolean>,
  failure = '',
): Promise<boolean> {
  try {
    const { data: reply } = await request
    if (!isSuccess(reply)) ToastError(reply.msg || failure)
    return isSuccess(reply)
  } catch (error) {
    if (await isStoredSo?.()) return true
    if (failure) ToastError(failure)
    else if (mayHaveArrived(error)) tellFailure(error)
    return false
  }
}
