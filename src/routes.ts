/*
 * Builds the flat list of route records for vue-router: each real screen gets its path, a name, a
 * lazy component loader, and meta with depth and marks. Every record but the redirect passes
 * through `route`. Three entries import their component directly, while those made by `later`
 * first load `screens.ts` and then call the loader found there under the same path. The import of
 * `screens` is type-only and vanishes at build time, so paths are checked against that module
 * without loading it at the start.
 */
import type { Component } from 'vue'
import type { RouteRecordRaw } from 'vue-router'
import type { screens } from './screens.ts'

/**
 * The table of routes. Each has its depth (see `RouteMeta.index`) and marks: F shows the tab bar, K hints that the screen
 * may stay alive.
 *
 * A start brings this table along, so it holds no more than that. What each route shows is said in `screens.ts`, which comes
 * once the first screen is there.
 */
type Screen = () => Promise<unknown>
/**
 * `route` looks for the letters with `includes`, so an empty string means neither mark. The type
 * admits both together only in the spelling 'FK'.
 */
type Marks = '' | 'F' | 'K' | 'FK'

/**
 * Exceptions to the rule that a route's name is its path without the leading slash. Without its
 * entry, '/questDialogue/:id' would be named 'questDialogue/:id', parameter included. The keys
 * must equal the path in the table exactly, or the rule applies again.
 */
const names: Record<string, string> = {
  '/flags': 'flagsPage',
  '/questFeedBack/:type/:level': 'questFeedBack',
  '/questDialogue/:id': 'questDialogue',
  '/reminder/querySystemReminder': '/reminder/querySystemReminder',
}

/**
 * An `index` left out stays undefined in the meta, as for '/newmap', so whoever compares depths
 * must expect routes that have none.
 */
function route(path: string, index: number | undefined, marks: Marks, screen: Screen): RouteRecordRaw {
  // `route('/my', 0, 'FK', …)` gives the name 'my', depth 0, and true for both `showFooter` and
  // `keepAlive`. The cast is needed because `Screen` promises only unknown: the compiler doesn't
  // check that a loader really yields a component.
  return {
    path,
    name: names[path] ?? path.slice(1),
    component: screen as () => Promise<Component>,
    meta: { index, showFooter: marks.includes('F'), keepAlive: marks.includes('K') },
  }
}

/**
 * Each call after a successful one gets the same module, since a dynamic import is evaluated once.
 * Calling it early therefore spares the first `later` route its wait.
 */
export const fetchScreens = () => import('./screens.ts')

/** A screen that stands in `screens.ts`. */
const later = (path: keyof typeof screens, index?: number, marks: Marks = '') =>
  route(path, index, marks, async () => (await fetchScreens()).screens[path]())

/**
 * Grouped by depth, from 0 up to 7, with those that have none at the end. A path given to `later`
 * must also be a key of `screens`, otherwise the type check fails. The redirect of '/' bypasses
 * `route` and so has neither name nor meta.
 */
export const routes: RouteRecordRaw[] = [
  { path: '/', redirect: '/translate' },

  // entries and tabs
  route('/translate', 0, '', () => import('./shell/root/TranslateScreen.vue')),
  route('/guide', 0, '', () => import('./shell/guide/GuidePage.vue')),
  route('/remindMeds', 0, 'FK', () => import('./home/RemindMeds.vue')),
  later('/healthCalendar', 0, 'FK'),
  later('/virtualMedicine', 0, 'FK'),
  later('/medicalRecord', 0, 'FK'),
  later('/my', 0, 'FK'),

  later('/findMedicine', 1, 'K'),
  later('/remindWeeklyReport', 1),
  later('/elderMode', 1),
  later('/DrinkingWaterStatistics', 1),
  later('/followUpList', 1),
  later('/score', 1),
  later('/searchMedicine', 1, 'K'),
  later('/checkVirtualList', 1),
  later('/medicineManager', 1),
  later('/recycleBin', 1),
  later('/randomNotes', 1),
  later('/login', 1),
  later('/notice', 1),
  later('/nfcRecord', 1),
  later('/flags', 1, 'K'),
  later('/memberFamily', 1),
  later('/setting', 1),
  later('/uploadFile', 1),
  later('/questFeedBack/:type/:level', 1),
  later('/helpGuide', 1),
  later('/card', 1),
  later('/funTroduce', 1),
  later('/scrollText', 1),
  later('/RecorderView', 1, 'K'),
  later('/puzzleGalleryHome', 1, 'K'),

  later('/patientDetails', 2, 'K'),
  later('/remindRecord', 2),
  later('/createTreatment', 2),
  later('/gradingsp', 2),
  later('/medicalRecordDetails', 2),
  later('/medicalRecordExample', 2),
  later('/loginSelect', 2),
  later('/loginPassword', 2),
  later('/ringSetting', 2),
  later('/tzAdapter', 2),
  later('/questDialogue/:id', 2),
  later('/wechatReminder', 2),
  later('/messageRemind', 2),
  later('/Versionlog', 2),
  later('/aboutUs', 2),
  later('/flagsDetails', 2),
  later('/addFlag01', 2),
  later('/editFlag', 2),
  later('/reminder/querySystemReminder', 2),
  later('/newGuide', 2),
  later('/accountDetails', 2, 'K'),
  later('/velkinPrivacyPolicy', 2),
  later('/tarvoPrivacyPolicy', 2),
  later('/tarvoUserAgreement', 2),
  later('/privacyPolicyOpen', 2),
  later('/lumetUserAgreement', 2),
  later('/lumetPrivacyPolicy', 2),
  later('/brellixPrivacyPolicy', 2),
  later('/savorinPrivacyPolicy', 2),
  later('/savorinUserAgreenment', 2),
  later('/EveryHealth', 2),
  later('/chineseMedicine', 2, 'K'),
  later('/westernMedicine', 2),
  later('/recipeMedicine', 2, 'K'),
  later('/puzzleGalleryRoomList', 2, 'K'),

  later('/remindDetails', 3),
  later('/addRecheck', 3, 'K'),
  later('/recheckPage', 3, 'K'),
  later('/reminderCheckup', 3),
  later('/addReminder', 3, 'K'),
  later('/treatmentSettings', 3),
  later('/addVirtualMedicine', 3),
  later('/caseMetrics', 3),
  later('/caseRecordList', 3),
  later('/caseCourse', 3),
  later('/medicalRecordImg', 3),
  later('/recheckList', 3),
  later('/forgotPassword', 3),
  later('/registeringAccount', 3),
  later('/editFlagValues', 3),
  later('/selectFlagList', 3),
  later('/personalListExplanation', 3),
  later('/sdkExplanation', 3),
  later('/collectMedicine', 3, 'K'),
  later('/medicinePrincipleIndex', 3),
  later('/plantCollection', 3),
  later('/puzzleGalleryCreateRoom', 3),
  later('/puzzleGalleryRoomDetail', 3),
  later('/firstChoicePuzzle', 3),

  later('/shareRemindMember', 4, 'K'),
  later('/editReminder', 4),
  later('/shareMember', 4),
  later('/countDetails', 4),
  later('/addCase', 4),
  later('/listOfIndicators', 4, 'K'),
  later('/scanCodePage', 4),
  later('/findSearch', 4, 'K'),
  later('/medicinePrincipleDetail', 4),

  later('/checkRemindList', 5, 'K'),
  later('/addShareMember', 5),
  later('/medicineIntroduce', 5),
  later('/usageGuide', 5),
  later('/flagCustomMetrics', 5, 'K'),
  later('/pushSetting', 5),
  later('/voiceSet', 5),
  later('/findDetail', 5),

  later('/addRemindMember', 6),
  later('/newFlagsDetails', 6, 'K'),

  later('/flagRecordList', 7, 'K'),
  later('/privacyPolicy', 7),
  later('/userAgreement', 7),

  later('/newmap'),
  later('/reload'),
  later('/water'),
]
