/*
 * Checks the pure rules behind the pickers: typing a time on the digit pad, laying out a month,
 * reading dates, counting days and cleaning time fields. The pad cases run a row of taps through
 * openTime, pressKey and chooseField, each tap working on the entry that the last one returned.
 * The present time is passed in as a fixed date, so no result depends on the clock.
 */
import { describe, expect, it, test } from 'vitest'
import { clampTimePart, monthGrid, readDateValue, spanDays, typeTimePart } from './monthGrid.ts'
import { chooseField, openTime, pressKey, typedTime, wrongField } from './timeEntry.ts'
import type { PadKey, TimeEntry } from './timeEntry.ts'

/** Keys of the pad, and "h" and "m" for a tap on the box of the hour or the minute. */
const type = (value: string, ...taps: (PadKey | 'h' | 'm')[]): TimeEntry =>
  taps.reduce(
    (entry, tap) =>
      tap === 'h' ? chooseField(entry, 'hour') : tap === 'm' ? chooseField(entry, 'minute') : pressKey(entry, tap),
    openTime(value),
  )

describe('digit pad', () => {
  // Text without digits falls back to 07 for the hour and 00 for the minute, and a third part such
  // as seconds is dropped.
  it.each([
    ['', '07:00'],
    ['9:30', '09:30'],
    ['00:05', '00:05'],
    ['-- : --', '07:00'],
    ['21:15:00', '21:15'],
  ])('opens "%s" at %s', (value, time) => expect(typedTime(openTime(value))).toBe(time))

  // In the first case "2" replaces the fresh 08 and "3" makes 23, a valid hour, so the minute
  // becomes active and fresh; "4" then replaces 15 and "5" gives 45. What "00" does depends on the
  // hour: after exactly one typed digit it fills the minutes, while a fresh, empty or impossible
  // hour becomes 00 itself.
  it.each<[string, Parameters<typeof type>, string, string, 'hour' | 'minute']>([
    ['two digits lead on to the minute', ['08:15', '2', '3', '4', '5'], '23', '45', 'minute'],
    ['an impossible hour stays', ['', '2', '5'], '25', '00', 'hour'],
    ['and can be put right', ['', '2', '5', 'back', '3'], '23', '00', 'minute'],
    ['a third digit is ignored', ['', '2', '5', '1'], '25', '00', 'hour'],
    ['one digit becomes two when the other box is tapped', ['', '9', 'm'], '09', '00', 'minute'],
    ['"00" is a whole hour', ['', '00', '3'], '00', '3', 'minute'],
    ['after one digit of the hour "00" is the minutes', ['08:15', '8', '00'], '08', '00', 'minute'],
    ['also where it could begin a later hour', ['08:15', '1', '00'], '01', '00', 'minute'],
    ['and where it is what is left of another', ['21:15', '2', '5', 'back', '00'], '02', '00', 'minute'],
    ['"00" after two digits is the minutes too', ['08:15', '2', '1', '00'], '21', '00', 'minute'],
    ['an hour that was there gives way to "00"', ['08:15', 'h', '00'], '00', '15', 'minute'],
    ['so does one that was emptied', ['08:15', 'back', 'back', '00'], '00', '15', 'minute'],
    ['and one that the clock lacks', ['08:15', '2', '5', '00'], '00', '15', 'minute'],
    ['"00" replaces a typed minute', ['08:15', 'm', '3', '00'], '08', '00', 'minute'],
    ['a tapped box is typed anew', ['08:15', 'm', 'm', '4'], '08', '4', 'minute'],
    ['an emptied field stays empty', ['08:15', 'back', 'back', 'back'], '', '15', 'hour'],
  ])('%s', (_, taps, hour, minute, active) => expect(type(...taps)).toMatchObject({ hour, minute, active }))

  it('has a time only while the clock has it', () => {
    expect(
      [type('', '9'), type('', '2', '5'), type('', 'back', 'back'), type('', 'm', '6', '0')].map(typedTime),
    ).toEqual(['09:00', undefined, undefined, undefined])
    // The lone "9" is not marked wrong, because a field is judged only once it has two digits.
    expect([type('', '9'), type('', '2', '5'), type('', 'm', '6', '0')].map(wrongField)).toEqual([
      undefined,
      'hour',
      'minute',
    ])
  })
})

describe('month calendar', () => {
  // Months count from 0, so 2024, 6 is July 2024. September 2024 begins on a Sunday, which puts
  // six days of August before it: the grid runs from 26 August to 6 October.
  it.each([
    ['a Monday', 2024, 6, '2024-6-1', '2024-7-11'],
    ['a Sunday', 2024, 8, '2024-7-26', '2024-9-6'],
    ['a Wednesday, a year before', 2025, 0, '2024-11-30', '2025-1-9'],
  ])('a month that begins on %s', (_, year, month, first, last) => {
    // The selected date carries a time of day to show that only its calendar day matters.
    const cells = monthGrid(year, month, new Date(year, month, 1, 14, 30))
    expect([cells[0]?.key, cells.at(-1)?.key, cells.length]).toEqual([first, last, 42])
    expect(cells.filter(({ selected }) => selected)).toEqual([
      { key: `${year}-${month}-1`, year, month, day: 1, outside: false, selected: true },
    ])
  })

  const now = new Date(2025, 2, 5, 9, 41)
  // Strings without a zone are read as local time. Text that is no date and NaN end at the same
  // fallback as an empty value.
  it.each([
    ['2025-05-07 08:05:00', new Date(2025, 4, 7, 8, 5)],
    ['2025/5/7', new Date(2025, 4, 7)],
    ['2025-05-07T08:05', new Date(2025, 4, 7, 8, 5)],
    [new Date(2025, 4, 7).getTime(), new Date(2025, 4, 7)],
    ['长期有效', now],
    [Number.NaN, now],
    ['', now],
    [undefined, now],
  ])('reads %s', (value, date) => expect(readDateValue(value, now)).toEqual(date))

  it('counts the first and the last day of a span', () => {
    // The span starts a minute before midnight, yet 1 May still counts as one day, since whole
    // days are compared and not hours. Day 0 of May is 30 April, before the start, so there is no
    // count.
    const first = new Date(2025, 4, 1, 23, 59)
    expect([1, 31, 0].map((day) => spanDays(first, new Date(2025, 4, day)))).toEqual([1, 31, undefined])
  })
})

test('a time field keeps what the clock has', () => {
  // On the first key after entering, only the last digit counts: "087" is the old 08 with a 7
  // typed behind it.
  expect(typeTimePart('087', true, 23)).toBe('7')
  // 79 is above 23, so the first digit is kept; "195" is cut to two digits before it is compared.
  expect([typeTimePart('79', false, 23), typeTimePart('195', false, 23), typeTimePart('1时', false, 23)]).toEqual([
    '7',
    '19',
    '1',
  ])
  // An empty text and a negative number both end at 00, and 99 is brought down to 59.
  expect(['7', '', '-3', '99'].map((text) => clampTimePart(text, 59))).toEqual(['07', '00', '00', '59'])
})
