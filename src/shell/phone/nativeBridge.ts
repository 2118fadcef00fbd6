import type { Id } from '@/contract/core.ts'
import type {
  AlarmPayload,
  BridgeResult,
  CalendarPayload,
  DeleteCalendarPayload,
  DeleteLocalReminderPayload,
  FeedbackPayload,
  LocalReminderPayload,
  NativeAction,
  NativeActions,
  ShellName,
} from '@/contract/native.ts'
import { currentPhoneModel, directObject } from './phoneModel.ts'
import { localStore } from '../state/storage.ts'

/**
 * The way to the phone's services: one function for each. It names the action as the hosting shell does, gives the
 * payload that shell's form and returns what the shell returned. It neither waits nor retries; answers that come
 * later arrive at the global functions of `NativeCallbacks`.
 */

type ActionTable = Record<string, (json?: string) => unknown>

/** The objects by which the shells offer their actions. HarmonyOS has one for each action: see `directObject`. */
type ShellGlobals = {
  AndroidWebView?: ActionTable
  jsObject?: ActionTable
  webkit?: { messageHandlers?: Record<string, { postMessage: (json: string) => unknown }> }
}

/**
 * Sends an action with its payload as JSON text. With the mode "empty", Android and OpenHarmony get no argument.
 * Android and iOS raise an error for an action that they lack, so that a caller can try another one.
 */
export function callNative<Action extends NativeAction>(
  action: Action,
  payload: NativeActions[Action]['payload'] | Record<never, never> = {},
  mode?: 'empty',
): BridgeResult<NativeActions[Action]['answer']> {
  const { AndroidWebView, jsObject, webkit } = window as ShellGlobals
  const json = JSON.stringify(payload)
  const argument = mode === 'empty' ? [] : [json]
  const send = (): unknown => {
    switch (currentPhoneModel()) {
      case 'Android':
        return AndroidWebView ? AndroidWebView[action]!(...argument) : false
      case 'IOS':
        // oxlint-disable-next-line unicorn/require-post-message-target-origin -- this one takes the message alone
        return webkit?.messageHandlers ? webkit.messageHandlers[action]!.postMessage(json) : false
      case 'HOM': {
        const target = directObject(action)
        return target ? target.call(json) : false
      }
      case 'OpenHarmony':
        return typeof jsObject?.[action] === 'function' ? jsObject[action](...argument) : false
      default:
        return null
    }
  }
  return { methods: action, result: send() as BridgeResult<NativeActions[Action]['answer']>['result'] }
}

/** Whether the shell has an action that only some of its versions have. */
export function offersAction(action: NativeAction): boolean {
  if (currentPhoneModel() === 'OpenHarmony') return typeof (window as ShellGlobals).jsObject?.[action] === 'function'
  return directObject(action) !== undefined
}

/** Calls of the Android shell that take something else than JSON text. Nothing comes back. */
const android = () =>
  (window as { AndroidWebView?: { addWidgetToAndroid?: (kind: number) => void; downloadApp?: (nothing: '') => void } })
    .AndroidWebView

/** Asks the phone for a card on its home screen, by the kind's bare number. */
export const addWidgetToAndroid = (kind: number): void => android()?.addWidgetToAndroid?.(kind)
/** Fetches the newer app when its user asks for it: other than the offer at the start, this hands over an empty text. */
export const downloadAndroidApp = (): void => android()?.downloadApp?.('')

const isShell = (name: ShellName) => currentPhoneModel() === name

/** One name for all shells, or `others` with the shells that differ. */
type Names<Name> = Name | ({ others: Name } & Partial<Record<ShellName, Name>>)

/** An action that carries nothing but its own name; the shells of `bare` take no argument at all. */
function plain<Name extends NativeAction>(names: Names<Name>, bare: ShellName[] = ['Android', 'OpenHarmony']) {
  return () => {
    const shell = currentPhoneModel() as ShellName
    const action = typeof names === 'string' ? names : ((names as Exclude<Names<Name>, Name>)[shell] ?? names.others)
    return callNative(action, { webAction: action }, bare.includes(shell) ? 'empty' : undefined)
  }
}

/** An action that only OpenHarmony knows. */
const onOpenHarmony = (action: NativeAction) => () =>
  isShell('OpenHarmony') ? callNative(action, {}, 'empty') : undefined

// Account and application

/** Answer: `huaweiLoginResult`. */
export const huaweiLogin = plain('huaweiLogin', ['OpenHarmony'])
export const logout = plain('logout', ['OpenHarmony'])
/** Answer: the login token that the shell keeps; iOS: `getCrmTokenCallback`. */
export const getNativeToken = plain({ others: 'getDosivaToken', IOS: 'getCrmToken' })
export const loginToken = (token: string) =>
  callNative('loginToken', isShell('OpenHarmony') ? token : { webAction: 'loginToken', loginToken: token })
export const saveConvertId = (id: Id) =>
  callNative('saveConvertId', isShell('OpenHarmony') ? String(id) : { webAction: 'saveConvertId', saveConvertId: id })
/** Answer: the installed app's version; iOS: `getDSVNotificationResult`. */
export const getVersion = plain('getVersion')
export const getWebVersion = (payload: NativeActions['getWebVersion']['payload']) =>
  callNative('getWebVersion', payload)
/** Answer: the device's description, JSON text or (OpenHarmony) an object; iOS: `getDSVDevicesInfoResult`. */
export const getDeviceInfo = plain('getDeviceInfo')
export const reloadWebView = plain('reload', [])
export const downloadApp = plain({ others: 'downloadApp', HOM: 'download_app' })
export const openAppMarket = plain({ others: 'jumpMarket', Android: 'openAppStore' })
/** Asks for a rating. An iOS shell without it raises an error. */
export const jumpToComments = plain('jumpToComments', [])
export const openFeedback = (payload: FeedbackPayload) =>
  callNative(isShell('Android') ? 'startFeedback' : isShell('IOS') ? 'tuXiaoChao' : 'feedback', payload)
export const openWebview = (url: string) => callNative('openWebview', { webAction: 'openWebview', url })
export const openWechat = plain({ others: 'jumpWechat', IOS: 'jumpWechatKWZ', HOM: 'jumpWeChat' })
export const statusBarHight = () => callNative('statusBarHight')
/** Guards a screen on which a password or a code is typed, until it is cancelled. */
export const setPasswordDefend = onOpenHarmony('setPasswordDefend')
export const cancelPasswordDefend = onOpenHarmony('cancelPasswordDefend')
export const clearPageList = onOpenHarmony('clearPageList')

// Calendar, local reminders, alarms: payloads from `reminderPayloadBuilder`, answers through `phoneRequests`

export const addCalendar = (payload: CalendarPayload) =>
  callNative('addCalendar', isShell('OpenHarmony') ? payload.calendarData : payload)
export const deleteCalendar = (payload: DeleteCalendarPayload) =>
  callNative('deleteCalendar', isShell('OpenHarmony') && 'calendarId' in payload ? payload.calendarId : payload)
export function addLocalReminder(payload: LocalReminderPayload) {
  if (isShell('OpenHarmony')) return callNative(payload.webAction, payload.data)
  return callNative(isShell('HOM') ? 'addSystemReminder' : 'addNotification', payload)
}
export function deleteLocalReminder(payload: DeleteLocalReminderPayload) {
  if (isShell('OpenHarmony')) return callNative('deleteSystemReminder', 'id' in payload ? payload.id : payload)
  return callNative(isShell('HOM') ? 'deleteSystemReminder' : 'deleteNotification', payload)
}
/** OpenHarmony answers with the list, JSON text, or a promise of either; iOS: `getDSVNotificationResult`. */
export function queryLocalReminders() {
  if (isShell('IOS')) return callNative('getNotification', { webAction: 'getNotification' })
  return isShell('OpenHarmony') ? callNative('querySystemReminder', {}, 'empty') : undefined
}
/** The application can't remove an alarm again. */
export const addAlarm = (payload: AlarmPayload) => callNative('addAlarm', payload)

/**
 * Answer: Android a true value, HarmonyOS the text "true", OpenHarmony a promise of a true value when notifications
 * are allowed; iOS: `getNotificationsPermission`.
 */
export const haveNotificationsPermission = plain('haveNotificationsPermission')
/** Answer on OpenHarmony: a promise, true when the user allows it. */
export const requestNotificationsPermission = plain('requestNotificationsPermission')
export const jumpPermissionSettings = plain('jumpPermissionSettings')

// Camera, pictures, NFC

/** `description` tells the user what the picture is for. Answer: `takePhotoResult`. */
export function capturePhoto(description: string) {
  if (isShell('Android')) return callNative('takePhoto', { description })
  return callNative('photograph', isShell('OpenHarmony') ? description : { webAction: 'photograph', description })
}
/** Reads the text on a medicine box. Answer: `imageIdentifyResult`. */
export const imageIdentify = (src: string) =>
  callNative('imageIdentify', { webAction: 'imageIdentify', token: localStore.known('token'), imgType: '', src })
/** Answer: `scanCodeResult`; iOS: `getBarCodeResulte`. */
export const openBarCodeScanner = plain({ others: 'scanCode', IOS: 'getBarCode' }, [])
/** Shares a PNG picture, given as a data address, to WeChat. */
export function sharePicture(picture: string) {
  if (isShell('OpenHarmony')) return callNative('shareImage', picture)
  const base64 = picture
  if (isShell('HOM')) return callNative('shareImage', { webAction: 'shareImage', fileName: 'imgbas64', base64 })
  const content = isShell('IOS') ? { data: picture } : { base64 }
  return callNative('wxShareImage', { webAction: 'wxShareImage', ...content, scene: 0 })
}
/** Writes a route to an NFC tag. Answer: `nfcWriteResult`. */
export const nfcWrite = (route: string) => callNative('nfcWrite', route)

// Sound, vibration, home-screen cards

export const openRingSetting = plain('ringSetting', ['OpenHarmony'])
/** Answer: the name of the ring tone, on OpenHarmony also a promise of it; iOS: `ringGetResulte`. */
export const ringGet = plain('ringGet', ['OpenHarmony'])
/** Lets reminders ring with this tone. Answer on OpenHarmony, also as a promise: a true value when they will. */
export const applyMedicineRing = (tone: NativeActions['applyMedicineRing']['payload']) =>
  isShell('OpenHarmony') ? callNative('applyMedicineRing', tone) : undefined
/** Plays a short sound from its address, in place of the page. */
export const shortSoundPlay = (address: string) =>
  isShell('OpenHarmony') ? callNative('shortSoundPlay', address) : undefined
export function vibrator(duration = 20) {
  if (isShell('IOS')) return callNative('vibrator', { webAction: 'vibrator' })
  return callNative('vibrator', isShell('HOM') ? { webAction: 'vibrator', duration } : duration)
}
/** Call it after every change of a reminder, a clock-in or the water settings. */
export function refreshWidgetCard(kind?: 'water') {
  if (isShell('Android')) return callNative(kind === 'water' ? 'refreshWaterWidget' : 'refreshCardData', {}, 'empty')
  if (isShell('HOM')) return callNative('updateCard', { webAction: 'updateCard' })
  return isShell('OpenHarmony') ? callNative('updateCard', {}, 'empty') : undefined
}
export const openWidgetCardListPage = plain('openWidgetCardListPage')

// For the developer's tries on a device

export const comeback = () => (isShell('OpenHarmony') ? callNative('comeback', { webAction: 'comeback' }) : undefined)
export const test = onOpenHarmony('test')
