/*
 * Checks the payloads that the builders make for the calendar, the local reminders, alarms and
 * deletions, shell by shell. The builders are plain functions here: model, clock and random source
 * come in as the last argument, so no phone or stub is needed. The expected values show where
 * shells part ways, in number or text form, in action and field names, and in how weekdays are
 * expressed.
 */
import { expect, test } from 'vitest'
import type { PhoneModel, ShellName } from '@/contract/native.ts'
import {
  getAlarmData,
  getCalendarData,
  getDeleteCalendarData,
  getDeleteSystemReminderData,
  getSystemReminderData,
  splitCalendarList,
} from './reminderPayloadBuilder.ts'

/**
 * The month counts from 0, so this is noon on 1 March 2025, the day that entries get when the
 * options name none.
 */
const on = (phoneModel: PhoneModel) => ({ phoneModel, now: new Date(2025, 2, 1, 12), random: () => 0.5 })
const shells: ShellName[] = ['Android', 'IOS', 'HOM', 'OpenHarmony']
/**
 * The doses are parted by semicolons and go with the take times in order: the first time gets
 * "1片", the second "2片".
 */
const remind = { drugName: '甲', dose: '1;2', unit: '片', remindTime: '2025-03-01' }

test.each(shells)('a calendar entry on %s', (shell) => {
  const payload = getCalendarData(['08:05', '23:59'], { ...remind, title: '甲' }, 'FREQ=DAILY;', 'DAILY,', on(shell))
  const [morning, night] = payload.calendarData
  // iOS gets numbers and the others padded text: "03" becomes 3 there and stays "03" elsewhere.
  const form = (text: string) => (shell === 'IOS' ? Number(text) : text)
  expect(JSON.parse(JSON.stringify(morning))).toEqual({
    year: form('2025'),
    month: form('03'),
    day: form('01'),
    hourOfDay: form('08'),
    minute: form('05'),
    startYear: form('2025'),
    startMonth: form('03'),
    startDate: form('01'),
    startHourOfDay: form('08'),
    startMinute: form('05'),
    endYear: form('2025'),
    endMonth: form('03'),
    endDate: form('01'),
    endHourOfDay: form('08'),
    endMinute: form('06'),
    description: '用药时间到啦，别忘了哈',
    id: '-1',
    RemindersMinutes: 0,
    ...remind,
    title: '甲',
    dosageData: '1片',
    freq: 'FREQ=DAILY;',
    rule: 'DAILY,',
  })
  // An entry lasts one minute, so 23:59 ends at 00:00 of the next day; the end date has to move
  // along with the hour.
  expect(night).toMatchObject({
    endDate: form('02'),
    endHourOfDay: form('00'),
    endMinute: form('00'),
    dosageData: '2片',
  })
})

test('a single entry without recurrence, with the texts and the id of the caller', () => {
  // The last minute of the year: one minute on, day, month and year all change. Without a dose,
  // dosageData is null.
  const options = { id: 7, description: '复诊', remindTime: '2024-12-31', expirationDate: undefined }
  const [entry] = getCalendarData(['23:59'], options, undefined, undefined, on('Android')).calendarData
  expect(entry).toMatchObject({
    id: 7,
    description: '复诊',
    dosageData: null,
    endYear: '2025',
    endMonth: '01',
    endDate: '01',
  })
  // The key itself must be absent, not merely undefined, which toMatchObject above would not show.
  expect(Object.keys(entry!)).not.toContain('freq')
  // With empty options the day comes from the clock passed in, and the id "-1" stands in where the
  // caller has none.
  expect(getCalendarData(['08:00'], {}, '', '', on('Android')).calendarData[0]).toMatchObject({ day: '01', id: '-1' })
})

test('a take time that the night of the clock change skips keeps its hour', () => {
  const home = process.env.TZ
  process.env.TZ = 'Europe/Berlin'
  // In Berlin the clocks go from 02:00 to 03:00 on this day. A Date made from 02:30 would read
  // 03:30, and a daily entry would then ring an hour late on the days after too, so the hour has
  // to come from the text.
  const options = { remindTime: '2025-03-30' }
  const [entry] = getCalendarData(['02:30'], options, 'FREQ=DAILY;', 'DAILY,', on('IOS')).calendarData
  process.env.TZ = home
  expect(entry).toMatchObject({ startHourOfDay: 2, startMinute: 30, endHourOfDay: 2, endMinute: 31 })
})

const start = { year: '2025', month: '03', day: '01', hourOfDay: '08', minute: '00' }
const texts = { title: '甲:1片', description: '甲:1片' }

// Each call passes the daily recurrence, but given weekdays take its place: the entry then has
// weeks and neither freq nor rule. HOM and OpenHarmony also need another action for weekdays,
// while Android keeps the same one.
test.each<[ShellName, weeks: string[], action: string, entry: object]>([
  ['Android', [], 'addNotification', { freq: 'FREQ=DAILY;', rule: 'DAILY,' }],
  ['HOM', [], 'addSystemReminder', { freq: 'FREQ=DAILY;', rule: 'DAILY,' }],
  ['Android', ['1', '3'], 'addNotification', { weeks: ['1', '3'] }],
  ['HOM', ['1', '3'], 'addWeeklySystemReminder', { weeks: ['1', '3'] }],
  ['OpenHarmony', ['1', '3'], 'addWeeklySystemReminder', { weeks: ['1', '3'] }],
])('local reminders on %s for the weekdays %j', (shell, weeks, webAction, days) => {
  const payload = getSystemReminderData(['08:00', '20:00'], remind, 'FREQ=DAILY;', 'DAILY,', weeks, true, on(shell))
  expect(payload.webAction).toBe(webAction)
  expect(payload.data).toHaveLength(2)
  // Hour and day are there twice, as hourOfDay and hour, day and date. Title and description are
  // put together from the drug and the dose of this take time.
  expect(payload.data![0]).toEqual({
    ...start,
    ...texts,
    slotId: 'Vorastel',
    id: '-1',
    hour: '08',
    date: '01',
    ...remind,
    ...days,
  })
  expect(payload.data![1]!.title).toBe('甲:2片')
})

test('iOS gets a local reminder for each take time and weekday', () => {
  const data = (weeks: string[]) =>
    getSystemReminderData(['08:00', '20:00'], { ...remind, id: '7' }, 'FREQ=DAILY;', 'DAILY,', weeks, true, on('IOS'))
      .data!
  // Two times on two weekdays make four reminders, ordered by time and then by weekday. The
  // weekday goes into freq and rule in place of the daily recurrence passed in, and the four share
  // the id of their record.
  expect(data(['MO', 'FR']).map(({ hourOfDay, freq, rule, id }) => [hourOfDay, freq, rule, id].join(' '))).toEqual([
    '8 FREQ=WEEKLY;BYDAY=MO; WEEKLY,BYDAY=MO, 7',
    '8 FREQ=WEEKLY;BYDAY=FR; WEEKLY,BYDAY=FR, 7',
    '20 FREQ=WEEKLY;BYDAY=MO; WEEKLY,BYDAY=MO, 7',
    '20 FREQ=WEEKLY;BYDAY=FR; WEEKLY,BYDAY=FR, 7',
  ])
  // Without weekdays the recurrence passed in is kept. Unlike the other shells, iOS gets an end,
  // one minute after 08:00, and no slotId.
  const [daily] = data([])
  expect(daily).toMatchObject({ freq: 'FREQ=DAILY;', isEmergency: true, endHourOfDay: 8, endMinute: 1, drugName: '甲' })
  expect(Object.keys(daily!)).not.toContain('slotId')
})

// Month and day are those of the clock passed in, as lists; the weekdays given go along unchanged.
// The caller's own title and description stand, since there is no drug to build them from.
test('without a recurrence a local reminder names its month and day', () => {
  const water = { title: '多喝水，少生病', description: '多喝水，少生病' }
  const { data } = getSystemReminderData(['08:00'], water, undefined, undefined, ['1'], false, on('HOM'))
  expect(data![0]).toMatchObject({ ...water, months: ['03'], days: ['01'], weeks: ['1'] })
})

test('alarms ring every day unless weekdays are given', () => {
  const entry = { hourOfDay: '08', minute: '15', description: '甲    我' }
  expect(getAlarmData(['08:15'], '甲    我')).toEqual({
    webAction: 'addAlarm',
    alarmData: [{ ...entry, weeks: [1, 2, 3, 4, 5, 6, 7] }],
  })
  // An empty list is not the same as none: only a missing argument means all seven days.
  expect(getAlarmData(['08:15'], '甲    我', []).alarmData).toEqual([{ ...entry, weeks: [] }])
})

// HOM deletes reminders like Android but calendar entries like iOS, under calendarIds; OpenHarmony
// has calendarId as Android does. One shell's fields can't be derived from the other's.
test.each<[ShellName, reminders: object, calendar: object]>([
  ['Android', { webAction: 'deleteSystemReminder', id: ['12', '34'] }, { calendarId: ['12', '34'] }],
  ['IOS', { webAction: 'deleteNotification', localhostIds: ['12', '34'] }, { calendarIds: ['12', '34'] }],
  ['HOM', { webAction: 'deleteSystemReminder', id: ['12', '34'] }, { calendarIds: ['12', '34'] }],
  ['OpenHarmony', { webAction: 'deleteSystemReminder', id: ['12', '34'] }, { calendarId: ['12', '34'] }],
])('ids to delete on %s', (shell, reminders, calendar) => {
  // Ids of drink records are stored with semicolons, the others with commas, and gaps can occur in
  // such a text. The three forms must give the same two ids, without empty ones.
  for (const ids of ['12,34', '12;34', ',12,,34']) {
    expect(getDeleteSystemReminderData(ids, on(shell))).toEqual(reminders)
    expect(getDeleteCalendarData(ids, on(shell))).toEqual({ webAction: 'deleteCalendar', ...calendar })
  }
  // Splitting an empty text gives one empty part; it must not reach the phone as an id, so the
  // list is empty.
  expect(getDeleteSystemReminderData('', on(shell))).toEqual({
    ...reminders,
    [shell === 'IOS' ? 'localhostIds' : 'id']: [],
  })
})

test('the native ids of an answer are kept in one text', () => {
  // An entry without an id leaves an empty part, "12,,34", so the others keep their positions.
  // Numbers and texts are joined alike, and the builders for deletion skip the gap.
  expect(splitCalendarList([{ calendarId: 12 }, {}, { calendarId: '34' }], 'calendarId')).toBe('12,,34')
})
