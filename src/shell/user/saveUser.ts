import { isSuccess } from '@/contract/core.ts'
import type { Reply } from '@/contract/core.ts'
import type { User } from '@/contract/user.ts'
import { $get, $post } from '../backend/http.ts'
import { loginHolds } from '../backend/loginHolds.ts'
import { keepUser } from './loginState.ts'

export type UserChange = Partial<Pick<User, 'userName' | 'userSculpture' | 'birthday'>>

/**
 * Changes the account's name, picture or birthday. The rest of the record is read first: another phone may have changed
 * it. Resolves to the reply; undefined after a failure, of which the user knows.
 */
export async function saveUser(change: UserChange): Promise<Reply<null> | undefined> {
  const read = await $get('/remind/getCurrentUserT').catch(() => undefined)
  if (!isSuccess(read)) return read && (await loginHolds({ isAction: true })) ? read : undefined
  if (!read.data) return undefined
  const changed = { ...read.data, ...change }
  const { id, userName = '', userSculpture = '', birthday } = changed
  const body = { id, userName, userSculpture, ...(birthday && { birthday }) }
  const response = await $post('/remind/modifyUserSculpture', body).catch(() => undefined)
  if (isSuccess(response?.data)) keepUser(changed)
  return response?.data
}
