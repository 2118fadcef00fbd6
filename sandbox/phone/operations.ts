/*
 * Translates the differently named actions of four shells into shared operations on one simulated
 * device. The table at the end gives each operation its names per shell and, where the phone has
 * something to do, a function that takes the call, reads the payload in that shell's form and
 * works on the device. What comes back is an answer that says which way a value travels (at once,
 * by promise or by callback) and holds a function for the value, so that work inside it waits
 * until that function is called. The types at the end compare the table with the application's
 * contract at compile time.
 */
import type { DirectActions, NativeAction, NativeCallbacks, ShellName } from '../../src/contract/native.ts'
import type { Answer, AnswerPlan } from './answers.ts'
import { ean13 } from './barCode.ts'
import type { Device } from './device.ts'
import { fieldsOf, listOf } from './entries.ts'

/** One action as it reached the shell. */
export interface Call {
  /**
   * Operations change this object in place, so what one call leaves in its settings or lists is
   * what the next call finds.
   */
  device: Device
  shell: ShellName
  /** the action's name on this shell */
  action: string
  /** read from its JSON text; undefined: called without an argument */
  payload: unknown
  /**
   * The moment that counts as the present for the whole call: reminders compute their next time
   * from it, and alarms choose between today and tomorrow by it.
   */
  now: Date
}

/** The last one takes a bare number, and no JSON text. */
type Action = NativeAction | keyof DirectActions | 'addWidgetToAndroid'
/** "name()" is called without an argument, every other action with JSON text. */
type Name = Action | `${Action}()`

export interface Operation {
  /** what it is called on each shell that has it */
  names: Partial<Record<ShellName, Name | Name[]>>
  /** Does what was asked. Without it the action is only noted. */
  run?: (call: Call) => Answer | void
}

/**
 * The type parameter keeps the name as a literal, which the check of the contract at the end
 * needs. Where one shell differs, the table spreads the result and overrides that key, as with
 * `takePhoto` on Android.
 */
const everywhere = <Same extends Action>(name: Same) => ({ Android: name, IOS: name, HOM: name, OpenHarmony: name })
/** Actions that say no more than their name. */
const bare = <Same extends Action>(name: Same) =>
  ({ Android: `${name}()`, IOS: name, HOM: name, OpenHarmony: `${name}()` }) as const

/**
 * The value is worked out before this is called, so the answer holds the state as it was when the
 * operation ran. `callback` below takes a function instead and reads the state only when that is
 * called.
 */
const atOnce = (value: unknown): Answer => ({ way: 'atOnce', value: () => value })
const promise = (value: unknown): Answer => ({ way: 'promise', value: () => value })
const callback = <Receiver extends keyof NativeCallbacks>(
  name: Receiver,
  value: () => Parameters<NativeCallbacks[Receiver]>[0],
): Answer => ({ way: 'callback', callback: name, value })

/** Refusals stay plain words. */
const json = (value: unknown) => (typeof value === 'string' ? value : JSON.stringify(value))

/** The list inside a payload: OpenHarmony is handed the list alone. */
function listIn({ shell, payload }: Call, ...names: string[]): unknown[] {
  // There are no field names to look for here, so the names passed in matter only to the other
  // shells. Whatever is not a list throws `Unreadable` on both paths.
  if (shell === 'OpenHarmony') return listOf(payload, 'the payload')
  const sent = fieldsOf(payload)
  return listOf(sent[names.find((name) => name in sent) ?? ''], names.join(' or '))
}

/** What the phone makes of the entries that it is asked for. */
const halved = (entries: unknown[], { half }: AnswerPlan = {}) =>
  half ? entries.slice(0, entries.length / 2) : entries

/** The text that goes with an action: OpenHarmony is handed the text alone. */
const textIn = ({ shell, payload, action }: Call): string =>
  String(shell === 'OpenHarmony' ? payload : fieldsOf(payload)[action])

function addCalendar(call: Call): Answer {
  const { device, shell } = call
  const entries = listIn(call, 'calendarData')
  // iOS is let through because its refusal travels by the callback too: `addToCalendar` then
  // returns "noPermission" itself. The list is read before this check, so an unreadable payload
  // throws even where the calendar is closed.
  if (!device.settings.calendarAllowed && shell !== 'IOS') return atOnce('noPermission')
  return callback('addCalendarResult', () => {
    // Nothing enters the calendar until this function runs. With `half` set in the plan, 5 entries
    // become 2, since `slice` drops the fraction of 2.5, and a single entry becomes none; the
    // answer then names only those that were added.
    const answer = device.addToCalendar(halved(entries, device.answers.addCalendar))
    return shell === 'HOM' ? json(answer) : answer
  })
}

function addLocalReminder(call: Call): Answer {
  const { device, shell, action } = call
  // The key of the list differs by shell, even in the case of one letter between Android and iOS.
  // For OpenHarmony the key goes unused, because `listIn` takes the payload itself.
  const list = { Android: 'localhostData', IOS: 'localHostData', HOM: 'data', OpenHarmony: 'data' }[shell]
  const entries = listIn(call, list)
  return {
    way: shell === 'HOM' ? 'atOnce' : shell === 'OpenHarmony' ? 'promise' : 'callback',
    callback: `${action}Result` as 'addNotificationResult',
    // The device takes all entries or none: with 28 reminders held and a limit of 30, 3 more give
    // "error" and leave the 28 as they are. `json` passes such a word on without quotes, while a
    // list becomes JSON text.
    value: () => {
      const answer = device.addReminders(halved(entries, device.answers.addLocalReminder))
      return shell === 'HOM' || shell === 'Android' ? json(answer) : answer
    },
  }
}

function queryLocalReminders({ device, shell, now }: Call): Answer {
  // The list is taken when the call runs, also for iOS, so reminders added before the callback is
  // answered are not in it.
  const list = device.listReminders(now)
  if (shell === 'HOM') return atOnce(json(list))
  if (shell === 'IOS') return callback('getDSVNotificationResult', () => ({ notifications: list }))
  return { ...promise(list), callback: 'getDSVNotificationResult', both: true }
}

function capturePhoto({ device, shell }: Call): Answer | void {
  // A forbidden camera gives no answer at all, unlike the scanner, which reports the refusal as a
  // text.
  if (!device.settings.cameraAllowed) return
  return callback('takePhotoResult', () => {
    const picture = device.settings.photo || drawPhoto(device.settings.barCode)
    // Cuts a data address down to what follows its first comma: "data:image/png;base64,AAAA"
    // becomes "AAAA". Without a comma `indexOf` gives -1, the cut starts at 0 and the text stays
    // whole.
    const base64 = picture.slice(picture.indexOf(',') + 1)
    return shell === 'Android' ? `"${base64}"` : shell === 'IOS' ? { Image: base64 } : picture
  })
}

/** A box of medicine on a table, different each time but for its bar code: the one that the scanner reads. */
function drawPhoto(barCode: string): string {
  const canvas = document.createElement('canvas')
  canvas.width = 960
  canvas.height = 720
  const pen = canvas.getContext('2d')!
  const hue = Math.floor(Math.random() * 360)
  pen.fillStyle = '#e9e2d5'
  pen.fillRect(0, 0, 960, 720)
  pen.fillStyle = `hsl(${hue} 55% 45%)`
  pen.fillRect(180, 120, 600, 480)
  pen.fillStyle = '#fff'
  pen.fillRect(180, 220, 600, 320)
  pen.fillStyle = '#333'
  pen.font = '56px sans-serif'
  pen.textAlign = 'center'
  pen.fillText('模拟照片', 480, 300)
  // Each module is 4 pixels wide. The 95 modules of an EAN-13 take 380 pixels, from 290 to 670,
  // which centres the code on 480 like the text above it.
  for (const [place, module] of [...ean13(barCode)].entries())
    if (module === '1') pen.fillRect(290 + place * 4, 340, 4, 160)
  return canvas.toDataURL('image/png')
}

function getVersion({ device, shell }: Call): Answer {
  const { version, newerVersion } = device.settings
  const answer = { type: 2, update: newerVersion ? 'yes' : 'no', IOSAPPVersion: version }
  // iOS uses the same callback for its list of reminders; the two messages differ only in their
  // fields. The other shells get the bare version and learn nothing of an update.
  return shell === 'IOS' ? callback('getDSVNotificationResult', () => answer) : atOnce(version)
}

function haveNotificationsPermission({ device, shell }: Call): Answer {
  // One yes or no in three forms: a record with a message for iOS, the text "true" or "false" for
  // HOM, a boolean for the rest.
  const say = (granted: boolean) => {
    if (shell === 'IOS') return { message: granted ? '有权限' : '没有权限' }
    return shell === 'HOM' ? String(granted) : granted
  }
  const way = shell === 'IOS' ? 'callback' : shell === 'OpenHarmony' ? 'promise' : 'atOnce'
  const value = () => say(device.settings.notifications === 'granted')
  return { way, callback: 'getNotificationsPermission', value, denied: say(false) }
}

function requestNotificationsPermission({ device, shell }: Call): Answer | void {
  // Has to come before the answer below, which reports the state after the request. "denied" stays
  // as it is, and shells other than OpenHarmony get no answer here.
  if (device.settings.notifications === 'unasked') device.settings.notifications = 'granted'
  if (shell === 'OpenHarmony') return promise(device.settings.notifications === 'granted')
}

function ringGet({ device, shell }: Call): Answer {
  const { ring } = device.settings
  if (shell === 'IOS') return callback('ringGetResulte', () => ring)
  return shell === 'OpenHarmony' ? promise(ring) : atOnce(ring)
}

function getDeviceInfo({ device, shell }: Call): Answer {
  const info = device.settings.device
  if (shell === 'IOS') return callback('getDSVDevicesInfoResult', () => info)
  return atOnce(shell === 'OpenHarmony' ? info : json(info))
}

function nfcWrite({ device, shell, payload }: Call): Answer {
  return callback('nfcWriteResult', () => {
    // The tag is written when the callback's value is made, not when the action arrives.
    device.settings.tag = String(payload)
    const result = { code: '0', msg: '写入成功' }
    return shell === 'Android' ? result : { message: json(result) }
  })
}

/** Every action of the four shells, by what it does. */
export const operations = {
  addCalendar: { names: everywhere('addCalendar'), run: addCalendar },
  deleteCalendar: {
    names: everywhere('deleteCalendar'),
    // The device compares ids as texts, so numbers and texts both match, and an id that it does
    // not hold is passed over.
    run: (call) =>
      call.device.removeFromCalendar(listIn(call, call.shell === 'Android' ? 'calendarId' : 'calendarIds')),
  },
  addLocalReminder: {
    names: {
      Android: 'addNotification',
      IOS: 'addNotification',
      HOM: 'addSystemReminder',
      OpenHarmony: ['addSystemReminder', 'addWeeklySystemReminder'],
    },
    run: addLocalReminder,
  },
  deleteLocalReminder: {
    names: {
      Android: 'deleteNotification',
      IOS: 'deleteNotification',
      HOM: 'deleteSystemReminder',
      OpenHarmony: 'deleteSystemReminder',
    },
    run: (call) => call.device.removeReminders(listIn(call, call.shell === 'IOS' ? 'localhostIds' : 'id')),
  },
  queryLocalReminders: {
    names: { IOS: 'getNotification', HOM: 'querySystemReminder', OpenHarmony: 'querySystemReminder()' },
    run: queryLocalReminders,
  },
  addAlarm: {
    names: everywhere('addAlarm'),
    // An alarm for 08:00 that arrives at 09:30 first rings tomorrow. All entries are read before
    // one is stored, so a single unreadable entry keeps the whole list out.
    run: ({ device, payload, now }) => device.addAlarms(listOf(fieldsOf(payload).alarmData, 'alarmData'), now),
  },

  capturePhoto: { names: { ...everywhere('photograph'), Android: 'takePhoto' }, run: capturePhoto },
  imageIdentify: {
    names: everywhere('imageIdentify'),
    run: ({ device, shell }) =>
      callback('imageIdentifyResult', () => {
        // `JSON.stringify` writes a line break as a backslash and an "n"; the replacement puts the
        // real break back. The text therefore is not strict JSON once a field has several lines,
        // and `JSON.parse` refuses it as it stands.
        const { recognition } = device.settings
        // The texts of a box arrive with their line breaks as they are.
        return shell === 'IOS' ? recognition : json(recognition).replaceAll(String.raw`\n`, '\n')
      }),
  },
  openBarCodeScanner: {
    names: { ...everywhere('scanCode'), IOS: 'getBarCode' },
    run: ({ device: { settings }, shell }) => ({
      way: 'callback',
      callback: shell === 'IOS' ? 'getBarCodeResulte' : 'scanCodeResult',
      // A refusal comes through the same callback as a code, so the receiver can tell them apart
      // only by the text.
      value: () => (settings.cameraAllowed ? settings.barCode : '没有权限'),
      denied: '没有权限',
    }),
  },
  nfcWrite: { names: everywhere('nfcWrite'), run: nfcWrite },

  getNativeToken: {
    names: { Android: 'getDosivaToken()', IOS: 'getCrmToken', HOM: 'getDosivaToken', OpenHarmony: 'getDosivaToken()' },
    run: ({ device: { settings }, shell }) =>
      shell === 'IOS' ? callback('getCrmTokenCallback', () => ({ Token: settings.token })) : atOnce(settings.token),
  },
  loginToken: {
    names: everywhere('loginToken'),
    // `void` drops the value of the assignment, because `run` may return only an answer or
    // nothing.
    run: (call) => void (call.device.settings.token = textIn(call)),
  },
  logout: {
    names: { ...everywhere('logout'), OpenHarmony: 'logout()' },
    run: ({ device }) => void (device.settings.token = ''),
  },
  huaweiLogin: {
    names: { ...everywhere('huaweiLogin'), OpenHarmony: 'huaweiLogin()' },
    // A null account stands for a user who turned back and gives the plain word "error" in place
    // of JSON text.
    run: ({ device: { settings } }) =>
      callback('huaweiLoginResult', () => (settings.huaweiAccount ? json(settings.huaweiAccount) : 'error')),
  },
  saveConvertId: { names: everywhere('saveConvertId') },

  getVersion: { names: bare('getVersion'), run: getVersion },
  getWebVersion: { names: everywhere('getWebVersion') },
  getDeviceInfo: { names: bare('getDeviceInfo'), run: getDeviceInfo },
  statusBarHight: {
    names: everywhere('statusBarHight'),
    run: ({ shell }) => (shell === 'IOS' ? callback('statusBarHight', () => 47) : atOnce(32)),
  },
  haveNotificationsPermission: { names: bare('haveNotificationsPermission'), run: haveNotificationsPermission },
  requestNotificationsPermission: {
    names: bare('requestNotificationsPermission'),
    run: requestNotificationsPermission,
  },
  jumpPermissionSettings: { names: bare('jumpPermissionSettings') },

  ringGet: { names: { ...everywhere('ringGet'), OpenHarmony: 'ringGet()' }, run: ringGet },
  openRingSetting: { names: { ...everywhere('ringSetting'), OpenHarmony: 'ringSetting()' } },
  applyMedicineRing: {
    names: { OpenHarmony: 'applyMedicineRing' },
    run: ({ device, payload }) => {
      // `ringGet` reads this same setting, so the new ring shows in its next answer.
      device.settings.ring = String(fieldsOf(payload).name)
      return promise(true)
    },
  },
  shortSoundPlay: { names: { OpenHarmony: 'shortSoundPlay' } },
  vibrator: { names: everywhere('vibrator') },

  reloadWebView: { names: everywhere('reload'), run: () => void setTimeout(() => location.reload()) },
  openFeedback: {
    names: { Android: 'startFeedback', IOS: 'tuXiaoChao', HOM: 'feedback', OpenHarmony: 'feedback' },
  },
  openAppMarket: {
    names: { Android: 'openAppStore()', IOS: 'jumpMarket', HOM: 'jumpMarket', OpenHarmony: 'jumpMarket()' },
  },
  jumpToComments: { names: everywhere('jumpToComments') },
  downloadApp: { names: { ...bare('downloadApp'), HOM: 'download_app' } },
  openWebview: { names: everywhere('openWebview') },
  openWechat: {
    names: { Android: 'jumpWechat()', IOS: 'jumpWechatKWZ', HOM: 'jumpWeChat', OpenHarmony: 'jumpWechat()' },
  },
  sharePicture: {
    names: { Android: 'wxShareImage', IOS: 'wxShareImage', HOM: 'shareImage', OpenHarmony: 'shareImage' },
  },
  openWidgetCardListPage: { names: bare('openWidgetCardListPage') },
  refreshWidgetCard: {
    names: { Android: ['refreshCardData()', 'refreshWaterWidget()'], HOM: 'updateCard', OpenHarmony: 'updateCard()' },
  },
  addWidgetToAndroid: { names: { Android: 'addWidgetToAndroid' } },
  setPasswordDefend: { names: { OpenHarmony: 'setPasswordDefend()' } },
  cancelPasswordDefend: { names: { OpenHarmony: 'cancelPasswordDefend()' } },
  clearPageList: { names: { OpenHarmony: 'clearPageList()' } },
  comeback: { names: { OpenHarmony: 'comeback' } },
  test: { names: { OpenHarmony: 'test()' }, run: () => atOnce('sandbox') },

  getSchemeParamesCallback: {
    names: { Android: 'getSchemeParamesCallback()', HOM: 'getSchemeParamesCallback' },
    // Reading does not use the link up: the same one comes back until `clearSchemeParames` sets it
    // to null, and from then on the answer is an empty text.
    run: ({ device: { settings } }) => atOnce(settings.link ? json(settings.link) : ''),
  },
  clearSchemeParames: {
    names: { Android: 'clearSchemeParames()', HOM: 'clearSchemeParames' },
    run: ({ device }) => void (device.settings.link = null),
  },

  getSystem: { names: { HOM: 'getSystem' }, run: () => atOnce('HarmonyOS') },
  exitsApp: { names: { HOM: 'exitsApp' } },
  isApp: { names: { HOM: 'isApp' }, run: ({ device }) => atOnce(device.settings.isApp) },
  setStatusBarColor: { names: { HOM: 'setStatusBarColor' } },
  saveShareImage: { names: { HOM: 'saveShareImage' } },
  shareApp: { names: { HOM: 'shareApp' } },
  setJump: { names: { HOM: 'setJump' } },
  jumpDrink: { names: { HOM: 'jumpDrink' } },
  jumpNucleicAcids: { names: { HOM: 'jumpNucleicAcids' } },
  drinkSettingDone: { names: { HOM: 'drinkSettingDone' } },
} satisfies Record<string, Operation>

/**
 * `satisfies` checks the table without widening it, so this is the union of the actual keys and
 * not just `string`.
 */
export type OperationName = keyof typeof operations

/**
 * Flattens lists of names and strips the call marks: `refreshCardData()` counts as
 * `refreshCardData`, the form in which the contract's actions are written.
 */
type Plain<Names> = Names extends readonly (infer Each)[] ? Plain<Each> : Names extends `${infer Bare}()` ? Bare : Names
type ValueOf<Table> = Table[keyof Table]
/**
 * Gathers the plain names from all operations and shells. An action absent from this union becomes
 * a required key of `missing`, which the empty object cannot satisfy.
 */
type Offered = ValueOf<{ [Each in OperationName]: Plain<ValueOf<(typeof operations)[Each]['names']>> }>
/** Breaks the build when the contract names an action that no shell offers here. */
export const missing: Record<Exclude<Action, Offered>, never> = {}
