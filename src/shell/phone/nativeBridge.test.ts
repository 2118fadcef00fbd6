/*
 * Calls the bridge's operations under four fake shells and compares the exact text that reaches
 * each of them. The fakes write every call into `sent` and return "answer"; `hostedBy` chooses the
 * shell by setting both the page and the stored model. The large table pins the action names and
 * payload forms per shell, and the tests after it cover a missing shell, a missing bridge and a
 * missing action.
 */
import { beforeEach, expect, test, vi } from 'vitest'
import type { ShellName } from '@/contract/native.ts'
import * as nativeBridge from './nativeBridge.ts'
import { localStore } from '../state/storage.ts'
import { AppStore, useAppStore } from '../state/store.ts'

/**
 * What reached the shell: the action with the JSON text in its brackets, empty without an argument.
 * "@" stands for the field webAction with the action's own name.
 */
let sent = ''
const receive = (action: string, ...args: string[]) => {
  // A call without an argument gives "getVersion()", one with an empty payload
  // "statusBarHight({})", so the two stay distinguishable. A `webAction` that differs from the
  // action called is not shortened and stays visible, as in startFeedback with "feedback".
  sent = `${action}(${args.join().replace(`"webAction":"${action}"`, '@')})`
  return 'answer'
}

/** An object that offers every action, each in the form of `make`. */
const offer = (make: (action: string) => unknown) => new Proxy({}, { get: (_target, action: string) => make(action) })
/**
 * Every name yields a working function here, so a misspelt action raises no error; only the
 * comparison of `sent` reveals it.
 */
const functions = offer(
  (action) =>
    (...args: string[]) =>
      receive(action, ...args),
)
/**
 * Android and OpenHarmony offer functions on one object, iOS message handlers with `postMessage`,
 * and HarmonyOS a separate global object with `call` for each action, so there the page itself is
 * the proxy.
 */
const pages: Record<ShellName, object> = {
  Android: { AndroidWebView: functions },
  IOS: { webkit: { messageHandlers: offer((action) => ({ postMessage: (text: string) => receive(action, text) })) } },
  HOM: offer((action) => ({ call: (text: string) => receive(action, text) })),
  OpenHarmony: { jsObject: functions },
}
/**
 * The key order of `pages` is the column order of the table below; changing one means changing the
 * other.
 */
const shells = Object.keys(pages) as ShellName[]

function hostedBy(shell: ShellName, page = pages[shell]) {
  vi.stubGlobal('window', page)
  localStore.set('phoneModel', shell)
}

beforeEach(() => {
  localStorage.clear()
  // Resets the shared store in place. It remembers the phone model independently of localStorage,
  // so a model set by one test would otherwise reach the next.
  Object.assign(useAppStore(), new AppStore())
  sent = ''
})

/**
 * A plain copy of the module, so that the table can pick an operation by its name and pass it
 * untyped arguments.
 */
const operations: Record<string, unknown> = { ...nativeBridge }
const calendar = { webAction: 'addCalendar', calendarData: [1] }
/**
 * `webAction` is more than a label: on OpenHarmony it selects the function to call, so the daily
 * and the weekly payload end up at different ones. Elsewhere it travels inside the payload.
 */
const daily = { webAction: 'addSystemReminder', data: [1] }
const weekly = { webAction: 'addWeeklySystemReminder', data: [1] }
const alarm = { webAction: 'addAlarm', alarmData: [1] }
const feedback = { webAction: 'feedback', imgUrl: 'a.png' }
const purpose = '用于拍摄'

/**
 * These have one name on all shells; only the argument differs: none on Android and OpenHarmony,
 * the name as JSON on the other two.
 */
const plainActions = [
  'getVersion',
  'getDeviceInfo',
  'haveNotificationsPermission',
  'requestNotificationsPermission',
  'jumpPermissionSettings',
  'openWidgetCardListPage',
] as const

// Android, iOS, HarmonyOS, OpenHarmony; '-' where nothing is sent; one text where all get the same.
const protocol: [operation: keyof typeof nativeBridge, args: unknown[], ...texts: string[]][] = [
  ['huaweiLogin', [], 'huaweiLogin({@})', 'huaweiLogin({@})', 'huaweiLogin({@})', 'huaweiLogin()'],
  ['logout', [], 'logout({@})', 'logout({@})', 'logout({@})', 'logout()'],
  ['openRingSetting', [], 'ringSetting({@})', 'ringSetting({@})', 'ringSetting({@})', 'ringSetting()'],
  ['ringGet', [], 'ringGet({@})', 'ringGet({@})', 'ringGet({@})', 'ringGet()'],
  ...plainActions.map((name): (typeof protocol)[number] => [
    name,
    [],
    `${name}()`,
    `${name}({@})`,
    `${name}({@})`,
    `${name}()`,
  ]),
  ['getNativeToken', [], 'getDosivaToken()', 'getCrmToken({@})', 'getDosivaToken({@})', 'getDosivaToken()'],
  ['openAppMarket', [], 'openAppStore()', 'jumpMarket({@})', 'jumpMarket({@})', 'jumpMarket()'],
  ['openWechat', [], 'jumpWechat()', 'jumpWechatKWZ({@})', 'jumpWeChat({@})', 'jumpWechat()'],
  ['downloadApp', [], 'downloadApp()', 'downloadApp({@})', 'download_app({@})', 'downloadApp()'],
  ['openBarCodeScanner', [], 'scanCode({@})', 'getBarCode({@})', 'scanCode({@})', 'scanCode({@})'],
  ['queryLocalReminders', [], '-', 'getNotification({@})', '-', 'querySystemReminder()'],
  ['clearPageList', [], '-', '-', '-', 'clearPageList()'],
  ['setPasswordDefend', [], '-', '-', '-', 'setPasswordDefend()'],
  ['cancelPasswordDefend', [], '-', '-', '-', 'cancelPasswordDefend()'],
  ['shortSoundPlay', ['a.mp3'], '-', '-', '-', 'shortSoundPlay("a.mp3")'],
  ['refreshWidgetCard', [], 'refreshCardData()', '-', 'updateCard({@})', 'updateCard()'],
  ['refreshWidgetCard', ['water'], 'refreshWaterWidget()', '-', 'updateCard({@})', 'updateCard()'],
  ['vibrator', [], 'vibrator(20)', 'vibrator({@})', 'vibrator({@,"duration":20})', 'vibrator(20)'],
  ['loginToken', ['T'], ...same('loginToken({@,"loginToken":"T"})'), 'loginToken("T")'],
  ['saveConvertId', [12], ...same('saveConvertId({@,"saveConvertId":12})'), 'saveConvertId("12")'],
  [
    'openFeedback',
    [feedback],
    'startFeedback({"webAction":"feedback","imgUrl":"a.png"})',
    'tuXiaoChao({"webAction":"feedback","imgUrl":"a.png"})',
    'feedback({@,"imgUrl":"a.png"})',
    'feedback({@,"imgUrl":"a.png"})',
  ],
  [
    'capturePhoto',
    [purpose],
    `takePhoto({"description":"${purpose}"})`,
    `photograph({@,"description":"${purpose}"})`,
    `photograph({@,"description":"${purpose}"})`,
    `photograph("${purpose}")`,
  ],
  [
    'sharePicture',
    ['data:'],
    'wxShareImage({@,"base64":"data:","scene":0})',
    'wxShareImage({@,"data":"data:","scene":0})',
    'shareImage({@,"fileName":"imgbas64","base64":"data:"})',
    'shareImage("data:")',
  ],
  ['addCalendar', [calendar], ...same('addCalendar({@,"calendarData":[1]})'), 'addCalendar([1])'],
  [
    'addLocalReminder',
    [daily],
    'addNotification({"webAction":"addSystemReminder","data":[1]})',
    'addNotification({"webAction":"addSystemReminder","data":[1]})',
    'addSystemReminder({@,"data":[1]})',
    'addSystemReminder([1])',
  ],
  [
    'addLocalReminder',
    [weekly],
    'addNotification({"webAction":"addWeeklySystemReminder","data":[1]})',
    'addNotification({"webAction":"addWeeklySystemReminder","data":[1]})',
    'addSystemReminder({"webAction":"addWeeklySystemReminder","data":[1]})',
    'addWeeklySystemReminder([1])',
  ],
  [
    'deleteCalendar',
    [{ webAction: 'deleteCalendar', calendarId: ['7'] }],
    ...same('deleteCalendar({@,"calendarId":["7"]})'),
    'deleteCalendar(["7"])',
  ],
  [
    'deleteLocalReminder',
    [{ webAction: 'deleteSystemReminder', id: ['7'] }],
    'deleteNotification({"webAction":"deleteSystemReminder","id":["7"]})',
    'deleteNotification({"webAction":"deleteSystemReminder","id":["7"]})',
    'deleteSystemReminder({@,"id":["7"]})',
    'deleteSystemReminder(["7"])',
  ],
  ['addAlarm', [alarm], 'addAlarm({@,"alarmData":[1]})'],
  ['reloadWebView', [], 'reload({@})'],
  ['jumpToComments', [], 'jumpToComments({@})'],
  ['statusBarHight', [], 'statusBarHight({})'],
  ['openWebview', ['https://a.example/?b=1'], 'openWebview({@,"url":"https://a.example/?b=1"})'],
  ['imageIdentify', ['a.png'], 'imageIdentify({@,"token":"T","imgType":"","src":"a.png"})'],
  ['nfcWrite', ['/remindMeds?tabval=1'], 'nfcWrite("/remindMeds?tabval=1")'],
]
/**
 * Fills the columns of Android, iOS and HarmonyOS; OpenHarmony's follows separately, because it
 * takes the bare value instead of the wrapped payload. The table above can use it since function
 * declarations are hoisted.
 */
function same(text: string) {
  return [text, text, text]
}

test.each(protocol)('%s reaches each shell in its own words', (operation, args, ...texts) => {
  // `imageIdentify` takes no token from its caller but reads the stored one, which its row expects
  // as "T".
  localStore.set('token', 'T')
  const call = operations[operation] as (...args: unknown[]) => unknown
  const seen = shells.map((shell) => {
    hostedBy(shell)
    // Set anew for each shell, so that an operation which sends nothing leaves "-" instead of the
    // previous shell's text.
    sent = '-'
    const result = call(...args)
    // The returned `methods` must be the action really called: "download_app({@})" gives
    // "download_app", although the operation is named downloadApp. When nothing was sent, the
    // operation returns undefined.
    expect(result).toEqual(sent === '-' ? undefined : { methods: sent.split('(')[0], result: 'answer' })
    return sent
  })
  expect(seen).toEqual(texts.length === 1 ? shells.map(() => texts[0]) : texts)
})

test('without a shell nothing is sent', () => {
  localStore.set('phoneModel', 'unKnow')
  // Android's bridge is present and still nothing may be sent: the stored model decides, not the
  // objects found on the page. The result is null here, unlike the false for a known shell that
  // can't carry out the action.
  vi.stubGlobal('window', pages.Android)
  expect(nativeBridge.getVersion()).toEqual({ methods: 'getVersion', result: null })
  expect(nativeBridge.refreshWidgetCard()).toBeUndefined()
  expect(sent).toBe('')
})

test('the shell stays known after everything stored was cleared', () => {
  hostedBy('Android')
  // After the clear only the store can still name the shell; without it the bridge would take the
  // page for a plain browser.
  useAppStore().setPhoneModel('Android')
  localStorage.clear()
  nativeBridge.getVersion()
  expect(sent).toBe('getVersion()')
})

// A missing bridge object gives false rather than an exception, on all four.
test.each(shells)('%s without its bridge answers false', (shell) => {
  hostedBy(shell, {})
  expect(nativeBridge.getVersion().result).toBe(false)
})

// Android and iOS call the entry unchecked, so a missing one throws, and callers that must not
// fail go through `attempt`. OpenHarmony tests for a function first and answers false.
test('an action that the shell lacks raises an error on Android and iOS', () => {
  hostedBy('Android', { AndroidWebView: {} })
  expect(() => nativeBridge.jumpToComments()).toThrow()
  hostedBy('IOS', { webkit: { messageHandlers: {} } })
  expect(() => nativeBridge.jumpToComments()).toThrow()
  hostedBy('OpenHarmony', { jsObject: {} })
  expect(nativeBridge.jumpToComments().result).toBe(false)
})

test("a callback of the page is not taken for HarmonyOS's action of the same name", () => {
  // HarmonyOS actions are looked up on the page by name and run through `call`. A function of the
  // page has a `call` method too, so without a distinction the bridge would run the page's own
  // callback and take its return value for the shell's answer.
  const page = { getWebVersion: vi.fn() }
  hostedBy('HOM', page)
  expect(nativeBridge.getWebVersion({ webAction: 'getWebVersion', getWebVersion: '1' }).result).toBe(false)
  expect(page.getWebVersion).not.toHaveBeenCalled()
})
