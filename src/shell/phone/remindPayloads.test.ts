/*
 * Checks the calendar, local and alarm payloads built from one reminder, first across shells, then
 * with a time shift. The shell has to be stored before anything is built, because the builders
 * look it up as they run.
 */
import { beforeEach, expect, test } from 'vitest'
import type { ShellName } from '@/contract/native.ts'
import { remindAlarmData, remindCalendarData, remindLocalData } from './remindPayloads.ts'
import { localStore } from '../storage.ts'
import { saveState } from '../tzAdapterState.ts'

const remind = {
  medicineName: '甲',
  takeTime: '08:00;20:00',
  dose: '1;2',
  unit: '片',
  takeUser: 1,
  remindTime: '2025-06-02',
  remindTimeEnd: '2025-06-30',
  expirationDate: '2026-01-01',
  repeatWeekFrequency: '["一","三"]',
}

beforeEach(() => localStorage.clear())

// iOS gets no UNTIL in its rule: the end of 2025-06-30 becomes an expiration at the start of the
// next day. Its local entries are split by weekday too, so two times on two days make four.
test.each<[ShellName, calendarEnd: string, expirationDate: string, local: string[]]>([
  ['Android', 'UNTIL=20250630T235959Z', '2026-01-01', ['1,3', '1,3']],
  ['IOS', '', '2025-07-01 00:00:00', ['MO', 'WE', 'MO', 'WE']],
  ['HOM', 'UNTIL=20250630T235959Z', '2026-01-01', ['1,3', '1,3']],
])('a reminder on Mondays and Wednesdays on %s', (shell, end, expirationDate, local) => {
  localStore.set('phoneModel', shell)
  const [first, second] = remindCalendarData(remind).calendarData
  const freq = `FREQ=WEEKLY;WKST=SU;BYDAY=MO,WE;${end}`
  expect(first).toMatchObject({ title: '甲', drugName: '甲', dosageData: '1片', freq, expirationDate })
  expect(second).toMatchObject({ dosageData: '2片', remindTime: '2025-06-02' })
  const { data } = remindLocalData(remind, { id: '7' })
  // Without `weeks`, the day is the two letters before the closing semicolon of `freq`.
  expect(data!.map(({ weeks, freq }) => weeks?.join() ?? freq!.slice(-3, -1))).toEqual(local)
  expect(data![0]).toMatchObject({ title: '甲:1片', id: '7' })
})

test('the phone reminds in its own time', () => {
  localStore.set('phoneModel', 'Android')
  // 420 minutes are seven hours: 15:00 becomes 08:00, and 03:00 becomes 20:00.
  saveState({ on: true, deltaMin: 420, users: ['1'] })
  const { alarmData } = remindAlarmData({ ...remind, takeTime: '15:00;03:00' }, '我')
  expect(alarmData).toEqual([
    { hourOfDay: '08', minute: '00', description: '甲    我', weeks: ['2', '4'] },
    { hourOfDay: '20', minute: '00', description: '甲    我', weeks: ['2', '4'] },
  ])
  expect(remindLocalData({ ...remind, takeTime: '15:00' }).data![0]!.hourOfDay).toBe('08')
  // User 2 is not among the shifted `users`, so 15:00 stays.
  expect(remindCalendarData({ ...remind, takeTime: '15:00', takeUser: 2 }).calendarData[0]!.hourOfDay).toBe('15')
})
