/*
 * Checks that a dose is judged by the clock of the person who takes it, and a whole time by the
 * clock furthest on among its open doses.
 */
import { afterEach, expect, test, vi } from 'vitest'
import type { ShownCard } from '@/domain/daySchedule.ts'
import type { TakeTimeSlot } from '@/domain/doseSlots.ts'
import { doseWindowRule } from '@/domain/doseWindow.ts'
import { groupClock, rowStatus } from './timeStatus.ts'
import type { TimeRow } from './timeGroups.ts'

// Has to equal the userId of the "own" row, which makes the other row somebody else's.
vi.mock('@/shell/user/loginState.ts', () => ({ accountId: () => 10 }))

const home = process.env.TZ
afterEach(() => void (process.env.TZ = home))

const day = '2027-07-07'
const row = (who: 'own' | 'mother', isSelect = false): TimeRow => ({
  key: who,
  card: (who === 'own'
    ? { isOneself: '1', takeUser: 1, userId: 10 }
    : { isOneself: '0', takeUser: 2, userId: 20 }) as ShownCard,
  slot: { newTime: '20:00', isSelect } as TakeTimeSlot,
})

test('abroad, the dose of a mother at home is late while the own one of that time is still to come', () => {
  process.env.TZ = 'America/New_York'
  // This is 14:00 UTC: ten hours before 20:00 in New York, while a clock at UTC+8 already shows
  // 22:00.
  const now = new Date('2027-07-07T10:00-04:00')
  expect([row('own'), row('mother')].map((each) => rowStatus(each, day, now))).toEqual(['upcoming', 'late'])
  const whole = (...rows: TimeRow[]) => doseWindowRule('20:00', false, day, groupClock({ rows }, day, now))
  const paused = { ...row('mother'), card: { ...row('mother').card, isPauseToday: '1' } as ShownCard }
  const hers = [row('mother'), row('mother', true), paused]
  // Only her open dose makes the time late. Once it is taken or paused, her clock is left out and
  // the own one decides.
  expect(hers.map((each) => whole(row('own'), each))).toEqual(['late', 'upcoming', 'upcoming'])
})
