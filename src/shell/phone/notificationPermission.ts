import * as nativeBridge from './nativeBridge.ts'
import { installCallback } from './nativeCallbacks.ts'
import { currentPhoneModel, hasShell } from './phoneModel.ts'

/**
 * Whether the phone lets the app notify. "noCritical": it does, but not through silent mode (iOS).
 * "unanswered": the shell has not said so in time, or can't.
 */
export type NotificationPermission = 'allowed' | 'denied' | 'noCritical' | 'unanswered'

/** For a reminder that was saved although the phone has not answered. */
export const unsurePermission = '提醒已保存，但手机没有回答是否允许通知。<br>请在手机设置里确认本应用的通知已打开。'

/** iOS answers later, through a callback. */
const iosAnswers: Record<string, NotificationPermission> = { 没有权限: 'denied', 没有重要: 'noCritical' }

const isTrue = (answer: unknown) => Boolean(answer) && answer !== 'false'

/** The one way to ask for it, whatever the shell's own way to answer is. Never rejects. */
export async function askNotificationPermission(patience = 5000): Promise<NotificationPermission> {
  const shell = currentPhoneModel()
  const silence = new Promise<NotificationPermission>((resolve) => window.setTimeout(resolve, patience, 'unanswered'))
  const answer = new Promise<NotificationPermission>((resolve, reject) => {
    if (shell === 'IOS') {
      installCallback('getNotificationsPermission', ({ message }) => resolve(iosAnswers[message] ?? 'allowed'))
    }
    const { result } = nativeBridge.haveNotificationsPermission()
    if (shell === 'IOS') return
    // Without a shell there is no phone that could forbid it.
    if (!hasShell()) return resolve('allowed')
    // The bridge itself says "false" for a question that the shell doesn't know. Nothing at all is no answer.
    const isUnknown =
      result === false && shell !== 'Android' && !nativeBridge.offersAction('haveNotificationsPermission')
    if (result === undefined || result === null || isUnknown) return resolve('unanswered')
    Promise.resolve(result).then((allowed) => resolve(isTrue(allowed) ? 'allowed' : 'denied'), reject)
  })
  return Promise.race([answer, silence]).catch(() => 'unanswered')
}
