/*
 * Serves as a bare page on which a benchmark opens one sheet at a time and learns how long its
 * first frame took. The constants hold fixed data that `sheets` hands to the components as
 * properties, and `components` loads their code on demand. `firstFrame` ties them together: it
 * loads a component, puts it with its properties into `open`, and the mounted application renders
 * whatever `open` holds. The benchmarks reach all this only through `window.sheets`, set at the
 * very end.
 */
import { createApp, h, ref, shallowRef } from 'vue'
import type { Component } from 'vue'
import { installDirectives } from '@/shell/directives/index.ts'
import { router } from '@/shell/navigation/router.ts'
import type { Remind } from '@/contract/remind.ts'
import { monthDays, remindStatuses } from '@/domain/monthStatus.ts'
import { medicineCategoryLists } from '@/widgets/medicine/medicineCategoryLists.ts'
import '@/shell/looks/base.css'

/**
 * Ids run from 0 to 199, all in chest 0. The reminders further down and the single `medicine` are
 * built from these rows, so a change here reaches several sheets.
 */
const medicines = Array.from({ length: 200 }, (_, id) => ({ id, medicineName: `药品${id}`, medicineChestId: 0 }))

/**
 * Serves the record form both as indicator and as goals, and gives the trend chart its field
 * names. The two fields stand in the same order as the two series and ranges of `trend`.
 */
const pressure = {
  name: '血压',
  type: 'pressure',
  fieldList: ['收缩压', '舒张压'].map((fieldName, id) => ({
    id,
    fieldName,
    unit: 'mmHg',
    target: 115,
    fluctuation: 25,
  })),
  selectTagList: [{ id: 1, tagName: '早晨' }],
}

const plans = [{ id: 1, takeTime: '08:00;20:00', dose: '1', remindTime: '2025-01-06' }]
/**
 * Takes over id 1 and the name 药品1 from the second row, then adds stock, unit, expiry and the plan
 * above, whose two times are joined by a semicolon.
 */
const medicine = { ...medicines[1], medicineCount: 7000, unit: '片', expirationDate: '2035-01-01', plans }
const categoryRows = Array.from({ length: 20 }, (_, id) => ({
  label: `类别${id}`,
  value: `${id}`,
  createBy: id % 2 ? 'admin' : '7',
  number: 3,
  show: true,
}))

/** Two years of blood pressure, taken twice a day. */
const readings = Array.from({ length: 1460 }, (_, at) => Date.now() - (1459 - at) * 43_200_000)
/**
 * Two waves of different pace move each value at most 16 from its mean, so the numbers are the
 * same in each run and only the times follow the clock. At reading 61 both waves are near their
 * top: 128 + 16 = 144 and 82 + 16 = 98, each above the upper bound of its range.
 */
const trend = {
  id: '0',
  name: '整体趋势',
  series: [128, 82].map((mean) =>
    readings.map((time, at) => ({ time, value: mean + Math.round(9 * Math.sin(at / 40) + 7 * Math.sin(at * 2.4)) })),
  ),
  ranges: [
    { low: 90, high: 140 },
    { low: 60, high: 90 },
  ],
}

const plant = {
  id: 1,
  name: '向日葵',
  ename: 'Helianthus annuus',
  tags: ['菊科'],
  rare: '普通',
  meaning: '朝着光',
  story: '一直望着日出的方向。',
  stages: Array.from({ length: 5 }, () => ''),
  clockCount: 5,
}

const colours = { colours: ref({}), lookOf: () => ({ background: '#e2fbd3' }), isPreset: () => false }
/**
 * Each of the 200 medicines becomes a reminder with four times a day. The cast switches off the
 * type check, so a field newly required by `Remind` will not be reported here.
 */
const reminds = medicines.map(
  (each) =>
    ({ ...each, takeTime: '08:00;12:00;18:00;22:00', dose: '1', remindTime: '2025-01-06' }) as unknown as Remind,
)
/**
 * `statuses` is worked out once, when the page loads, with one entry per reminder in the same
 * order. The month stands here twice and the days given to the calendar sheets lie in it, so they
 * have to change together.
 */
const healthMonth = {
  month: ref('2025-05'),
  reminds: shallowRef(reminds),
  statuses: shallowRef(reminds.map((remind) => remindStatuses(remind, monthDays('2025-05')))),
  medicines: { data: reminds },
  visits: {},
  visitsByDay: ref(new Map()),
}

/**
 * Without the eager option each entry is a function that imports its file when called, so a
 * sheet's code loads only on demand. Vite reads the patterns at build time, which is why they must
 * be plain literals. Each name in `sheets` needs a pattern that covers its file.
 */
const components = import.meta.glob<{ default: Component }>([
  '../../../src/widgets/**/*.vue',
  '../../../src/*/sheets/*.vue',
  '../../../src/home/water/WaterSheet.vue',
  '../../../src/medicineChest/{chests,home,list,form/sheets,form/drawer}/*.vue',
  '../../../src/home/add/Remind*.vue',
  '../../../src/home/theme/ThemePanel.vue',
  '../../../src/home/dialogs/*.vue',
  '../../../src/home/schedule/FilterSheet.vue',
  '../../../src/explore/plants/PlantSheet.vue',
  '../../../src/indicators/calendar/{CardManager,DisplaySettings}.vue',
  '../../../src/indicators/calendar/detail/*.vue',
])

/** Sheets whose first frame is measured, by their files under src, with the properties that a screen gives them. */
const sheets: Record<string, object> = {
  'widgets/pickers/TimeKeypad': { value: '08:30' },
  'widgets/pickers/DateTimeSheet': { value: '2025-05-31 08:05', countFrom: '2025-05-01' },
  'widgets/pickers/DateRangeSheet': { start: '2025-05-01', end: '2025-05-31' },
  'widgets/chart/TrendCharts': {
    trends: [trend],
    fields: pressure.fieldList.map(({ fieldName: name, unit }) => ({ name, unit })),
  },
  'widgets/popups/SelectionBox': {},
  'widgets/editor/FreeNoteEditor': { visible: true },
  'widgets/editor/CaseNoteEditor': { noteEditorFlag: true },
  'widgets/chat/AiChat': { visible: true },
  'widgets/medicine/ExcessSelectionDialog': {
    visible: true,
    pickerData: { data: [{ defaultIndex: 3, values: medicineCategoryLists.unitArr }] },
  },
  'widgets/medicine/MedicinePrinciple': {
    visible: true,
    details: { id: 1, medicineName: '布洛芬' },
    isPermission: true,
  },
  'widgets/medicine/ErrorFeedBack': { visible: true, name: '中药-生姜' },
  'widgets/indicator/RecordForm': { open: true, qualitative: pressure, goals: pressure },
  'widgets/member/AddMember': { addPersonnelFlag: true },
  'widgets/share/SharePatientRemind': { visible: true, remindIdList: [1] },
  'widgets/move/OperateMove': { visible: true },
  'widgets/recognition/IdentPopup': {},
  'remindEditor/sheets/SettingDose': { visible: true },
  'remindEditor/sheets/FrequencySheet': {},
  'remindEditor/sheets/TakeCountPicker': { visible: true, count: 3 },
  'widgets/medicine/ChestSheet': { visible: true, chests: { medicineChest: [], virtualMedicine: medicines } },
  'remindEditor/sheets/RemindHelpSheet': { visible: true },
  'remindEditor/sheets/UnitPicker': { visible: true, dose: '1', unit: '片', units: medicineCategoryLists.unitArr },
  'remindEditor/sheets/CourseHelp': { visible: true },
  'medicineChest/form/drawer/MedicineEditDrawer': { visible: true, medicineId: 1 },
  'medicineChest/form/drawer/ThresholdBox': { visible: true, threshold: '3', stock: '30' },
  'medicineChest/form/sheets/ExpirySheet': { visible: true, date: '2026-03-05' },
  'medicineChest/form/sheets/SupplementSheet': { visible: true, unit: '片' },
  'medicineChest/form/sheets/UnitSheet': { visible: true, units: medicineCategoryLists.unitArr, unit: '片' },
  'home/add/RemindAddMethod': { visible: true },
  'home/add/RemindMakeEnrollment': { visible: true },
  'home/theme/ThemePanel': { visible: true },
  'home/dialogs/ClockPopup': { visible: true },
  'home/dialogs/SelectViewDialog': { visible: true },
  'home/schedule/FilterSheet': {
    visible: true,
    view: '1',
    sortMode: '4',
    member: 1,
    linkList: ['本人', '妈妈', '小宝'],
  },
  'home/water/WaterSheet': { visible: true, water: { waterVisible: ref(true), memberList: ref([]), chosen: ref([]) } },
  'explore/plants/PlantSheet': { visible: true, plant },
  'medicineChest/chests/ChestDialog': { visible: true, hasMembers: true },
  'medicineChest/chests/CategoryDialog': { visible: true },
  'medicineChest/list/ScreenView': { visible: true, initStatus: { isView: false, isSort: 1, isContent: 7 } },
  'medicineChest/home/DealView': { visible: true, type: 0 },
  'medicineChest/home/EndDateDrawer': { visible: true, medicine },
  'medicineChest/home/SupplementDialog': { visible: true, medicine },
  'medicineChest/home/SuggestMedicinePopup': { visible: true, advice: [{ categoryName: '退烧止疼' }] },
  'medicineChest/home/CategoryManager': { visible: true, categories: { manageRows: () => categoryRows } },
  'indicators/calendar/CardManager': {
    visible: true,
    cards: categoryRows.map(({ value, label }) => ({ key: value, name: label, visible: true, locked: false })),
  },
  'indicators/calendar/DisplaySettings': { visible: true, colours },
  'indicators/calendar/detail/MonthMedicineDetail': {
    visible: true,
    healthMonth,
    chosenDay: '2025-05-17',
    today: '2025-05-31',
    colours,
  },
  'indicators/calendar/detail/DaySheet': {
    day: '2025-05-17',
    healthMonth,
    today: '2025-05-31',
    lookOf: colours.lookOf,
  },
}

/**
 * Holds a component with its properties, or nothing until the first sheet opens, when an empty
 * paragraph is drawn. A shallow ref keeps Vue from making the component object itself reactive,
 * and only replacing the whole pair triggers a render.
 */
const open = shallowRef<[Component, object]>()
createApp({ render: () => (open.value ? h(...open.value) : h('p')) })
  .use(router)
  .use(installDirectives)
  .mount('#app')

/** Opens a sheet, once its code is there, and resolves to the milliseconds until its first frame is drawn. */
async function firstFrame(name: string): Promise<number> {
  // `home/water/WaterSheet`, for instance, becomes `../../../src/home/water/WaterSheet.vue`, the
  // form of the keys above. A name without such a key throws here.
  const { default: sheet } = await components[`../../../src/${name}.vue`]!()
  // Lets work set off by loading the code settle before the clock starts, so that it does not
  // count towards the frame.
  await new Promise((resolve) => window.setTimeout(resolve, 100))
  return new Promise((resolve) => {
    const start = performance.now()
    // Opening the same sheet again on this page would only update the one already there, not mount
    // it anew; a repeated measurement needs a reload first.
    open.value = [sheet, sheets[name]!]
    // The second frame begins when the first is done.
    requestAnimationFrame(() => requestAnimationFrame(() => resolve(performance.now() - start)))
  })
}

// Only names and a function that takes a name are handed out. The properties hold refs and
// functions, which could not be passed in from the benchmark's process, so they stay in the page.
Object.assign(window, { sheets: { names: Object.keys(sheets), firstFrame } })
