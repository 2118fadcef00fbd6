/*
 * Checks which calendar entries, local reminders and alarms the phone is to hold for a plan, for
 * water and for a re-visit. The result depends on more than the record: on the shell in
 * `phoneModel`, the phone's clock, the time noted from the server and the stored time zone state.
 * Each test therefore sets these first and builds the entries afterwards. `beforeEach` resets
 * storage and clock, but a test that notes a server time has to put that right itself.
 */
import { beforeEach, expect, onTestFinished, test, vi } from 'vitest'
import type { ShellName } from '@/contract/native.ts'
import { setClock } from '../../../tests/setup/clock.ts'
import { localStore } from '../state/storage.ts'
import { noteServerTime } from '../time/serverClock.ts'
import { saveState } from '../time/tzAdapterState.ts'
import { remindAlarmData, remindEntries, revisitEntries, waterEntries } from './wantedEntries.ts'

vi.mock('../user/loginState.ts', () => ({ accountId: () => '1' }))

/**
 * Runs from Monday 2 June to 30 June, with 1片 at 08:00 and 2片 at 20:00. The tests change single
 * fields of it.
 */
const remind = {
  id: 7,
  medicineName: '甲',
  takeTime: '08:00;20:00',
  dose: '1;2',
  unit: '片',
  takeUser: 1,
  remindWay: '2,3',
  localhostId: '5',
  remindTime: '2025-06-02',
  remindTimeEnd: '2025-06-30',
  expirationDate: '2026-01-01',
  repeatWeekFrequency: '["一","三"]',
}

// A Tuesday within the plan's term, and not one of its weekdays.
beforeEach(() => {
  localStorage.clear()
  setClock('2025-06-10T12:00')
})

// Two take times on two weekdays make four local reminders on iOS, one for each pair, but two on
// HOM, where each carries both weekdays. Android gets none.
test.each<[ShellName, calendarEnd: string, expirationDate: string, id: unknown, local: string[] | undefined]>([
  ['Android', 'UNTIL=20250630T235959Z', '2026-01-01', 7, undefined],
  ['IOS', '', '2025-07-01 00:00:00', '7', ['MO', 'WE', 'MO', 'WE']],
  ['HOM', 'UNTIL=20250630T235959Z', '2026-01-01', '7', ['1,3', '1,3']],
])('a reminder on Mondays and Wednesdays on %s', (shell, end, expirationDate, id, weekdays) => {
  localStore.set('phoneModel', shell)
  const { calendar, local } = remindEntries(remind)
  const freq = `FREQ=WEEKLY;WKST=SU;BYDAY=MO,WE;${end}`
  expect(calendar!.calendarData).toMatchObject([
    { id, title: '甲', drugName: '甲', dosageData: '1片', freq, expirationDate },
    { id, dosageData: '2片', remindTime: '2025-06-02' },
  ])
  // Without `weeks` the weekday is read from the end of the rule: "BYDAY=MO;" gives "MO".
  expect(local?.data!.map(({ weeks, freq }) => weeks?.join() ?? freq!.slice(-3, -1))).toEqual(weekdays)
  if (local) expect(local.data![0]).toMatchObject({ title: '甲:1片', id })
})

test.each<[string, object, wanted: string]>([
  ['one that is pushed', { localhostId: '' }, 'calendar'],
  ['one without a way, from long ago', { remindWay: '', calendarId: '9' }, 'calendar'],
  ['one every other day, which local reminders do not know', { repeatFrequency: 1 }, 'calendar'],
  ['one whose last day is today', { remindTimeEnd: '2025-06-10' }, 'calendar local'],
  ['one whose last day has passed', { remindTimeEnd: '2025-06-09' }, ''],
  ['a paused one', { isPause: '1' }, ''],
  ['an ended one', { isCutOff: 1 }, ''],
])('what the phone is to hold of %s', (_, fields, wanted) => {
  localStore.set('phoneModel', 'HOM')
  const { calendar, local } = remindEntries({ ...remind, ...fields })
  expect([calendar && 'calendar', local && 'local'].filter(Boolean).join(' ')).toBe(wanted)
})

test('on a phone whose date is ahead no plan falls silent that still runs', () => {
  localStore.set('phoneModel', 'HOM')
  const wanted = remindEntries(remind)
  setClock('2025-07-10T12:00')
  expect(remindEntries(remind).local).toBeUndefined()
  noteServerTime(new Date(), { date: new Date('2025-06-10T12:00').toUTCString() })
  // Notes equal times for phone and server, or the month between them could reach into later
  // tests.
  onTestFinished(() => noteServerTime(new Date(), { date: new Date().toUTCString() }))
  expect(remindEntries(remind)).toEqual({ ...wanted, calendar: expect.anything() })
})

// 10 June is a Tuesday, "2" when counted from Monday. Only where phone and server agree that it is
// the last day is the weekday narrowed to it. A phone that already shows Wednesday would not ring
// for "2", so it gets all seven.
test.each([
  ['2025-06-10', '2025-06-10', '2'],
  ['2025-06-11', '2025-06-10', '1,2,3,4,5,6,7'],
  ['2025-06-10', '2025-06-09', '1,2,3,4,5,6,7'],
])('the last doses of a plan ring on a phone that shows %s on %s', (shown, day, weekdays) => {
  localStore.set('phoneModel', 'HOM')
  setClock(`${shown}T12:00`)
  noteServerTime(new Date(), { date: new Date(`${day}T12:00`).toUTCString() })
  onTestFinished(() => noteServerTime(new Date(), { date: new Date().toUTCString() }))
  const { local } = remindEntries({ ...remind, repeatWeekFrequency: '', remindTimeEnd: '2025-06-10' })
  expect(local!.data!.map(({ weeks }) => weeks!.join())).toEqual([weekdays, weekdays])
})

// The later day counts: a plan that has begun on 2 June starts at `localFrom`, one that begins on
// 20 June keeps its own day.
test.each([
  ['2025-06-02', '2025-06-10'],
  ['2025-06-20', '2025-06-20'],
])('local reminders of one that begins on %s may begin on %s', (remindTime, day) => {
  localStore.set('phoneModel', 'IOS')
  const { local } = remindEntries({ ...remind, remindTime }, { localFrom: '2025-06-10' })
  const { year, month, day: date } = local!.data![0]!
  expect([year, month, date]).toEqual(day.split('-').map(Number))
})

test('the phone reminds in its own time', () => {
  localStore.set('phoneModel', 'HOM')
  saveState({ on: true, deltaMin: 420, users: ['1'] })
  const abroad = { ...remind, takeTime: '15:00;03:00' }
  // 420 minutes are seven hours: 15:00 becomes 08:00, and 03:00 goes back past midnight to 20:00.
  // Alarms count weekdays from Sunday as "1", so Monday and Wednesday are "2" and "4".
  expect(remindAlarmData(abroad, '我').alarmData).toEqual([
    { hourOfDay: '08', minute: '00', description: '甲    我', weeks: ['2', '4'] },
    { hourOfDay: '20', minute: '00', description: '甲    我', weeks: ['2', '4'] },
  ])
  expect(remindEntries(abroad).local!.data![0]!.hourOfDay).toBe('08')
  // User 2 is not among the `users` of the time zone state, so the hour stays as written.
  expect(remindEntries({ ...abroad, takeUser: 2 }).calendar!.calendarData[0]!.hourOfDay).toBe('15')
})

test('water is reminded of at the times in use, a re-visit once on its day', () => {
  localStore.set('phoneModel', 'OpenHarmony')
  const drink = {
    id: 1,
    drinkTime: '07:00;09:00;11:00',
    drinkTimeCheckList: '1;0;1',
    remindWay: '2;3',
    calendarId: '',
    localhostId: '',
  }
  const water = waterEntries(drink)
  expect(water.calendar!.calendarData.map(({ hourOfDay }) => hourOfDay)).toEqual(['07', '11'])
  expect(water.local!.data).toMatchObject([
    { id: '-1', title: '多喝水，少生病', weeks: { length: 7 } },
    { hourOfDay: '11' },
  ])
  // With no time in use there is no entry at all, rather than a payload with an empty list.
  expect(waterEntries({ ...drink, drinkTimeCheckList: '0;0;0' })).toMatchObject({
    calendar: undefined,
    local: undefined,
  })

  const visit = { content: '复查血脂', hospitalName: '市一院', remindWay: '2', remindTime: '2025-07-01 08:30:00' }
  const [entry] = revisitEntries(visit).calendar!.calendarData
  expect(entry).toMatchObject({ title: '市一院复查血脂', drugName: '复查血脂', startDate: '01', startMinute: '30' })
  // A rule would repeat the visit, which has a single date.
  expect(entry!.freq).toBeUndefined()
})
