import { sameId } from '@/contract/core.ts'
import {
  accountId,
  getCurrentUserT,
  giveTokenToShell,
  hasLoggedOut,
  isRegistered,
  knowsRegistered,
} from '../user/loginState.ts'
import { attempt } from '../phone/nativeAnswers.ts'
import * as nativeBridge from '../phone/nativeBridge.ts'
import { installCallback } from '../phone/nativeCallbacks.ts'
import { currentPhoneModel } from '../phone/phoneModel.ts'
import { $routPush } from '../navigation/router.ts'
import { localStore, sessionFlags } from '../state/storage.ts'
import { useAppStore } from '../state/store.ts'
import { typedInputLeft } from '../navigation/typedInput.ts'
import { visitorLogin } from './visitorLogin.ts'

/** The iOS shell answers by callback, others may promise; one that stays silent must not keep the first screen waiting. */
const patience = 1000

let decided: Promise<unknown> = Promise.resolve()

/** Resolves when the start knows whether there is a login. Until then no screen has anything to show. */
export const loginDecided = (): Promise<unknown> => decided

/**
 * Without a stored token: asks the shell for its own, else leads to the login after a log-out, opens a visitor account or
 * leads to the welcome guide.
 */
export function findLogin(): void {
  decided = goOnRenewing()
  // Who has logged out is asked to log in, and not made a visitor.
  if (localStore.known('token') || sessionFlags.get('noLogin') === 'Y') return
  let take = (_token: unknown): void => {}
  const answered = new Promise<{ login: Promise<void> }>((resolve) => {
    take = (token) => resolve({ login: takeToken(token) })
  })
  // The shell may call again at any time.
  installCallback('getCrmTokenCallback', (answer) => take(answer?.Token))
  const result = attempt(nativeBridge.getNativeToken)
  // What this one returns is no answer.
  const isCalledBack = currentPhoneModel() === 'IOS' && result !== false
  if (!isCalledBack && !(result instanceof Promise)) {
    decided = takeToken(result)
    return
  }
  if (!isCalledBack) void Promise.resolve(result).then(take, take)
  const silence = new Promise<undefined>((resolve) => window.setTimeout(resolve, patience))
  decided = Promise.race([answered, silence]).then((answer) => (answer ? answer.login : askWhoLeft()))
}

/** Nothing but the login opens then. */
async function askWhoLeft(): Promise<void> {
  if (!hasLoggedOut()) return
  sessionFlags.set('noLogin', 'Y')
  await $routPush('/login')
}

async function takeToken(answer: unknown): Promise<void> {
  // It comes late: a form that is being filled in belongs to the account in use, and goes first.
  if (localStore.known('token')) await typedInputLeft()
  const stored = localStore.known('token')
  let account: Promise<void> | undefined
  // Who has logged in by hand before a late answer stays.
  if (answer && typeof answer === 'string' && answer !== 'undefined' && !(stored && isRegistered())) {
    localStore.set('token', answer)
    sessionFlags.remove('noLogin')
    // The shell was given that of a visitor's account, which the home screen has opened meanwhile.
    if (stored && stored !== answer) giveTokenToShell(answer)
    if (!knowsRegistered()) account = findAccount()
    void Promise.resolve(account).then(() => useAppStore().setBindRefreshTick())
  } else if (stored && stored !== 'null') {
    giveTokenToShell(stored)
  } else if (hasLoggedOut()) {
    return askWhoLeft()
  } else if (localStore.get('isGuide') === 'true') {
    await visitorLogin()
    return
  }
  const opened = $routPush('/')
  // Whose the phone's entries are is known before anything follows the records.
  await account
  if (stored && account) void Promise.resolve(opened).then(leaveVisitor)
}

/** What a visitor has just set is in none of the lists any more: his phone must not ring for it. */
async function leaveVisitor(): Promise<void> {
  if (localStore.has('heldEntries')) await (await import('./lostRecords.ts')).removeVisitorEntries()
}

/** What could not be read after a new installation is tried again at each start, and whenever the application is seen. */
export async function goOnRenewing(): Promise<void> {
  if (localStore.known('token') && localStore.has('remindersToRenew')) await findAccount()
}

/** Only the shell has kept the login: the application was installed anew, or the page has lost its storage. */
async function findAccount(): Promise<void> {
  localStore.set('remindersToRenew', 'Y')
  const before = accountId()
  const user = await getCurrentUserT()
  if (!user) return
  // What the records name was made in this phone; after a log-out it was emptied, and is filled again in another way.
  if (!sameId(before, user.id) && !localStore.has('entriesToMake')) localStore.remove('entriesFollowedOn')
  void import('../phoneEntries/followRecords.ts').then(({ renewLostReminders }) => renewLostReminders())
}
