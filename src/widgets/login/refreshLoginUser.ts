import { isSuccess } from '@/contract/core.ts'
import { enterAccount } from '@/shell/state/enterAccount.ts'
import { $get } from '@/shell/backend/http.ts'
import { localStore } from '@/shell/state/storage.ts'

/**
 * Reads the id of the signed-in account again. False, and no request, on a device where nobody has signed in with a
 * phone number or a Huawei account. The promise rejects when the id could not be read: what depends on it must not go
 * on. The user has been told by then; a caller that doesn't wait need not catch it.
 */
export function refreshLoginUser(): false | Promise<void> {
  if (!localStore.known('huaweiId') && !localStore.known('phone')) return false
  const refresh = readLoginUser()
  refresh.catch((error: unknown) => console.error('the account id could not be read', error))
  return refresh
}

async function readLoginUser(): Promise<void> {
  const token = localStore.get('token')
  const reply = await $get('/remind/getCurrentUserT')
  if (!isSuccess(reply) || !reply.data?.id) throw new Error('no account in the reply')
  // The answer is about the account that asked.
  if (localStore.get('token') !== token) throw new Error('another account has signed in')
  enterAccount(reply.data.id)
  localStore.set('loginUser', String(reply.data.id))
}
