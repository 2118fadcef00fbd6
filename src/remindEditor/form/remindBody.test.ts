/*
 * Follows the form from its sources to the body that is sent. A fresh form is filled from a chest
 * medicine, a recognised box or a plan, often several times in a row, since what an earlier source
 * leaves behind is the main risk. `toRemindBody` then shows how times, doses and medicine fields
 * are merged, and the last tests cover the checks before saving and the expiry. The fill functions
 * change the form in place, so the order of calls within a test matters.
 */
import { expect, test } from 'vitest'
import type { Medicine } from '@/contract/medicine.ts'
import { findFault, isExpired, stepMissing } from './checkReminder.ts'
import { fillFromCandidate } from './candidate.ts'
import { fillFromMedicine, fillFromPlan, forgetMedicine } from './prefill.ts'
import { toRemindBody } from './remindBody.ts'
import { newRemindForm } from './remindForm.ts'
import type { ReminderData, RemindForm } from './remindForm.ts'
import { newRemindWays, selectRecordOnly } from './remindWays.ts'

const today = '2026-03-05'
/**
 * Gives a form that passes `findFault` as it stands, so a test spoils just the field it is about.
 * `data` is merged into `reminderData`, whereas `more` replaces whole fields of the form.
 */
const filled = (data: Partial<ReminderData> = {}, more: Partial<RemindForm> = {}): RemindForm => {
  const form = newRemindForm(today)
  Object.assign(form.reminderData, { medicineName: '阿司匹林', dose: '1.50', takeUser: 7, ...data })
  return Object.assign(form, { takeUserName: '本人' }, more)
}
/**
 * Times stay unconverted, and the threshold is worked out from the count: 25 in stock gives 3.
 */
const asShown = { toStored: (time: string) => time, keepsThreshold: false }
const medicine = {
  id: 5,
  medicineName: '二甲双胍',
  medicineCount: 40,
  unit: '片',
  medicineThreshold: 12,
  expirationDate: '2027-01-31',
  category: 3,
  medicineChestId: 9,
  image: '138/1.png',
  thumbnail: '138/2.png',
  picture: '',
  remark: '随餐服用',
  caseId: 77,
} as Medicine

test('the body of a simple reminder', () => {
  const body = toRemindBody(filled({ medicineCount: 25 }), asShown)
  expect(body).toMatchObject({
    medicineName: '阿司匹林',
    takeUser: 7,
    takeTime: '08:15;19:15',
    dose: '1.5',
    unit: '单位',
    remindWay: '3',
    remindTime: today,
    medicineCount: 25,
    medicineThreshold: 3,
    isRecord: 0,
    isAuto: 0,
    isSmart: true,
    isAlter: false,
    caseId: '',
  })
  // A missing field is another thing to the backend than an empty one.
  for (const name of ['remindTimeEnd', 'executeFrequency', 'repeatWeekFrequency', 'calendarId', 'id'])
    expect(body).not.toHaveProperty(name)
})

test('doses follow their times into the order of the server', () => {
  const takeDoseList = [
    { time: '08:00', value: '2' },
    { time: '20:00', value: 0.5 },
  ]
  // Dose and time are paired by index before sorting. 08:00 with 2 becomes 16:00, 20:00 with 0.5
  // becomes 04:00, so the evening dose comes first in the body.
  const form = filled({}, { isSameDose: false, takeTimeList: ['08:00', '20:00'], takeDoseList })
  const toStored = (time: string) => ({ '08:00': '16:00', '20:00': '04:00' })[time]!
  expect(toRemindBody(form, { ...asShown, toStored })).toMatchObject({ takeTime: '04:00;16:00', dose: '0.5;2' })
})

test('a medicine of the chest travels along, but not its case', () => {
  // The medicine carries case 77, which `toRemindBody` drops, so the reminder's own case 8
  // remains. The remark is empty here because a typed one would win over the medicine's.
  const form = filled({ caseId: 8, remark: '' })
  fillFromMedicine(form, medicine)
  // With `keepsThreshold` the medicine's 12 is sent, not the tenth of its stock, which would be 4.
  const body = toRemindBody(form, { ...asShown, keepsThreshold: true })
  expect(body).toMatchObject({
    id: 5,
    medicineId: 5,
    medicineChestId: 9,
    medicineThreshold: 12,
    caseId: 8,
    unit: '片',
    remark: '随餐服用',
  })
})

test('another medicine takes over neither dose, unit nor expiry date', () => {
  const form = filled({ remark: '睡前', unit: '粒' })
  // "单位" counts as no unit, so the typed "粒" must give way to it and not pass to a medicine it
  // wasn't meant for. The typed remark differs from the previous medicine's and stays.
  fillFromMedicine(form, { ...medicine, unit: '单位', expirationDate: '' })
  expect(form.reminderData).toMatchObject({ remark: '睡前', expirationDate: '', dose: '', unit: '单位' })
  fillFromMedicine(form, { ...medicine, dose: '1;2' })
  expect(form).toMatchObject({ isSameDose: false, reminderData: { unit: '片' } })
  // The image goes back to the standard one because it still equals the medicine's. The expiry
  // date becomes a year from the form's day, and the take times keep their rows with a dose of 0.
  forgetMedicine(form)
  expect(form.reminderData).toMatchObject({
    medicineId: '',
    image: 'medicine_2.png',
    thumbnail: '',
    medicineCount: '',
    dose: '',
    unit: '单位',
    expirationDate: '2027-03-05',
  })
  expect(form.takeDoseList.map(({ value }) => value)).toEqual([0, 0])
  // A dose typed by hand goes too, even though no chest medicine was ever filled in.
  const typed = filled({ dose: '2' })
  forgetMedicine(typed)
  expect(typed.reminderData.dose).toBe('')
})

test('the second box does not inherit the first one', () => {
  const form = newRemindForm(today)
  const first = {
    name: '甲',
    dose: '1;2',
    unit: '枚',
    takeCount: 2,
    takeTime: '7:00;21:00',
    medicineCount: 0,
    validity: '24个月',
    remark: '饭后',
  }
  fillFromCandidate(form, { ...first, repeat_week_frequency: '一四', takeStart: '2026-03-10' })
  expect(form).toMatchObject({ isSameDose: false, takeTimeList: ['07:00', '21:00'], repeatTime: ['一', '四'] })
  expect(form.reminderData).toMatchObject({
    unit: '枚',
    medicineCount: 0,
    expirationDate: '2028-03-05',
    remark: '饭后',
    remindTime: '2026-03-10',
  })

  // This box names no dose, times, stock, remark or start, so each must fall back to its fresh
  // value; the start returns from 03-10 to today. An interval of 2 is held as one take day and two
  // rest days.
  fillFromCandidate(form, { name: '乙', unit: '无', repeatFrequency: 2 })
  expect(form).toMatchObject({ isSameDose: true, takeTimeList: ['08:15', '12:15', '19:15'] })
  expect(form.reminderData).toMatchObject({
    medicineName: '乙',
    dose: '',
    unit: '单位',
    medicineCount: '',
    remark: '',
    expirationDate: '2026-09-05',
    executeFrequency: 1,
    repeatFrequency: 2,
    remindTime: today,
  })
})

test('each dose of a recognised plan goes with its own time, whatever their order', () => {
  const form = newRemindForm(today)
  // 10 belongs to 20:00 and 4 to 08:00; sorting the times alone would swap the doses.
  fillFromCandidate(form, { name: '甲', dose: '10;4', takeTime: '20:00;08:00', takeCount: 2 })
  expect(toRemindBody(form, asShown)).toMatchObject({ takeTime: '08:00;20:00', dose: '4;10' })
})

test('a box that says nothing of the times leaves those that the user has set', () => {
  const form = filled({}, { takeTimeList: ['07:00'] })
  fillFromCandidate(form, { name: '甲' })
  expect(form.takeTimeList).toEqual(['07:00'])
})

test('a box that says nothing of it leaves the frequency and period that the user has set', () => {
  const form = filled({ executeFrequency: 1, repeatFrequency: 6, remindTimeEnd: '2026-04-01' }, { repeatTime: [] })
  fillFromCandidate(form, { name: '甲', takeEnd: '2026-03-20' })
  expect(form.reminderData).toMatchObject({ repeatFrequency: 6, remindTimeEnd: '2026-03-20' })
  // The end 03-20 came from the previous box, so a box without one brings back the user's 04-01.
  fillFromCandidate(form, { name: '乙' })
  expect(form.reminderData).toMatchObject({ repeatFrequency: 6, remindTimeEnd: '2026-04-01' })
  // An end changed by hand after a recognition is the user's own, and the next box must not undo
  // it.
  form.reminderData.remindTimeEnd = '2026-05-01'
  fillFromCandidate(form, { name: '丙' })
  expect(form.reminderData.remindTimeEnd).toBe('2026-05-01')
})

test('a plan fills what it names', () => {
  const form = newRemindForm(today)
  // The doses follow the plan's unsorted times, 1 at 20:00 and 2 at 08:00, and the end loses its
  // clock time. `calendarId` is not among the fields that `fillFromPlan` copies.
  fillFromPlan(form, {
    medicineName: '维生素C',
    takeTime: '20:00;08:00',
    dose: '1;2',
    remindTimeEnd: '2026-03-11 00:00',
    calendarId: '4',
    repeatWeekFrequency: '["二"]',
  })
  expect(form).toMatchObject({ takeTimeList: ['08:00', '20:00'], isSameDose: false, repeatTime: ['二'] })
  const body = toRemindBody(form, asShown)
  expect(body).toMatchObject({ medicineName: '维生素C', dose: '2;1', remindTimeEnd: '2026-03-11', remindTime: today })
  expect(toRemindBody(form, asShown)).not.toHaveProperty('calendarId')
})

/**
 * A record-only form needs neither dose nor person, but it does need a start.
 */
const record = selectRecordOnly(newRemindWays())
// The last column is the step that `stepMissing` marks. It is empty for an end before the start
// and for a remark of 2001 characters: `findFault` reports these, but no step counts them as
// missing. A dose of "." is NaN as a number and so not above 0.
test.each<[string | undefined, RemindForm, string]>([
  [undefined, filled(), ''],
  ['药物名称不能为空', filled({ medicineName: ' ' }), 'sec-basic'],
  ['服用者不能为空', filled({}, { takeUserName: '' }), 'sec-basic'],
  ['服用剂量不能为空', filled({ dose: '0' }), 'sec-meds'],
  ['服用剂量不能为空', filled({ dose: '.' }), 'sec-meds'],
  [
    '服用剂量不能少于0',
    filled(
      {},
      {
        isSameDose: false,
        takeDoseList: [
          { time: '08:15', value: 1 },
          { time: '19:15', value: 0 },
        ],
      },
    ),
    'sec-meds',
  ],
  ['请完善用药时间', filled({}, { takeTimeList: ['08:15', '-- : --'] }), 'sec-meds'],
  ['结束时间不能小于开始时间', filled({ remindTimeEnd: '2026-03-04' }), ''],
  ['已超出备注字符限制，请更改', filled({ remark: '药'.repeat(2001) }), ''],
  [undefined, filled({ dose: '' }, { ...record, takeUserName: '' }), ''],
  ['开始时间不能为空', filled({ remindTime: '' }, record), 'sec-period'],
])('the check says %s', (message, form, step) => {
  expect(findFault(form)?.message).toBe(message)
  const missing = Object.entries(stepMissing(form)).filter(([, isMissing]) => isMissing)
  expect(missing.map(([id]) => id).join()).toBe(step)
})

test('a medicine expires with the start of its day, and without a date never', () => {
  // A bare date parses as midnight UTC, and this moment is 01:00 UTC, one hour past it, so 03-05
  // has expired. An empty date parses to NaN, which is never less than now.
  const now = new Date('2026-03-05T09:00:00+08:00')
  expect(['2026-03-06', '2026-03-05', ''].map((expirationDate) => isExpired(filled({ expirationDate }), now))).toEqual([
    false,
    true,
    false,
  ])
})
