import { attempt } from './nativeAnswers.ts'
import * as nativeBridge from './nativeBridge.ts'
import { callDirect, currentPhoneModel, offersDirect } from './phoneModel.ts'
import { ToastError, ToastSuccess } from '../toast/toast.ts'

/** Small services of the shell that need no answer. A shell that lacks one is left alone. */

export function setStatusBarColor(color: string): void {
  callDirect('setStatusBarColor', { color })
}

/** The cards on the phone's home screen show the doses, or the cups of water, as well: they read them again. */
export function refreshWidgetCard(kind?: 'water'): void {
  attempt(() => nativeBridge.refreshWidgetCard(kind))
}

/** Opens the shell's own page of that name, on the versions that have it. */
export function jumpNucleicAcids(): void {
  if (!offersDirect('getVersion') || callDirect('getVersion') === '2.1.6') callDirect('jumpNucleicAcids')
}

/** Lets the user rate the application in the phone's store. */
export function rateApp(): void {
  if (currentPhoneModel() !== 'IOS') return void nativeBridge.openAppMarket()
  try {
    nativeBridge.jumpToComments()
  } catch {
    nativeBridge.openAppMarket()
  }
}

/** Puts a text on the clipboard; false when the web view refuses both ways. */
export async function copyText(text: string): Promise<boolean> {
  try {
    await navigator.clipboard.writeText(text)
    return true
  } catch {
    // Older web views, and pages that did not come over https, know only this way.
    const field = document.createElement('textarea')
    field.value = text
    field.style.cssText = 'position: fixed; opacity: 0'
    document.body.append(field)
    field.select()
    const done = document.execCommand('copy')
    field.remove()
    return done
  }
}

/** Copies a link, says `message`, and opens WeChat a moment later if asked to. False when it could not be copied. */
export async function copyLink(text: string, message: string, openWechat = false): Promise<boolean> {
  if (!(await copyText(text))) {
    ToastError('复制失败，请重试')
    return false
  }
  ToastSuccess(message)
  if (openWechat) window.setTimeout(nativeBridge.openWechat, 2000)
  return true
}
