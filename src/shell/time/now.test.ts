/*
 * Drives the shared clock through set times and checks when the displayed minute and day change
 * and when they must hold still.
 */
import { expect, it, vi } from 'vitest'
import { minute, moveClockOn, now, today } from './now.ts'
import { setClock } from '../../../tests/setup/clock.ts'

it('moves what is shown by whole minutes, and the day at midnight', () => {
  setClock('2025-03-07T23:59:10')
  const shown = minute.value
  expect(today.value).toBe('2025-03-07')

  setClock('2025-03-07T23:59:50')
  // Forty seconds on, still 23:59: the very same Date object stays, so nothing that depends on it
  // is computed again.
  expect(minute.value).toBe(shown)
  expect(now().getSeconds()).toBe(50)

  setClock('2025-03-08T00:00:00')
  expect(minute.value).not.toBe(shown)
  expect(today.value).toBe('2025-03-08')
})

it('follows a clock that was set back, and another time zone', () => {
  setClock('2025-03-08T00:30:00')
  setClock('2025-03-07T12:00:00')
  expect(today.value).toBe('2025-03-07')

  setClock('2025-03-07T23:30:00')
  // An offset 60 lower with the same instant: only the zone part of the mark differs, and that
  // alone must renew the minute.
  const zone = vi.spyOn(Date.prototype, 'getTimezoneOffset').mockReturnValue(now().getTimezoneOffset() - 60)
  const shown = minute.value
  moveClockOn()
  expect(minute.value).not.toBe(shown)
  zone.mockRestore()
})
