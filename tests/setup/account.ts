import type { DataOf, GetPath, PostPath, Spec } from '@/contract/index.ts'
import type { User } from '@/contract/user.ts'
import { localStore } from '@/shell/state/storage.ts'
import type { Fault } from '../../sandbox/backend/faults.ts'
import type { SeedName } from '../../sandbox/backend/seeds/index.ts'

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

interface Login {
  token: string
  user: User
}

function signIn({ token, user }: Login): User {
  localStore.set('token', token)
  if (user.accountSource === 3) localStore.set('noLoginId', String(user.id))
  else {
    localStore.set('loginUser', String(user.id))
    localStore.set('loginCheckFlag', 'Y')
    localStore.set('phone', user.phone ?? '')
  }
  return user
}

export interface NewAccount {
  /** with a family that has everything, or only the seeds named, such as `['reminds', 'water']`; see `sandbox/backend/seeds` */
  family?: boolean | SeedName[]
}

/** Signs in to a new visitor account. */
export const signInVisitor = async (account: NewAccount = {}) => signIn(await control<Login>('/account', account))

/** Signs in to a new registered account. */
export const signInRegistered = async (account: NewAccount = {}) =>
  signIn(await control<Login>('/account', { ...account, registered: true }))

/** Signs in as the seeded family's mother, with whom the account before shares chest, case and reminders. */
export const signInMother = async () => signIn(await control<Login>('/member', { nickName: '妈妈' }))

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

/** From now on nothing that was asked to fail does: `failNext(path, { status: 500, times: 99 })`. */
export const failNoMore = () => control<object>('/heal')

/** Ends the login, as time would. */
export const expireLogin = () => control<object>('/expire')

export async function lastSmsCode(phone: string): Promise<string | undefined> {
  const response = await fetch(`/sandbox-control/sms?phone=${phone}`)
  return (await response.json()).code
}

/** Somebody else changes something on a phone of his own, while this account stays signed in. */
export async function postAs<Path extends PostPath>(
  token: string,
  path: Path,
  body: object = {},
  query: Record<string, string> = {},
): Promise<void> {
  const headers = { 'Content-Type': 'application/json', Token: token }
  const reply = await (
    await fetch(`/api${path}?${new URLSearchParams(query)}`, { method: 'POST', headers, body: JSON.stringify(body) })
  ).json()
  if (String(reply.code) !== '200') throw new Error(`${path}: ${JSON.stringify(reply)}`)
}
