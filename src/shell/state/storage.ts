import type { Id } from '@/contract/core.ts'
import type { DrinkClock } from '@/contract/drink.ts'
import type { PhoneModel } from '@/contract/native.ts'
import type { HeldEntries, NativeIds, OpenChange, Place } from '@/domain/heldEntries.ts'
import type { CourseDraft } from '@/domain/courseDraft.ts'
import type { TzAdapter } from '@/domain/tzAdapter.ts'
import { KeyedStore } from './keyedStore.ts'

/**
 * Everything that outlives a screen, in two stores: `localStore` outlives the run, `sessionFlags` ends with it.
 * The tables below name every key, so that a flag by which one screen tells another can be found here.
 * Values are texts. Keys of the JSON tables are read with `readJson` and written with `writeJson`.
 * Nothing here ever throws, see `keyedStore.ts`. When another person logs in, everything goes that `stays` below does
 * not name: a new key that belongs to the phone and not to its user is added there.
 */

/** `localStore`: plain texts. */
export interface LocalTexts {
  /** login token; "undefined" counts as missing */
  token: string
  /** phone number of a registered account */
  phone: string
  /** "Y" while a registered account is in use */
  loginCheckFlag: 'Y'
  /** id of the registered account */
  loginUser: string
  /** id of the visitor account */
  noLoginId: string
  /** id of the account that everything else here belongs to, see `enterAccount.ts` */
  accountInUse: string
  headImgUrl: string
  userName: string
  accountNumberId: string
  /** id of the Huawei account that the login came from */
  huaweiId: string
  /** the device description that requests carry, opaque */
  userAgent: string
  phoneModel: PhoneModel

  /** "true": the start decision was taken */
  isGuide: string
  isViewSelect: string
  /** sort mode, member, view of the home screen, joined by "," */
  screenType: string
  /** name of the member in `screenType`, whose place there differs from day to day */
  screenMember: string
  /** "1": a stored order by creation time was really chosen */
  screenSortMigrated: '1'
  /** what changed, for screens that are kept alive: written and read through `tellScreens.ts` only */
  isReminder: 'true' | 'false'
  isVirtual: 'true' | 'false'
  isRecord: 'true' | 'false'
  findRefresh: 'true' | 'false'
  /** the day that the home screen opens when its reminders have changed */
  remindTime: string
  /** day on which this phone's entries were last compared with the records */
  entriesFollowedOn: string
  /** "Y": the registered account is new to this phone, which does not remind of anything yet */
  entriesToMake: 'Y'
  /** "Y": the application was installed anew, and the phone's own reminders went with the old one */
  remindersToRenew: 'Y'
  /** "Y" or "N": what another phone has put into its calendar goes into this one's as well; missing: not asked yet */
  calendarCopies: 'Y' | 'N'
  /** "true": the explanation of the automatic clock-in need not be shown again */
  isOnlyAuto: string
  /** how far the home screen was scrolled when a detail screen opened over it */
  thisScrollTop: string
  /** day on which the home screen was last shown, as `Date.toDateString` writes it */
  lastVisitDate: string
  /** "1": the shell was given the token once */
  loginTokenCount: '1'
  /** "1": the account is known to have its notification switches; every login forgets it */
  initSwitch: '1'
  /** tab on which the medicine chest opens: "0" all, "-1" pending, else a chest's id */
  medicineIndex: string
  /** "yes" or "no": a newer app exists */
  updateVersion: string
  /** id of the reminder whose details are shown: a note written there is about that reminder */
  remindDetails: string
  /** "true": elder mode is on */
  miniRemind: string
  /** day on which elder mode was last opened */
  miniRemindTime: string
  /** "true": the rating pop-up was asked for once */
  isDianZanPopUp: string
  /** "1": calendar entries may be made again on this device without asking */
  isauth: '1'
  /** settings: the animation after the day's last dose (missing: off), and the page on which the shell opens (missing: on) */
  isClockStatus: 'true' | 'false'
  isSwitch: 'true' | 'false'

  /** Monday of the last weekly report that was read */
  weeklyReportReadWeek: string
  /** the mascot's last day and sentence */
  currenTime: string
  randomIndex: string
  /** "1": the medicine chest was shown since it was created */
  firstOperate: '1'
  /** where lists were scrolled when a deeper screen opened over them */
  flagsScrollPosition: string
  findScrollTop: string
  accountScrollPosition: string
  'routeScrollRestore:default': string
  /** "1" or "true": hints that need not be shown again */
  settledFoldHintClosed: '1'
  /** the difference between phone and reminders for which the home screen need not tell of it again */
  timeNoticeClosed: string
  cateSideGuideShown: '1'
  timelineIntroSeen: '1'
  trendGestureGuideShown: '1'
  noTip: 'true'

  // Left by earlier versions, only ever removed
  medicineId: string
  selectMember: string
  nfcResult: string
  calCardOrder: string
  calCardHidden: string
  dataList: string

  // Choices and caches of screens, emptied at every start
  /** range of the reminder records: "0", "1", "3", "6" or "time" */
  activeTime: string
  caseTime: string
  list: string
  randomList: string
  caseAllList: string

  /** skin of the home screen, and the copy that earlier versions read */
  homeSkin: string
  homeTheme: string
  /** the accent chosen last, whatever the skin */
  homeAccent: string
  /** "1" or "0": the display modes as earlier versions kept them */
  homeDark: string
  homeClassicDark: string
  homeDarkAuto: string
  /** the user's own words in the home header */
  homeHeaderText: string
  /** "0": doses that were taken keep their place in the list */
  homeFoldClocked: string
}

/** `localStore`: JSON. A value that can't be read counts as missing. */
export interface LocalRecords {
  /** filter of the reminder records, emptied at every start */
  recordList: { isCreateTime?: unknown; timeDate?: unknown; isStatus?: unknown }
  /** filter of the case list; an older form holds `timeDate` */
  caseList: object
  /** view and order of the medicine chest */
  setStatus: { isView: boolean; isSort: number; isContent: number }
  /** categories of the medicine chest that are hidden, and their order: ids as texts */
  cateHideIds: string[]
  cateSortOrder: string[]
  /** cards of the health calendar: their order, and those that are hidden */
  calCardOrderV2: string[]
  calCardHiddenV2: string[]
  /** words searched for in the medicine chest and in the knowledge, newest first */
  medicineHistoryRecord: string[]
  historyRecord: string[]
  /** the sentences that the home screen has shown this week */
  homeHealingWeek: { date: string; index: number }[]
  /** invitation that the screen of its kind still has to ask about */
  inviteResult: InviteResult
  voiceSet: { waterVoice?: boolean; clockVoice?: boolean }
  /** the user's own colours for days: 1 all taken, 2 some, 3 none */
  statusColorMap: Partial<Record<0 | 1 | 2 | 3, string>>
  /** accent by skin */
  homeAccentMap: object
  /** light, dark or auto by skin */
  homeDisplayMode: object
  /** nightly range of the automatic dark mode, in minutes of the day */
  homeDarkAutoRange: object
  /** take times moved to another time zone; missing: never */
  tzAdapterState: TzAdapter
  /** what this phone has made for each record, and new entries of which nobody knows yet whether they are stored */
  heldEntries: HeldEntries[]
  openEntries: OpenChange[]
  /** reminders that a log-out has taken out of this phone's calendar, until their records say so, see `copies.ts` */
  calendarLeft: { id?: Id; calendarId: string }[]
  /** plans that others have made for the user, see `tellEnded.ts` */
  plansByOthers: PlanByOther[]
  /** reminders that the server pushes since this phone had to give up its own, see `tellPushed.ts` */
  pushedNow: Id[]
  /** native ids of entries that are no longer wanted, and that the shell has not removed yet */
  entriesToRemove: NativeIds
  /** titles of the entries that the phone is making, by place: after a reload nobody learns their ids */
  askedOfPhone: Partial<Record<Place, string[]>>
  /** reminders whose take times were being changed, see `takeTimeHistory.ts` */
  changedTakeTimes: { id: Id; since: number }[]
  /** a dose that was taken, and is still to be ticked off, see `unfinishedDose.ts` */
  unfinishedDose: UnfinishedDose
  /** new records that were sent and not answered, see `createOnce.ts` */
  unansweredCreations: { path: string; body: string; sentAt: number }[]
  /** titles of forms that were left while they were being saved, see `leftSaves.ts` */
  leftSaves: string[]
  /** keys of pictures in the public bucket that are still to be removed, see `publicPictures.ts` */
  publicPictures: string[]
  /** a cup of water that was sent and not answered, see `useCups.ts` */
  unansweredCup: Pick<DrinkClock, 'drinkId' | 'clockDate' | 'clockTime'>
  /** treatment courses that were sent and not answered, by the id of the stored course; the new one has none */
  courseDrafts: Record<string, CourseDraft>
  /** the reminder made last, for the words of the home screen's mascot */
  ipParams: { medicineName: string; relationName: string; isOneself: 0 | 1 }
  /** accounts whose password this device remembers, enciphered */
  userList: { userName?: string; phone: string; password: string }[]
  /** the view in which each case opens, and the template last seen for it, by case id */
  caseDefaultView: Record<string, unknown>
  caseSkinModel: Record<string, unknown>
  /** unsaved notes of the home screen, the notebook, the case list, the case screens and the reminder details */
  noteDraftRemindMeds: NoteDraft
  noteDraftRandomNote: NoteDraft
  noteDraftMedicalRecord: NoteDraft
  noteDraftRecord: NoteDraft
  noteDraftRemindDetail: NoteDraft
  /** addresses of pictures that were fetched, emptied at every start */
  image_cache_map: Record<string, unknown>
  /** the phone or account number that a member was last asked to link, by member id */
  memberPhones: Record<string, string>
  /** whom a reminder is about to be shared with: account ids, and the same accounts in the same order */
  selectUser: Id[]
  userItems: ShareChoice[]
}

/** `localStore`: keys that carry an account's or a record's id. */
export interface LocalRecordsById {
  /** ids of the indicators that the user has put first in a case, in his order */
  dsv_case_metric_pins_v1_: string[]
  /** what waits for its account, by account id: see `putAside` */
  putAside_: Partial<Record<(typeof putAside)[number], unknown>>
  /** whether the home screen may show the plant, by account id */
  plantShowOnHomePage_: boolean
  /** by account id */
  todayPlantClockIn_: { date: string; isAllCompleted: boolean; view: 'plant' | 'list'; plantData?: unknown }
}

/** `sessionFlags`: plain texts. */
export interface SessionTexts {
  /** "Y" from an in-app navigation until the guard has decided on it */
  stopRouter: string
  /** "Y" after a log-out in this run */
  noLogin: string
  /** "Y" while a registered user's login has expired: elder mode lets him log in */
  loginExpired: 'Y'
  /** the screen from which the indicators were opened */
  flagsFromPage: string
  /** phone number with which a visitor has registered in this run */
  registeredPhone: string
  /** "Y" while a visitor login is under way */
  visitorLogin: string
  shareImageBase64InitDone: string
  /** when the page was last loaded anew because a newer app was published */
  pageRenewed: string
  /** purpose chosen in the welcome guide, "0" to "3" */
  onboardScene: string
  /** where the tour for newcomers is, whom it is for, and the child that it has added */
  selfRemindGuideStep: string
  selfRemindGuideAudience: string
  onboardChildId: string
  /** id of the member whose account was last asked to be linked */
  pendingLinkTakeUser: string
  /** id of the member whose permissions open again when the members are shown next, or empty */
  reopenCoopDrawer: string
  /** "1": the backend has a recycle bin */
  recycleApiAvailable: '1'
  /** id of the reminder whose medicine was edited, to select it again */
  ckMedSel: string
}

/** `sessionFlags`: JSON. */
export interface SessionRecords {
  /** the reminder share sheet as it was when the choice of accounts was opened */
  shareFormBackup: { type: -1 | 0 | 1; isEdit: boolean; userCategory: 1 | 2 }
}

/** An account chosen to share a reminder with. */
export interface ShareChoice {
  userId: Id
  /** is told at each take time */
  isPush: boolean
  name: string
  nickName?: string
  userName?: string
}

/** A dose that was taken, whatever the backend holds at the moment. */
export interface UnfinishedDose {
  remindId: number
  clockDate: string
  clockTime: string
  amount?: string | number
  /** when it was taken */
  createTime: string
  /** when its change began */
  at: number
}

/** What the user had written when the note editor closed. */
export interface NoteDraft {
  type: string
  /** mark-up */
  content: string
  selectTime: string
  /** picture keys, each followed by "," */
  recordPhoto: string
}

/** It runs, or ran when its maker took it away (`isGone`) and the user does not know of that yet. */
export interface PlanByOther {
  id: Id
  medicineName: string
  remindTimeEnd: string | undefined
  isGone?: boolean
}

/** What an invitation link or a shared record brings along. */
export interface InviteResult {
  type: 'remind' | 'takeUser' | 'chest' | 'case' | (string & {})
  /** id of the invited share, member, chest or case */
  chesetId: Id
  createBy: Id
  /** URL-encoded, as `username` */
  name: string
  username: string
}

/** What stays when another person logs in: the phone's own keys, and the login itself, which is written anew. */
export const stays = {
  local: [
    'token',
    'phone',
    'loginCheckFlag',
    'loginUser',
    'noLoginId',
    'accountInUse',
    'headImgUrl',
    'huaweiId',
    'userList',
    'userAgent',
    'phoneModel',
    'updateVersion',
    'loginTokenCount',
    'isauth',
    'isGuide',
    'isDianZanPopUp',
    'isSwitch',
    'miniRemind',
    'miniRemindTime',
    'voiceSet',
    'statusColorMap',
    'inviteResult',
    'heldEntries',
    'openEntries',
    'askedOfPhone',
    'entriesToRemove',
    'entriesFollowedOn',
    'entriesToMake',
    'remindersToRenew',
    'publicPictures',
    'homeSkin',
    'homeTheme',
    'homeAccent',
    'homeAccentMap',
    'homeDisplayMode',
    'homeDark',
    'homeClassicDark',
    'homeDarkAuto',
    'homeDarkAutoRange',
    'homeFoldClocked',
    'putAside_',
    'plantShowOnHomePage_',
    'todayPlantClockIn_',
  ] satisfies (keyof LocalTexts | keyof LocalRecords | keyof LocalRecordsById)[],
  session: [
    'stopRouter',
    'noLogin',
    'visitorLogin',
    'registeredPhone',
    'shareImageBase64InitDone',
    'pageRenewed',
    'onboardScene',
  ] satisfies (keyof SessionTexts)[],
}

/** What another person must neither see nor destroy: only its own account can go on with it. */
export const putAside = [
  'tzAdapterState',
  'unfinishedDose',
  'unansweredCreations',
  'changedTakeTimes',
  'courseDrafts',
  'calendarLeft',
] as const satisfies (keyof LocalRecords)[]

export const localStore = new KeyedStore<LocalTexts, LocalRecords, LocalRecordsById>(() => localStorage)
export const sessionFlags = new KeyedStore<SessionTexts, SessionRecords>(() => sessionStorage)
