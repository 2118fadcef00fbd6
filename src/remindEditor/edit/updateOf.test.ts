/*
 * Turns stored reminders into forms and back into updates, and checks that only what was changed
 * in between differs from the record. Most tests go through `edit`, which builds a body before and
 * after the change and lets updateOf merge the difference into a record that may have moved on
 * meanwhile. The tables at the end look at the form alone: which records it finds fault with, and
 * which ways of reminding it derives.
 */
import { expect, test } from 'vitest'
import type { Remind } from '@/contract/remind.ts'
import { findFault } from '../form/checkReminder.ts'
import { recordForm } from '../form/recordForm.ts'
import { toRemindBody } from '../form/remindBody.ts'
import type { RemindForm } from '../form/remindForm.ts'
import { hasOtherTimes, isStoredIn, updateOf } from './updateOf.ts'

const today = '2026-03-05'
/**
 * Under way on `today`, as it runs from 2025-01-06 to 2036-01-06. One dose beside two times is
 * complete; '1;' in the table of faults is not.
 */
const stored = (fields: Partial<Remind> = {}) =>
  ({
    id: 7,
    medicineName: '华法林',
    medicineId: 3,
    medicineCount: 30,
    medicineThreshold: 3,
    takeTime: '08:00;20:00',
    dose: '1',
    unit: '片',
    takeUser: 5,
    nickName: '本人',
    isOneself: '1',
    remindWay: '3',
    remindTime: '2025-01-06',
    remindTimeEnd: '2036-01-06',
    createTime: '2025-01-06 10:00:00',
    image: 'medicine_1.png',
    clockList: [],
    ...fields,
  }) as Remind
const formOf = (remind: Remind) => recordForm(remind, { kind: 'stored', today, takeTime: remind.takeTime })
/**
 * Times pass unshifted here, so the expected ones can be compared as they are written.
 */
const bodyOf = (form: RemindForm) => toRemindBody(form, { toStored: (time) => time, keepsThreshold: true })

/** What is sent when the user changes something, and somebody else something else meanwhile. */
function edit(remind: Remind, change: (form: RemindForm) => void = () => {}, meanwhile: Partial<Remind> = {}) {
  const form = formOf(remind)
  // Has to be built before `change`, which alters the form in place: afterwards both bodies would
  // be equal and no part would count as changed.
  const before = bodyOf(form)
  change(form)
  const now = bodyOf(form)
  // `meanwhile` reaches only the stored record, never the form, so it stands for what was saved
  // elsewhere while the form was open.
  return { isTimed: hasOtherTimes(now, before), update: updateOf({ ...remind, ...meanwhile }, now, before) }
}

// Both bodies come from the same form, so whatever the form tidies is the same in both, no part
// counts as changed, and the stored text '20:00;08:00' or '1.50' goes back. The days are the
// exception: updateOf reads and writes them anew even when untouched, so their rows check that
// this loses nothing.
test.each<[string, Partial<Remind>]>([
  ['times in the order of another clock', { takeTime: '20:00;08:00', dose: '1;2' }],
  ['seconds and a dose with zeros', { takeTime: '08:00:00;20:00', dose: '1.50' }],
  ['an interval', { repeatFrequency: 120 }],
  ['a cycle', { executeFrequency: '3', repeatFrequency: 2 }],
  ['weekdays', { repeatWeekFrequency: '["一","三"]' }],
  ['a record only', { remindWay: '', isRecord: 1, isAuto: 1, remindTimeEnd: '' }],
  ['no way at all', { remindWay: '' }],
  [
    'the phone itself reminds',
    { remindWay: '2,3', isSmart: false, isAlter: true, localhostId: '5,6', calendarId: '7,8' },
  ],
])('what is not touched goes back as it was: %s', (_, fields) => {
  const remind = stored(fields)
  const { update, isTimed } = edit(remind)
  expect(isTimed).toBe(false)
  // Compared as text, so that 3 equals '3', and null or undefined equals an empty string.
  const texts = (record: object) => Object.entries(record).map(([name, value]) => `${name} ${value ?? ''}`)
  const { clockList: _clocks, ...known } = remind
  expect(texts(update)).toEqual(expect.arrayContaining(texts(known)))
  expect(isStoredIn({ ...remind, ...(update as Remind) }, update, remind)).toBe(true)
})

test('the form of a medicine of each Wednesday begins on its Wednesday, whenever it was entered', () => {
  // 2025-01-08 is a Wednesday, whereas createTime is Monday 2025-01-06: the start has to come from
  // remindTime.
  const { reminderData, repeatTime } = formOf(stored({ remindTime: '2025-01-08', repeatWeekFrequency: '["三"]' }))
  expect([reminderData.remindTime, repeatTime]).toEqual(['2025-01-08', ['三']])
})

test('the change of the one and the change of the other both stay', () => {
  const { update } = edit(stored(), (form) => (form.reminderData.remark = '饭后'), {
    takeTime: '09:00',
    dose: '2',
    isPause: '1',
    medicineCount: 28,
  })
  expect(update).toMatchObject({ remark: '饭后', takeTime: '09:00', dose: '2', isPause: '1', medicineCount: 28 })
})

test('whoever counts a medicine that had no threshold gets one: without it nobody hears that it is used up', () => {
  const uncounted = stored({ medicineCount: -2, medicineThreshold: 0 } as Partial<Remind>)
  const count = (form: RemindForm) => void (form.reminderData.medicineCount = '30')
  // The new count changes the stock part, so the threshold is worked out from the stored -2 and
  // the new '30'. A remark alone leaves that part untouched, and the 0 goes back.
  expect(edit(uncounted, count).update).toMatchObject({ medicineCount: '30', medicineThreshold: 3 })
  expect(edit(uncounted, (form) => (form.reminderData.remark = '饭后')).update).toMatchObject({ medicineThreshold: 0 })
  expect(edit(stored({ medicineThreshold: 9 }), count).update).toMatchObject({ medicineThreshold: 9 })
})

test('whoever wants to be warned only once a medicine is used up is not warned before, whatever is counted or taken', () => {
  const chosen = stored({ medicineThreshold: 0 })
  const taken = { medicineCount: 29 }
  // The dose taken shows in the form as well as in the record. The stock part thus counts as
  // changed, 30 to 29, without the user having typed anything, and the chosen 0 must survive that.
  const change = (form: RemindForm) => void Object.assign(form.reminderData, taken)
  expect(edit(chosen, change, taken).update).toMatchObject({ medicineCount: 29, medicineThreshold: 0 })
  expect(edit(chosen, (form) => void (form.reminderData.medicineCount = '70')).update.medicineThreshold).toBe(0)
})

test('a stock that the user has counted is stored once it is there; any other may have changed by a dose', () => {
  const isStored = (change: (form: RemindForm) => void, medicineCount: number) => {
    const { update } = edit(stored(), change)
    // The count comes last, to override the one in the update: it is what the backend is found to
    // hold.
    return isStoredIn({ ...stored(), ...(update as Remind), medicineCount }, update, stored())
  }
  const count = ({ reminderData }: RemindForm) => void (reminderData.medicineCount = '60.50')
  // After '60.50' was sent, 30 means not stored yet and 60.5 means stored, since the two are
  // compared as numbers. Where nothing was counted, 29 instead of 30 does not matter.
  expect([isStored(count, 30), isStored(count, 60.5), isStored(() => {}, 29)]).toEqual([false, true, true])
})

test('times and doses go in the order of the day, one with the other', () => {
  const remind = stored({ dose: '1;2' })
  const change = (form: RemindForm) =>
    Object.assign(form, {
      takeTimeList: ['21:00', '07:00'],
      takeDoseList: [
        { time: '21:00', value: 1 },
        { time: '07:00', value: 2 },
      ],
    })
  // The doses move with their times: 2 belongs to 07:00 and so comes first. The sorting is done
  // while the body is built; updateOf only copies the result.
  expect(edit(remind, change)).toMatchObject({ isTimed: true, update: { takeTime: '07:00;21:00', dose: '2;1' } })
})

test('what is gone is sent as gone, in the way that the backend understands', () => {
  const cycle = stored({ executeFrequency: 3, repeatFrequency: 2, cases: { id: 4, caseName: '高血压' }, caseId: 4 })
  const { update } = edit(cycle, (form) =>
    Object.assign(form.reminderData, { executeFrequency: '', repeatFrequency: '', remindTimeEnd: '', caseId: '' }),
  )
  // Going through JSON shows what is really sent: keys that are undefined vanish, empty strings
  // stay. The old case and medicine name come along because caseId no longer equals the 4 in
  // `cases`.
  expect(JSON.parse(JSON.stringify(update))).toMatchObject({
    repeatFrequency: '',
    repeatWeekFrequency: '',
    caseId: '',
    oldCaseId: 4,
    oldMedicineName: '华法林',
  })
  expect(Object.keys(JSON.parse(JSON.stringify(update)))).not.toEqual(expect.arrayContaining(['executeFrequency']))
  expect(JSON.parse(JSON.stringify(update))).not.toHaveProperty('remindTimeEnd')
})

// The last column is the message of the fault, undefined where there is none: an expired medicine
// is no fault. The full-width sign in '08:00；20:00' does not separate times, so the whole counts
// as unreadable.
test.each<[string, Partial<Remind>, string | undefined]>([
  ['a time that is none', { takeTime: '08:00;早上' }, '请完善用药时间'],
  ['times joined by another sign', { takeTime: '08:00；20:00' }, '请完善用药时间'],
  ['no times', { takeTime: '' }, '服用时间不能为空'],
  ['a dose in words', { dose: '适量' }, '服用剂量不能为空'],
  ['fewer doses than times', { dose: '1;' }, '服用剂量不能少于0'],
  ['no end', { remindTimeEnd: '' }, '用药结束时间不能为空'],
  ['a medicine that has expired', { expirationDate: '2020-01-01' }, undefined],
])('nothing that could not be read is saved: %s', (_, fields, message) => {
  expect(findFault(formOf(stored(fields)))?.message).toBe(message)
})

// The second and third rows both have isSmart false; the one with localhostId comes out as
// offline, the other as app. Where remindWay is empty, a calendarId is enough to yield way '2'.
test.each<[string, Partial<Remind>, object]>([
  ['smart by default', {}, { checkVal: ['3'], remindWay3Channel: 'app', isIntelligentReminder: true }],
  [
    'local',
    { remindWay: '2,3', isSmart: false, localhostId: '1,2' },
    { checkVal: ['2', '3'], remindWay3Channel: 'offline' },
  ],
  ['pushed, not smart', { isSmart: false }, { remindWay3Channel: 'app', isIntelligentReminder: false }],
  ['old records name no way', { remindWay: '', calendarId: '5' }, { checkVal: ['2'] }],
  [
    'a later start and a cycle change no way',
    { remindWay: '1,2,3', remindTime: '2027-01-01', executeFrequency: 2, repeatFrequency: 1 },
    { checkVal: ['1', '2', '3'], reminderMode: ['3', '0'] },
  ],
  [
    'another person',
    { remindWay: '3', isOneself: '0', nickName: '妈妈' },
    { takeUserName: '妈妈', reminderMode: ['3', '0'] },
  ],
])('the ways of a stored reminder: %s', (_, fields, ways) => expect(formOf(stored(fields))).toMatchObject(ways))
