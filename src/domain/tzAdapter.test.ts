/*
 * Checks the arithmetic between stored server times and shown device times, and for which days and
 * take users it applies. Most cases share one adapter whose stored times are 420 minutes ahead;
 * those that read the device's zone set process.env.TZ first. The journey test chains switchedOn
 * and switchedOff, as each builds on the past stays that the one before has left.
 */
import { afterEach, expect, test } from 'vitest'
import { dayNumber } from './days.ts'
import {
  deviceDay,
  display,
  displayTakeTimeString,
  formatServerTime,
  fuzzyMatchClockTime,
  shiftTime,
  stored,
  storedTakeTimeString,
  switchedOff,
  switchedOn,
  userInScope,
} from './tzAdapter.ts'
import type { TzAdapter } from './tzAdapter.ts'

const home = process.env.TZ
afterEach(() => {
  process.env.TZ = home
})

/** A traveller in a zone one hour east of UTC. */
const abroad: TzAdapter = { on: true, deltaMin: 420, lastDeltaMin: 0, applyDate: '2024-05-01' }

// A full circle of 1440 minutes still pads 8:5 to 08:05, while a move by 0 gives the text back
// untouched. Seconds are carried along, and an hour that is no number counts as 0.
test.each([
  ['00:10', -30, '23:40'],
  ['23:50', 30, '00:20'],
  ['8:5', 60, '09:05'],
  ['8:5', 1440, '08:05'],
  ['15:00:30', -420, '08:00:30'],
  ['xx:15', 60, '01:15'],
  ['8:5', 0, '8:5'],
  ['', 60, ''],
])('%s moved by %i minutes is %s', (time, minutes, result) => expect(shiftTime(time, minutes)).toBe(result))

test("shown and stored times are each other's inverse, and the day stays", () => {
  expect(stored(abroad, '08:00', 1)).toBe('15:00')
  expect(display(abroad, '15:00', '2024-05-01', 1)).toBe('08:00')
  expect(display(abroad, '03:00', '2024-05-02', 1)).toBe('20:00')
  // The empty place between the times survives both ways, so the places in the list stay the same.
  expect(storedTakeTimeString(abroad, '08:00;;20:00', 1)).toBe('15:00;;03:00')
  expect(displayTakeTimeString(abroad, '15:00;;03:00', 1)).toBe('08:00;;20:00')
})

test('days before the change keep their stored times, however the day is written', () => {
  // Compared as text, 2024-4-30 would come after 2024-05-01; day numbers put it before the change.
  expect(display(abroad, '15:00', '2024-4-30', 1)).toBe('15:00')
  expect(display(abroad, '15:00', '2024-5-1', 1)).toBe('08:00')
})

test.each<[string, TzAdapter | undefined, number | string | undefined, string]>([
  ['nothing stored', undefined, 1, '15:00'],
  ['switched off', { ...abroad, on: false }, 1, '15:00'],
  ['everybody', { ...abroad, users: [] }, undefined, '08:00'],
  ['a chosen take user, by number or text', { ...abroad, users: ['12', '34'] }, 34, '08:00'],
  ['another take user', { ...abroad, users: ['12', '34'] }, 56, '15:00'],
  ['no take user', { ...abroad, users: ['12', '34'] }, undefined, '15:00'],
])('%s: 15:00 shows as expected', (_name, adapter, user, shown) => {
  expect(display(adapter, '15:00', '2024-06-01', user)).toBe(shown)
  // Scope looks at the users alone, so an adapter that is off still has everybody in scope
  // although it moves nothing.
  expect(userInScope(adapter, user)).toBe(shown === '08:00' || !adapter?.on)
})

test("a clock-in shows on the device's clock from the day of the change on", () => {
  process.env.TZ = 'Europe/Lisbon' // UTC+1 in summer
  expect(formatServerTime(abroad, '2024-05-01 15:00:00', '2024-05-01', 1)).toBe('08:00')
  expect(formatServerTime(abroad, '2024-05-01 15:00:00', '2024-04-30', 1)).toBe('15:00')
  // The difference is worked out for the date itself: Lisbon is at UTC+0 in December, so 480
  // minutes apply and not the 420 kept in deltaMin.
  expect(formatServerTime(abroad, '2024-12-01 15:00:00', '2024-12-01', 1)).toBe('07:00')
  // 01:30 does not exist in Lisbon on the night on which its clocks go forward, but it did on the server
  expect(formatServerTime(undefined, '2024-03-31 01:30:00', '2024-03-31', 1)).toBe('01:30')
  expect(formatServerTime(abroad, 'soon', '2024-05-01', 1)).toBe('soon')
  expect(formatServerTime(abroad, '', '2024-05-01', 1)).toBe('')
})

test('what was changed at home keeps its day while somebody else has gone on a journey alone', () => {
  process.env.TZ = 'Pacific/Honolulu'
  // The moves happen at noon by the server's clock, so a dose at 13:07 on the same day would come
  // after them.
  const at = (day: string) => ({ applyDate: day, applyTime: Date.parse(`${day}T12:00+08:00`) })
  let tz = switchedOn(undefined, { deltaMin: 60, users: ['1', '2'], ...at('2027-01-12') })
  tz = switchedOn(switchedOff(tz, { zone: 0, ...at('2027-01-18') }), {
    deltaMin: 1080,
    users: ['1'],
    ...at('2027-01-21'),
  })
  // Both were at home on that day, so the difference is 0. By Honolulu's 1080 minutes, 13:07 would
  // fall on the evening of 2027-01-18.
  for (const user of [1, 2]) expect(deviceDay(tz, '2027-01-19 13:07:00', user)).toBe(dayNumber('2027-01-19'))
  expect(deviceDay(tz, '2027-01-23 13:07:00', 2)).toBe(dayNumber('2027-01-23'))
  // Only user 1 has moved on: 08:00 less 18 hours is 14:00. User 2 keeps the stay at home, with a
  // difference of 0.
  expect([1, 2].map((user) => display(tz, '08:00', '2027-01-21', user))).toEqual(['14:00', '08:00'])
})

// While the adapter is on, the present and the last difference are taken off the take time; once
// it is off, the last one is added, so 08:00 finds 15:00. A difference of 0 is skipped, which is
// why equal times don't match here.
test.each<[string, string, TzAdapter | undefined, boolean]>([
  ['15:00', '08:00', abroad, true],
  ['15:00', '14:00', { ...abroad, lastDeltaMin: 60 }, true],
  ['08:00', '15:00', switchedOff(abroad, {}), true],
  ['08:00', '15:00', switchedOff({ ...abroad, deltaMin: 0, lastDeltaMin: 420 }, {}), true],
  ['08:00', '08:00', { on: false, deltaMin: 0, lastDeltaMin: 0 }, false],
  ['15:00', '08:00', { ...abroad, users: ['2'] }, false],
  ['15:00', '08:00', undefined, false],
  ['', '', abroad, false],
])('a dose of %s clocked in at %s belongs together: case %#', (takeTime, clockTime, adapter, match) =>
  expect(fuzzyMatchClockTime(adapter, takeTime, clockTime, 1)).toBe(match),
)
