import type { DataOf, GetPath, PostPath, Spec } from '@/contract/index.ts'
import type { User } from '@/contract/user.ts'
import { localStore } from '@/shell/storage.ts'
import type { Fault } from '../../sandbox/backend/faults.ts'

/**
 * Accounts and disturbances for component tests. Each test signs in to an account of its own,
 * so that tests that run side by side leave each other alone.
 */

async function control<T>(path: string, body?: unknown): Promise<T> {
  const response = await fetch(`/sandbox-control${path}`, {
    method: 'POST',
    headers: { Token: localStore.known('token') ?? '' },
    body: JSON.stringify(body ?? {}),
  })
  if (!response.ok) throw new Error(`${path}: ${response.status} ${await response.text()}`)
  return response.json()
}

/** Signs in to a new visitor account, with a family when the test needs one. */
export async function signInVisitor({ family = false } = {}): Promise<User> {
  const { token, user } = await control<{ token: string; user: User }>('/account', { family })
  localStore.set('token', token)
  localStore.set('noLoginId', String(user.id))
  return user
}

/** Signs in to a new registered account. */
export async function signInRegistered({ family = false } = {}): Promise<User> {
  const { token, user } = await control<{ token: string; user: User }>('/account', { family, registered: true })
  localStore.set('token', token)
  localStore.set('loginUser', String(user.id))
  localStore.set('loginCheckFlag', 'Y')
  localStore.set('phone', user.phone ?? '')
  return user
}

/**
 * Lets this account's next request to `path` fail: `{ code: 1005 }`, `{ status: 500 }`, `{ lost: true }`, `{ delay: 200 }`.
 * With `done` the backend does its work and only the answer fails. Before a login the fault strikes this browser.
 */
export const failNext = (path: string, fault: Omit<Fault, 'path'>) => control<object>('/fail', { ...fault, path })

/** Puts this content into the answer to this account's next request to `path`, which the backend does not get to see. */
export const answerNext = <Path extends GetPath | PostPath>(
  path: Path,
  data: NonNullable<DataOf<Spec<'GET', Path>> | DataOf<Spec<'POST', Path>>>,
) => control<object>('/fail', { path, data })

/** Holds the answer to this account's next request to `path` back, until the function that this resolves to is called. */
export async function holdNext(path: string, fault: Omit<Fault, 'path'> = {}): Promise<() => Promise<object>> {
  await failNext(path, { ...fault, held: true })
  return () => control<object>('/release')
}

/** Ends the login, as time would. */
export const expireLogin = () => control<object>('/expire')

export async function lastSmsCode(phone: string): Promise<string | undefined> {
  const response = await fetch(`/sandbox-control/sms?phone=${phone}`)
  return (await response.json()).code
}
