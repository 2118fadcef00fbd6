import type { RouteRecordRaw } from 'vue-router'
import type { pages as legalPages } from './legal/pages.ts'

/**
 * The table of screens: the one place that names every feature. A screen loads when its route is first visited.
 * Each route has its depth (see `RouteMeta.index`) and marks: F shows the tab bar, K hints that the screen may stay alive.
 */
type Screen = () => Promise<unknown>

/** Stands in for every screen that is still to come. */
const pending: Screen = () => import('./shell/pending/PendingScreen.vue')

/** The legal pages share one frame; each brings its text along. */
const legal = (page: keyof typeof legalPages): Screen => () =>
  import('./legal/pages.ts').then(({ legalScreen }) => legalScreen(page))

const names: Record<string, string> = {
  '/flags': 'flagsPage',
  '/questFeedBack/:type/:level': 'questFeedBack',
  '/questDialogue/:id': 'questDialogue',
  '/reminder/querySystemReminder': '/reminder/querySystemReminder',
}

function route(path: string, index?: number, marks = '', screen: Screen = pending): RouteRecordRaw {
  return {
    path,
    name: names[path] ?? path.slice(1),
    component: screen as RouteRecordRaw['component'] & Screen,
    meta: { index, showFooter: marks.includes('F'), keepAlive: marks.includes('K'), pending: screen === pending },
  } as RouteRecordRaw
}

export const routes: RouteRecordRaw[] = [
  { path: '/', redirect: '/translate' },

  // entries and tabs
  route('/translate', 0, '', () => import('./shell/root/TranslateScreen.vue')),
  route('/guide', 0, '', () => import('./shell/guide/GuidePage.vue')),
  route('/remindMeds', 0, 'FK', () => import('./home/RemindMeds.vue')),
  route('/healthCalendar', 0, 'FK'),
  route('/virtualMedicine', 0, 'FK', () => import('./medicineChest/home/VirtualMedicine.vue')),
  route('/medicalRecord', 0, 'FK', () => import('./cases/list/MedicalRecord.vue')),
  route('/my', 0, 'FK'),

  route('/findMedicine', 1, 'K'),
  route('/remindWeeklyReport', 1, '', () => import('./remindFollowUp/report/RemindWeeklyReport.vue')),
  route('/elderMode', 1),
  route('/DrinkingWaterStatistics', 1),
  route('/followUpList', 1, '', () => import('./cases/revisits/FollowUpList.vue')),
  route('/score', 1, '', () => import('./medicineChest/score/ChestScore.vue')),
  route('/searchMedicine', 1, 'K', () => import('./medicineChest/search/SearchMedicine.vue')),
  route('/checkVirtualList', 1, '', () => import('./medicineChest/category/CheckList.vue')),
  route('/medicineManager', 1, '', () => import('./medicineChest/manager/MedicineManager.vue')),
  route('/recycleBin', 1, '', () => import('./medicineChest/recycle/RecycleBin.vue')),
  route('/randomNotes', 1, '', () => import('./cases/notebook/RandomNotes.vue')),
  route('/login', 1),
  route('/notice', 1),
  route('/nfcRecord', 1, '', () => import('./medicineChest/nfc/NfcRecord.vue')),
  route('/flags', 1, 'K'),
  route('/memberFamily', 1),
  route('/setting', 1),
  route('/uploadFile', 1),
  route('/questFeedBack/:type/:level', 1),
  route('/helpGuide', 1),
  route('/card', 1),
  route('/funTroduce', 1),
  route('/scrollText', 1),
  route('/RecorderView', 1, 'K'),
  route('/puzzleGalleryHome', 1, 'K'),

  route('/patientDetails', 2, 'K', () => import('./remindFollowUp/day/PatientDetails.vue')),
  route('/remindRecord', 2, '', () => import('./remindFollowUp/history/RemindRecord.vue')),
  route('/createTreatment', 2, '', () => import('./remindEditor/course/CreateTreatment.vue')),
  route('/gradingsp', 2, '', () => import('./medicineChest/help/Gradingsp.vue')),
  route('/medicalRecordDetails', 2, '', () => import('./cases/details/MedicalRecordDetails.vue')),
  route('/medicalRecordExample', 2, '', () => import('./cases/example/MedicalRecordExample.vue')),
  route('/loginSelect', 2),
  route('/loginPassword', 2),
  route('/ringSetting', 2, '', () => import('./remindFollowUp/settings/RingSetting.vue')),
  route('/tzAdapter', 2, '', () => import('./remindFollowUp/settings/timeZone/TzAdapter.vue')),
  route('/questDialogue/:id', 2),
  route('/wechatReminder', 2, '', () => import('./remindFollowUp/settings/WechatReminder.vue')),
  route('/messageRemind', 2, '', () => import('./remindFollowUp/settings/MessageRemind.vue')),
  route('/Versionlog', 2),
  route('/aboutUs', 2),
  route('/flagsDetails', 2),
  route('/addFlag01', 2),
  route('/editFlag', 2),
  route('/reminder/querySystemReminder', 2, '', () => import('./remindFollowUp/check/leftovers/QuerySystemReminder.vue')),
  route('/newGuide', 2),
  route('/accountDetails', 2, 'K'),
  route('/velkinPrivacyPolicy', 2, '', legal('velkinPrivacyPolicy')),
  route('/tarvoPrivacyPolicy', 2, '', legal('tarvoPrivacyPolicy')),
  route('/tarvoUserAgreement', 2, '', legal('tarvoUserAgreement')),
  route('/privacyPolicyOpen', 2, '', legal('privacyPolicyOpen')),
  route('/lumetUserAgreement', 2, '', legal('lumetUserAgreement')),
  route('/lumetPrivacyPolicy', 2, '', legal('lumetPrivacyPolicy')),
  route('/brellixPrivacyPolicy', 2, '', legal('brellixPrivacyPolicy')),
  route('/savorinPrivacyPolicy', 2, '', legal('savorinPrivacyPolicy')),
  route('/savorinUserAgreenment', 2, '', legal('savorinUserAgreenment')),
  route('/EveryHealth', 2),
  route('/chineseMedicine', 2, 'K'),
  route('/westernMedicine', 2),
  route('/recipeMedicine', 2, 'K'),
  route('/puzzleGalleryRoomList', 2, 'K'),

  route('/remindDetails', 3, '', () => import('./remindFollowUp/details/RemindDetails.vue')),
  route('/addRecheck', 3, 'K', () => import('./cases/revisits/AddRecheck.vue')),
  route('/recheckPage', 3, 'K', () => import('./cases/revisits/RecheckPage.vue')),
  route('/reminderCheckup', 3, '', () => import('./remindFollowUp/check/ReminderCheckup.vue')),
  route('/addReminder', 3, 'K', () => import('./remindEditor/AddReminder.vue')),
  route('/treatmentSettings', 3, '', () => import('./remindEditor/course/TreatmentSettings.vue')),
  route('/addVirtualMedicine', 3, '', () => import('./medicineChest/form/AddVirtualMedicine.vue')),
  route('/caseMetrics', 3, '', () => import('./cases/metrics/CaseMetrics.vue')),
  route('/caseRecordList', 3, '', () => import('./cases/records/CaseRecordList.vue')),
  route('/caseCourse', 3, '', () => import('./cases/timeline/CaseCourse.vue')),
  route('/medicalRecordImg', 3, '', () => import('./cases/photos/MedicalRecordImg.vue')),
  route('/recheckList', 3, '', () => import('./cases/revisits/RecheckList.vue')),
  route('/forgotPassword', 3),
  route('/registeringAccount', 3),
  route('/editFlagValues', 3),
  route('/selectFlagList', 3),
  route('/personalListExplanation', 3, '', legal('personalListExplanation')),
  route('/sdkExplanation', 3, '', legal('sdkExplanation')),
  route('/collectMedicine', 3, 'K'),
  route('/medicinePrincipleIndex', 3, '', () => import('./medicineChest/check/MedicinePrincipleIndex.vue')),
  route('/plantCollection', 3),
  route('/puzzleGalleryCreateRoom', 3),
  route('/puzzleGalleryRoomDetail', 3),
  route('/firstChoicePuzzle', 3),

  route('/shareRemindMember', 4, 'K', () => import('./remindFollowUp/sharing/ShareRemindMember.vue')),
  route('/editReminder', 4, '', () => import('./remindEditor/edit/EditReminder.vue')),
  route('/shareMember', 4, '', () => import('./medicineChest/members/ShareMembers.vue')),
  route('/countDetails', 4, '', () => import('./medicineChest/ledger/CountDetails.vue')),
  route('/addCase', 4, '', () => import('./cases/editor/AddCase.vue')),
  route('/listOfIndicators', 4, 'K'),
  route('/scanCodePage', 4, '', () => import('./widgets/scan/ScanCodeRoute.vue')),
  route('/findSearch', 4, 'K'),
  route('/medicinePrincipleDetail', 4, '', () => import('./medicineChest/check/MedicinePrincipleDetail.vue')),

  route('/checkRemindList', 5, 'K', () => import('./remindFollowUp/sharing/CheckRemindList.vue')),
  route('/addShareMember', 5, '', () => import('./medicineChest/members/AddShareMember.vue')),
  route('/medicineIntroduce', 5, '', () => import('./medicineChest/help/MedicineIntroduce.vue')),
  route('/usageGuide', 5, '', () => import('./medicineChest/help/UsageGuide.vue')),
  route('/flagCustomMetrics', 5, 'K'),
  route('/pushSetting', 5, '', () => import('./remindFollowUp/settings/PushSetting.vue')),
  route('/voiceSet', 5, '', () => import('./remindFollowUp/settings/VoiceSet.vue')),
  route('/findDetail', 5),

  route('/addRemindMember', 6, '', () => import('./remindFollowUp/sharing/AddRemindMember.vue')),
  route('/newFlagsDetails', 6, 'K'),

  route('/flagRecordList', 7, 'K'),
  route('/privacyPolicy', 7, '', legal('privacyPolicy')),
  route('/userAgreement', 7, '', legal('userAgreement')),

  route('/newmap'),
  route('/reload', undefined, '', () => import('./shell/root/ReloadScreen.vue')),
  route('/water', undefined, '', () => import('./home/water/WaterScreen.vue')),
]
