/*
 * Checks whose clock decides whether a dose can be taken, for a user in New York or Sydney and
 * takers who may be at home in UTC+8. Each case sets the zone of the process, gets the present
 * moment from takerClock and sorts the dose by its day first and its time second.
 */
import { afterEach, expect, test } from 'vitest'
import { dayOfDate } from './days.ts'
import { isFarAhead } from './doseWindow.ts'
import { takerClock } from './takerClock.ts'
import type { TzAdapter } from './tzAdapter.ts'

const home = process.env.TZ
afterEach(() => void (process.env.TZ = home))

/**
 * The login account is 10, so only self counts as the user; the mother has an account of her own.
 */
const people = {
  self: { takeUser: 1, isOneself: '1', userId: 10 },
  mother: { takeUser: 2, isOneself: '0', userId: 20 },
  /** without an account: nobody knows where he is, unless the adapter was switched on for others */
  child: { takeUser: 3, isOneself: '0', userId: undefined },
} as const
/**
 * New York in summer is 720 minutes behind the server. The child, take user 3, is out of scope
 * here, and an adapter that is on then puts him on the server's clock even for today.
 */
const forSelf: TzAdapter = { on: true, deltaMin: 720, users: ['1'] }
const forBoth: TzAdapter = { ...forSelf, users: ['1', '3'] }

const [newYork, sydney] = ['America/New_York', 'Australia/Sydney']
/**
 * On the server this is already 08:05 on 2027-07-08, so the mother's dose of 08:00 tomorrow is due
 * while the user's own day has not begun.
 */
const evening = '2027-07-07T20:05-04:00'
const [today, tomorrow] = ['2027-07-07', '2027-07-08']

/** What a tap on the dose of a day finds: the day has not begun, it is far ahead, or it can be taken at once. */
test.each<[string, string, keyof typeof people, TzAdapter | undefined, string, string, string]>([
  [newYork, evening, 'mother', undefined, tomorrow, '08:00', 'taken'],
  [newYork, evening, 'mother', undefined, tomorrow, '20:00', 'far ahead'],
  [newYork, '2027-07-07T08:05-04:00', 'mother', undefined, today, '20:00', 'taken'],
  [newYork, '2027-07-07T08:05-04:00', 'mother', undefined, tomorrow, '08:00', 'not begun'],
  [newYork, evening, 'self', undefined, tomorrow, '08:00', 'not begun'],
  [newYork, evening, 'self', forSelf, tomorrow, '08:00', 'not begun'],
  [newYork, evening, 'child', undefined, tomorrow, '08:00', 'taken'],
  [newYork, evening, 'child', forSelf, tomorrow, '08:00', 'taken'],
  [newYork, evening, 'child', forBoth, tomorrow, '08:00', 'not begun'],
  [newYork, '2027-07-07T08:05-04:00', 'child', undefined, today, '20:00', 'far ahead'],
  [newYork, '2027-07-07T08:05-04:00', 'child', forSelf, today, '20:00', 'taken'],
  [sydney, '2027-07-08T01:00+10:00', 'mother', undefined, tomorrow, '08:00', 'not begun'],
  [sydney, '2027-07-08T01:00+10:00', 'self', undefined, tomorrow, '02:00', 'taken'],
])('in %s at %s, %s, adapter %j, %s %s: %s', (zone, at, who, tz, day, time, expected) => {
  // Must come before takerClock and dayOfDate, which read the parts of a date in the zone of the
  // process.
  process.env.TZ = zone
  const present = takerClock(people[who], day, new Date(at), 10, tz)
  // Days written as YYYY-MM-DD compare as text in the order of the calendar.
  const found = day > dayOfDate(present) ? 'not begun' : isFarAhead(time, day, present) ? 'far ahead' : 'taken'
  expect(found).toBe(expected)
})
