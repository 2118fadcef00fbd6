import type { Id } from './core.ts'

/**
 * The form of everything that crosses the border to the native shell: the actions that the application calls,
 * what the shell answers, and the global functions through which the shell calls back.
 * The bridge and the sandbox's phone are typed by the same tables.
 */

export type ShellName = 'Android' | 'IOS' | 'HOM' | 'OpenHarmony'
/** The native shell that hosts the page, "unKnow" in a plain browser. */
export type PhoneModel = ShellName | 'unKnow'

/** What a bridge call returns. */
export interface BridgeResult<Answer = unknown> {
  /** the action that was sent */
  methods: string
  /** the shell's answer, on OpenHarmony often a promise; false: the shell lacks the action; null: there is no shell */
  result: Answer | Promise<Answer> | false | null
}

/** Parts of a date: two-digit texts, on iOS numbers. */
export type DatePart = string | number

/** The fields that a caller sends along with every entry. They replace fields of the same name. */
export interface EntryOptions {
  /** first day, YYYY-MM-DD; without it the entry starts today */
  remindTime?: string
  drugName?: string
  /** one dose for every take time, or one for each, joined by ";" */
  dose?: string | number | null
  unit?: string | null
  title?: string
  description?: string
  /** comes back in the answer; "-1" when the caller gives none */
  id?: Id
  /** end of a medicine's shelf life; on iOS the moment at which the recurrence ends */
  expirationDate?: string | null
  /** day of a re-visit */
  remindDate?: string
}

interface Recurrence {
  /** "FREQ=DAILY;INTERVAL=3;UNTIL=20250630T235959Z" */
  freq?: string
  /** the same without "FREQ=", its parts ended by "," or ";" */
  rule?: string
}

interface Start {
  year: DatePart
  month: DatePart
  day: DatePart
  hourOfDay: DatePart
  minute: DatePart
}

interface Span {
  startYear: DatePart
  startMonth: DatePart
  startDate: DatePart
  startHourOfDay: DatePart
  startMinute: DatePart
  endYear: DatePart
  endMonth: DatePart
  endDate: DatePart
  endHourOfDay: DatePart
  endMinute: DatePart
  /** minutes between the alert and the start */
  RemindersMinutes: 0
}

export interface CalendarEntry extends Start, Span, Recurrence, EntryOptions {
  /** dose and unit of this take time */
  dosageData: string | null
}

export interface CalendarPayload {
  webAction: 'addCalendar'
  calendarData: CalendarEntry[]
}

export interface LocalReminder extends Start, Partial<Span>, Recurrence, EntryOptions {
  /** notification slot; not on iOS */
  slotId?: 'Vorastel'
  hour?: DatePart
  date?: DatePart
  /** weekdays, "1" (Monday) to "7"; not on iOS, which gets an entry for each weekday */
  weeks?: string[]
  /** given instead of a recurrence */
  months?: DatePart[]
  days?: DatePart[]
  /** iOS: the alert sounds through silent mode */
  isEmergency?: boolean
}

export interface LocalReminderPayload {
  webAction: 'addNotification' | 'addSystemReminder' | 'addWeeklySystemReminder'
  /** Android reads the list under `localhostData`, iOS under `localHostData`. */
  data?: LocalReminder[]
  localhostData?: LocalReminder[]
  localHostData?: LocalReminder[]
}

export interface AlarmPayload {
  webAction: 'addAlarm'
  /** weekdays count from "1" (Sunday) to "7"; without them an alarm rings once */
  alarmData: { hourOfDay: DatePart; minute: DatePart; description: string; weeks?: (string | number)[] }[]
}

export type DeleteCalendarPayload =
  { webAction: 'deleteCalendar'; calendarIds: string[] } | { webAction: 'deleteCalendar'; calendarId: string[] }
export type DeleteLocalReminderPayload =
  { webAction: 'deleteSystemReminder'; id: string[] } | { webAction: 'deleteNotification'; localhostIds: string[] }

/** One calendar entry or local reminder that the shell has created. */
export interface CreatedEntry {
  /** the id that the entry was sent with */
  id?: Id
  calendarId?: Id
  /** a local reminder's native id on Android and iOS ... */
  localhostId?: Id
  /** ... and on HarmonyOS and OpenHarmony */
  reminderId?: Id
  /** "没有权限": the calendar may not be used */
  error?: string
}

/** The permission is missing, or nothing could be created (a phone holds 30 local reminders, with iOS 60). */
export type NativeRefusal = 'noPermission' | 'error'
export type CreationAnswer = NativeRefusal | CreatedEntry[]

/** A local reminder as the shell lists it. */
export interface ListedReminder {
  reminderId?: Id
  id?: Id
  title?: string
  content?: string
  description?: string
  drugName?: string
  name?: string
  /** when it rings next, in milliseconds or as a date-time ... */
  triggerTime?: number | string
  /** ... or the time of day alone */
  hour?: DatePart
  minute?: DatePart
  /** an earlier version of the app has made it, together with others */
  legacyBatch?: boolean | 'true' | 'false'
}

export interface FeedbackPayload {
  webAction: 'feedback'
  imgUrl: string
  /** empty for a visitor */
  nickname: string
  token: string | null
}

interface Action<Payload, Answer = unknown> {
  /** what the shell is handed, read from its JSON text; undefined: called without an argument */
  payload: Payload
  /** what the call returns */
  answer: Answer
}

/** Some shells want a plain action's name inside the payload, others no argument at all. */
type Plain = { webAction: string } | undefined

/** The actions behind `nativeBridge`, under the names that the shells give them. */
export interface NativeActions {
  huaweiLogin: Action<Plain>
  addCalendar: Action<CalendarPayload | CalendarEntry[]>
  deleteCalendar: Action<DeleteCalendarPayload | string[]>
  addNotification: Action<LocalReminderPayload>
  addSystemReminder: Action<LocalReminderPayload | LocalReminder[]>
  addWeeklySystemReminder: Action<LocalReminder[]>
  deleteNotification: Action<DeleteLocalReminderPayload>
  deleteSystemReminder: Action<DeleteLocalReminderPayload | string[]>
  addAlarm: Action<AlarmPayload>
  takePhoto: Action<{ description: string }>
  photograph: Action<{ webAction: 'photograph'; description: string } | string>
  imageIdentify: Action<{ webAction: 'imageIdentify'; token: string | null; imgType: ''; src: string }>
  reload: Action<Plain>
  startFeedback: Action<FeedbackPayload>
  tuXiaoChao: Action<FeedbackPayload>
  feedback: Action<FeedbackPayload>
  statusBarHight: Action<Record<never, never>>
  refreshCardData: Action<undefined>
  refreshWaterWidget: Action<undefined>
  updateCard: Action<Plain>
  loginToken: Action<{ webAction: 'loginToken'; loginToken: string } | string>
  saveConvertId: Action<{ webAction: 'saveConvertId'; saveConvertId: Id } | Id>
  logout: Action<Plain>
  getNotification: Action<Plain>
  querySystemReminder: Action<Plain, string | ListedReminder[] | { notifications: ListedReminder[] }>
  getVersion: Action<Plain, string>
  getWebVersion: Action<{ webAction: 'getWebVersion'; getWebVersion: string }>
  openAppStore: Action<undefined>
  jumpMarket: Action<Plain>
  getDosivaToken: Action<Plain, string>
  getCrmToken: Action<Plain>
  scanCode: Action<Plain>
  getBarCode: Action<Plain>
  jumpWechat: Action<undefined>
  jumpWechatKWZ: Action<Plain>
  jumpWeChat: Action<Plain>
  wxShareImage: Action<{ webAction: 'wxShareImage'; scene: 0 } & ({ base64: string } | { data: string })>
  shareImage: Action<{ webAction: 'shareImage'; fileName: 'imgbas64'; base64: string } | string>
  setPasswordDefend: Action<undefined>
  cancelPasswordDefend: Action<undefined>
  clearPageList: Action<undefined>
  shortSoundPlay: Action<string>
  haveNotificationsPermission: Action<Plain, boolean | string>
  jumpPermissionSettings: Action<Plain>
  requestNotificationsPermission: Action<Plain, boolean>
  ringSetting: Action<Plain>
  ringGet: Action<Plain, string>
  applyMedicineRing: Action<{ id: Id; name: string; url: string }, boolean>
  getDeviceInfo: Action<Plain, string | object>
  openWebview: Action<{ webAction: 'openWebview'; url: string }>
  vibrator: Action<{ webAction: 'vibrator'; duration?: number } | number>
  downloadApp: Action<Plain>
  download_app: Action<Plain>
  jumpToComments: Action<Plain>
  openWidgetCardListPage: Action<Plain>
  nfcWrite: Action<string>
  /** OpenHarmony, for tries by hand: leaves the page, and says something */
  comeback: Action<Plain>
  test: Action<undefined>
}
export type NativeAction = keyof NativeActions

/**
 * Actions sent past the bridge, each to an object of its name (the HarmonyOS way): the fields that go with `webAction`.
 * The shell answers at once.
 */
export interface DirectActions {
  /** "HarmonyOS" tells the system from Android */
  getSystem: {}
  exitsApp: {}
  getVersion: {}
  jumpNucleicAcids: {}
  setStatusBarColor: { color: string }
  /** JSON text of what the link that opened the app carried, empty without one */
  getSchemeParamesCallback: {}
  clearSchemeParames: {}
  /** the share picture, a data address */
  saveShareImage: { data: string }
  /** "true" or "false" */
  isApp: {}
  /** the phone's local reminders */
  querySystemReminder: {}
  drinkSettingDone: { action: 'complete' | 'cancel' }
  download_app: {}
  shareApp: {}
  jumpDrink: {}
  setJump: { jumpToPage: 0 | 1 }
}

/** The global functions that the shell calls, each installed by whoever waits for the answer. */
export interface NativeCallbacks {
  /** HarmonyOS sends JSON text */
  addCalendarResult: (answer: CreationAnswer | string) => void
  addNotificationResult: (answer: CreationAnswer | string) => void
  addSystemReminderResult: (answer: CreationAnswer | string) => void
  addWeeklySystemReminderResult: (answer: CreationAnswer | string) => void
  /** Android: Base64 text; iOS: a record that holds it; the others: the picture's address */
  takePhotoResult: (answer: string | { Image: string }) => void
  /** "error", or the recognised fields, also as JSON text */
  imageIdentifyResult: (answer: string | object) => void
  /** "error" or the account's profile as JSON text */
  huaweiLoginResult: (answer: string) => void
  /** The scanned code, or "没有权限". iOS calls the first, the others the second. */
  getBarCodeResulte: (code: string) => void
  scanCodeResult: (code: string) => void
  /** iOS: "有权限", "没有权限" or "没有重要" */
  getNotificationsPermission: (answer: { message: string }) => void
  /** iOS */
  ringGetResulte: (name: string) => void
  /** Android: `code` "0" means written; the others: the same as JSON text in `message` */
  nfcWriteResult: (answer: { code: string; msg: string } | { message: string }) => void
  /** iOS: the version of the installed app, or the list of local reminders */
  getDSVNotificationResult: (answer: unknown) => void
  /** iOS, to its message handler only */
  statusBarHight: (height: number) => void
  /** iOS */
  getDSVDevicesInfoResult: (info?: object) => void
  /** iOS */
  getCrmTokenCallback: (answer: { Token?: string }) => void
  /** iOS: what the link that opened the app carried */
  getSchemeParamesCallback: (answer: unknown) => void
  /** A route from an NFC tag or a home-screen card. */
  nfcJump: (path?: string) => void
  cardJump: (path: string) => void
  /** A dose was clocked in outside the page: on a home-screen card, on a watch. */
  clockInUpdate: () => void
  watchSync: () => void
  /** A photo was taken from the shell's own shortcut; "error": there is none. */
  takePhoto: (answer: unknown) => { success: 'success' }
  /** The card for a quick note was touched; JSON text with the `id` and `drugName` of its medicine. */
  record: (medicine?: string) => void
  getWebVersion: () => { version: string }
  /** The phone's Back key in the water settings, which the shell opens as a page of their own. */
  getOpenBack: () => void
  goEveryHealth: () => void
  goPrivacyPolicy: () => void
}
