import { isSuccess, sameId } from '@/contract/core.ts'
import type { Id } from '@/contract/core.ts'
import type { User } from '@/contract/user.ts'
import { enterAccount } from '../state/enterAccount.ts'
import { $get, $read } from '../backend/http.ts'
import type { PostResponse } from '../backend/http.ts'
import * as nativeBridge from '../phone/nativeBridge.ts'
import { localStore, sessionFlags } from '../state/storage.ts'
import { tellScreens } from '../state/tellScreens.ts'
import { getUploadErrorLog } from '../backend/usage.ts'

/**
 * What this device knows of the account in use. A visitor has `noLoginId`; a registered account has `loginUser`,
 * `phone` and the mark `loginCheckFlag`. Only a login and the functions below write these keys, and each calls
 * `enterAccount` before: another person must find nothing of the last one.
 */

export const standardAvatar = 'static/L1_ic_1Logged.png'

export const isRegistered = (): boolean => localStore.get('loginCheckFlag') === 'Y'

/** Id of the account in use: the registered one, else the visitor's. */
export const accountId = (): Id | null => localStore.known('loginUser') ?? localStore.known('noLoginId')

/**
 * Somebody has logged out, and nobody has logged in since. A visitor's empty day would tell him that he takes nothing: he
 * becomes one only if he wants it.
 */
export const hasLoggedOut = (): boolean => !localStore.known('token') && localStore.known('loginUser') !== null

/** Nothing of a registered account is missing here. */
export const knowsRegistered = (): boolean =>
  (['phone', 'loginCheckFlag', 'loginUser'] as const).every((key) => localStore.known(key))

/** Not every answer says what kind of account it is about: only a visitor is known here by this id, and has no number. */
function withSource(user: User): User {
  const isVisitor = user.accountSource == null && !user.phone && sameId(user.id, localStore.known('noLoginId'))
  return isVisitor ? { ...user, accountSource: 3 } : user
}

export interface LoginOptions {
  /** a visitor's account was asked for, whatever the answer leaves out */
  isVisitor?: boolean
  /** a visitor has registered, or his expired account is replaced: all that is here stays his */
  isSamePerson?: boolean
}

/** Takes over what a login answered. False when that is no login: nothing has changed then. */
export function keepLogin(
  { data: reply, headers }: PostResponse<User>,
  { isSamePerson, isVisitor: isAskedFor }: LoginOptions = {},
): boolean {
  const { token } = headers
  if (!isSuccess(reply) || !token || token === 'undefined') return false
  const user = isAskedFor ? { ...reply.data, accountSource: 3 } : reply.data
  const isVisitor = Number(user.accountSource) === 3
  const isNewHere = !sameId(user.id, localStore.known('accountInUse') ?? accountId())
  keepUser(user, { isSamePerson: Boolean(isSamePerson) })
  localStore.set('token', token)
  localStore.set('userName', user.userName ?? '')
  localStore.remove('accountNumberId', 'initSwitch', 'currenTime', 'image_cache_map')
  if (isVisitor) localStore.remove('loginUser', 'loginCheckFlag', 'phone', 'huaweiId', 'entriesToMake')
  else localStore.remove('noLoginId')
  if (isNewHere && !isVisitor) localStore.set('entriesToMake', 'Y')
  sessionFlags.remove('noLogin', 'loginExpired')
  // What was refused to an expired login can be read again.
  if (!isVisitor) tellScreens('reminders', 'chest', 'cases')
  giveTokenToShell(token)
  return true
}

/** A visitor's record leaves the keys of a registered account as they are. */
export function keepUser(user: User, change?: { isSamePerson: boolean }): void {
  enterAccount(user.id, change)
  if (Number(withSource(user).accountSource) === 3) {
    localStore.set('noLoginId', String(user.id))
  } else {
    localStore.set('phone', user.phone ?? '')
    localStore.set('loginCheckFlag', 'Y')
    localStore.set('loginUser', String(user.id))
  }
  // The log of what is shared names him by it.
  if (user.userName) localStore.set('userName', user.userName)
  localStore.set('headImgUrl', user.userSculpture || standardAvatar)
}

/** Reads the account from the backend and keeps it. A refusal or a failure changes nothing. */
export async function getCurrentUserT(change?: { isSamePerson: boolean }): Promise<User | undefined> {
  const token = localStore.get('token')
  const reply = await $get('/remind/getCurrentUserT').catch(() => undefined)
  // The answer is about the account that asked.
  if (!reply || localStore.get('token') !== token) return undefined
  if (!isSuccess(reply)) return void getUploadErrorLog(reply)
  if (!reply.data) return undefined
  keepUser(reply.data, change)
  return withSource(reply.data)
}

/** The number by which other people find the account: the home screen keeps it, and it may not have been shown yet. */
export async function accountNumber(): Promise<string> {
  const known = localStore.known('accountNumberId')
  if (known) return known
  const token = localStore.get('token')
  const number = String((await $read('/remind/getCurrentUser', {}, { skipBizToast: true })) ?? '')
  if (number && localStore.get('token') === token) localStore.set('accountNumberId', number)
  return number
}

/** The shell keeps the token as well. One that has no use for it must not break a login. */
export function giveTokenToShell(token: string): void {
  try {
    nativeBridge.loginToken(token)
  } catch (error) {
    console.error('the shell did not take the token', error)
  }
}
