/*
 * Checks the time-zone adapter's stored state: the offset to the server, the edits of kept take
 * times, and how missing or damaged records are read. The functions go back to localStorage on
 * each call, so tests can write raw text there and ask at once.
 */
import { afterEach, beforeEach, expect, test } from 'vitest'
import * as tzAdapterState from './tzAdapterState.ts'

const home = process.env.TZ
beforeEach(() => localStorage.clear())
afterEach(() => {
  process.env.TZ = home
})

// Server offset less device offset: Kathmandu is 345 minutes ahead of UTC, and 480 - 345 = 135;
// Kiritimati is 840 ahead, which gives -360.
test.each([
  ['Asia/Shanghai', 0],
  ['Asia/Kathmandu', 135],
  ['Pacific/Honolulu', 1080],
  ['Pacific/Kiritimati', -360],
])('in %s the server is %i minutes ahead', (zone, minutes) => {
  process.env.TZ = zone
  expect(tzAdapterState.getDeltaMin()).toBe(minutes)
  expect(tzAdapterState.isDeltaZero()).toBe(minutes === 0)
})

test('a snapshot can be kept before anything is switched on', () => {
  tzAdapterState.setSnapshot(7, '08:00;20:00')
  tzAdapterState.setSnapshot(8, '12:00')
  expect(tzAdapterState.isOn()).toBe(false)
  // The text '8' removes what was kept under the number 8, as object keys are strings.
  tzAdapterState.removeSnapshot('8')
  expect(tzAdapterState.getState()).toEqual({ on: false, snapshot: { 7: '08:00;20:00' } })
  tzAdapterState.clearSnapshot()
  expect(tzAdapterState.getSnapshot(7)).toBeUndefined()
  tzAdapterState.saveState(null)
  expect(localStorage.length).toBe(0)
})

test('an unreadable record counts as none', () => {
  localStorage.setItem('tzAdapterState', '{on:')
  expect(tzAdapterState.stored('08:00', 1)).toBe('08:00')
  expect(tzAdapterState.userInScope(undefined)).toBe(true)
})

test('a damaged part leaves the rest as it is: the day shows, and no time is moved for those it is not meant for', () => {
  localStorage.setItem(
    'tzAdapterState',
    '{"on":true,"deltaMin":60,"users":"12","pastDeltas":null,"snapshot":{"1":5,"2":"08:00"}}',
  )
  const show = (user: number) => tzAdapterState.display('09:00', '2027-01-02', user)
  // The bare "12" is read as a list of one, so user 12 sees 09:00 moved back by 60 minutes, while
  // 13 is out of scope.
  expect([show(12), show(13)]).toEqual(['08:00', '09:00'])
  const isOutOfStep = (id: number) => tzAdapterState.isOutOfStep({ id, takeTime: '08:00', takeUser: 12 })
  // The number 5 is no text and is dropped, so reminder 1 has nothing to compare.
  expect([isOutOfStep(1), isOutOfStep(2)]).toEqual([false, true])
})
