import { installCallback } from '../phone/nativeCallbacks.ts'
import { callDirect, currentPhoneModel, offersDirect } from '../phone/phoneModel.ts'
import { $routPush, $routReplace, router } from '../navigation/router.ts'
import { localStore } from '../state/storage.ts'
import type { InviteResult } from '../state/storage.ts'
import { tellScreens } from '../state/tellScreens.ts'
import { ToastSuccess } from '../toast/toast.ts'
import { holdsTypedInput, isFormBegun, isSheetTyped, typedInputLeft } from '../navigation/typedInput.ts'
import { makeWay } from '../popups/askToDiscard.ts'
import { invitationPath } from './startDecisions.ts'
import { loginDecided } from '../login/startLogin.ts'

/** Addresses that reach the app from outside: NFC tags, home-screen cards and invitation links. */

/**
 * Opens the address of an NFC tag or of a home-screen card; without one, the start decision. Who touches it wants it now:
 * it waits for nothing but his word on what he would lose.
 */
export async function goPage(path?: string): Promise<void> {
  const isShown = () => router.resolve(path || '/').path === router.currentRoute.value.path
  if (!(await makeWay(isSheetTyped() || (isFormBegun() && !isShown())))) return
  if (!path) return $routPush('/')
  tellScreens('reminders')
  // A tag for the screen that is shown adds no step that Back would have to take.
  return isShown() ? $routReplace(path) : $routPush(path)
}

let lastTime = 0

/** The invitation that has had its tab opened. */
let shown = ''

/** Keeps an invitation for the tab of its kind and opens that. Shells other than that of iOS send JSON text. */
export async function getSchemeParamesCallback(answer: unknown): Promise<void> {
  const invitation = (typeof answer === 'string' && answer ? JSON.parse(answer) : answer) as InviteResult | null
  if (!invitation?.type) return
  // Each time the app comes to the front its shell hands the same link over, until the user has answered.
  const parameters = JSON.stringify(invitation)
  if (parameters === shown && localStore.has('inviteResult') && currentPhoneModel() !== 'IOS') return
  localStore.writeJson('inviteResult', invitation)

  // Nobody can join without an account. After the welcome guide the tab asks when it is shown.
  await loginDecided()
  if (!localStore.get('token')) return
  shown = parameters
  if (holdsTypedInput.value) {
    ToastSuccess('收到一个邀请，离开本页后再为您打开')
    await typedInputLeft()
    // Answered, or followed by another one, meanwhile.
    if (JSON.stringify(localStore.readJson('inviteResult')) !== parameters) return
  }
  // The start is on its way to the home tab: of two ways, the one taken later counts.
  await new Promise((resolve) => window.setTimeout(resolve))
  // The time makes every such address new: a tab that is shown already reads the invitation as well.
  lastTime = Math.max(Date.now(), lastTime + 1)
  await $routPush(`${invitationPath(invitation.type)}?time=${lastTime}`)
}

/** Asks the shell for the parameters of the link that opened the app. */
export function getAndroidParames(): void {
  const shell = currentPhoneModel()
  if (shell === 'IOS') {
    installCallback('getSchemeParamesCallback', receive)
  } else if (shell === 'HOM' && offersDirect('getSchemeParamesCallback')) {
    receive(callDirect('getSchemeParamesCallback'))
  } else if (shell !== 'OpenHarmony') {
    const { AndroidWebView } = window as { AndroidWebView?: { getSchemeParamesCallback?: () => unknown } }
    receive(AndroidWebView?.getSchemeParamesCallback?.())
  }
}

function receive(answer: unknown): void {
  getSchemeParamesCallback(answer).catch((error: unknown) =>
    console.error('an invitation link could not be read', error),
  )
}
