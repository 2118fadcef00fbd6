/*
 * Pins down the forms in which dates are written and read, the distances between them, the
 * arithmetic of calendar days and the solar terms. Most cases are tables of input and expected
 * result. The instants are built from local parts, so that the written forms don't hang on the
 * zone of the machine, and the test of the changing clocks sets a zone of its own.
 */
import { afterEach, describe, expect, it } from 'vitest'
import * as dates from './dates.ts'
import { addDays, dayDiff, dayNumber, dayOf, daysInMonth, formatDateParts, minuteOfDay, weekdayOf } from './days.ts'
import { yearSolarTerms, getSolarTerm } from './solarTerm.ts'

const zone = process.env.TZ
afterEach(() => void (process.env.TZ = zone))

/**
 * Month 2 is March. Month, day, hour, minute and second have one digit each, so that a missing or
 * needless zero shows.
 */
const instant = new Date(2024, 2, 5, 7, 8, 9)

describe('forms of dates', () => {
  // The calls run while the table is built; the test itself only compares, and takes the result as
  // its name.
  it.each([
    [dates.getSpecificDate(instant), '2024-03-05'],
    [dates.getSpecificDate(instant, 'noyear'), '03/05 07:08'],
    [dates.getSpecificDate(instant, '-'), '03-05 07:08'],
    [dates.getSpecificDate(instant, 'year'), '2024/03/05 07:08'],
    [dates.getSpecificDate(instant, 'time_1'), '2024-03-05 07:08:09'],
    [dates.getSpecificDate(instant, 'time'), '2024-03-05 07:08'],
    [dates.getSpecificDate(instant, true), '2024-03-05 07:08'],
    [dates.getNowTime(instant), '2024-3-5 7:08:09'],
    [dates.getNowTime1('2024-03-05 07:08:09'), '2024-3-5 7:08'],
    [dates.getRemindNowTime(instant), '2024年3月5日'],
    [dates.getRemindNowTime(instant, 'dot'), '2024/3/5'],
    [dates.getDateTime(instant, true), '07:08'],
    [dates.getDateTime(instant), '0708'],
    [dates.getDateTime1(instant), '07:08:09'],
    [dates.getSpecificDate('tomorrow'), ''],
  ])('%s', (shown, expected) => expect(shown).toBe(expected))

  // The first text is cut at fixed places by `toDate`, the other four go through its pattern,
  // which drops the fraction. All must give the same local time.
  it.each([
    '2024-03-05 07:08:09',
    '2024-3-5 7:8:9',
    '2024/3/5 7:08:09',
    '2024-03-05T07:08:09',
    '2024-03-05 07:08:09.0',
  ])('reads %s as a time of the device', (text) => expect(dates.getNowTime(text)).toBe('2024-3-5 7:08:09'))

  it('names the weekday', () => {
    expect(dates.addCalendar('2024-03-10 07:08')).toMatchObject({
      hh: 7,
      mf: '08',
      ss: '00',
      mm: 3,
      day: 0,
      week: '星期天',
    })
  })
})

describe('distances', () => {
  // Part of a day rounds up: one day and a minute make 2. Zero and NaN both fall back to 1, but a
  // negative distance stays negative.
  it.each([
    ['2024-03-05', '2024-03-05', 1],
    ['2024-03-05', '2024-03-07', 2],
    ['2024-03-05', '2024-03-06 00:01', 2],
    ['2024-03-07', '2024-03-05', -2],
    ['2024-03-07', 'never', 1],
  ])('timeDifferDay from %s to %s', (a, b, days) => expect(dates.timeDifferDay(a, b)).toBe(days))

  it('counts the night in which the clocks change as one day', () => {
    process.env.TZ = 'Europe/Berlin'
    // Proves that the zone is in force: this day has 25 hours. Divided by 24 and rounded up, it
    // would count as 2 without the correction by the zone offset.
    expect(new Date(2024, 9, 28).getTime() - new Date(2024, 9, 27).getTime()).toBe(25 * 3_600_000)
    expect(dates.timeDifferDay('2024-10-27', '2024-10-28')).toBe(1)
    // The reverse case: these two days have only 47 hours.
    expect(dates.getTimeDifference('2024-03-30', '2024-04-01')).toBe(2)
    expect(dayDiff('2024-11-01', '2024-10-01')).toBe(31)
  })

  it('isTimeBeforeSevenDays turns after five days', () => {
    const now = new Date(2024, 2, 10, 12)
    // Exactly five days are not yet more than five; one second further is.
    expect(dates.isTimeBeforeSevenDays('2024-03-05 12:00:00', now)).toBe(false)
    expect(dates.isTimeBeforeSevenDays('2024-03-05 11:59:59', now)).toBe(true)
  })
})

describe('calendar days', () => {
  it('cross months and years', () => {
    expect(addDays('2023-12-31', 1)).toBe('2024-01-01')
    expect(addDays('2024-3-1', -1)).toBe('2024-02-29')
    expect(dayOf('2024/3/5 7:08')).toBe('2024-03-05')
    expect(dayNumber('')).toBeNaN()
    expect(weekdayOf('2024-03-10')).toBe(0)
    // `daysInMonth` counts months from 0, so these are January, February of a leap year and April.
    expect([0, 1, 3].map((month) => daysInMonth(2024, month))).toEqual([31, 29, 30])
  })

  it('formatDateParts writes a time only with an hour', () => {
    expect(formatDateParts(2024, 5, 7)).toBe('2024-05-07')
    expect(formatDateParts(2024, 5, 7, 9, 5, 0)).toBe('2024-05-07 09:05:00')
    // Hour 0 is an hour: midnight must not pass for a missing time.
    expect(formatDateParts(2024, 5, 7, 0, 5, 0)).toBe('2024-05-07 00:05:00')
  })

  // 8 × 60 + 5 = 485, and seconds don't count. A text without a time gives NaN, so that it can't
  // be taken for midnight, which is 0.
  it.each([
    ['08:05', 485],
    ['8:5:00', 485],
    ['0:00', 0],
    ['', Number.NaN],
    ['noon', Number.NaN],
  ])('minute of %s', (time, minute) => expect(minuteOfDay(time)).toBe(minute))
})

describe('solar terms', () => {
  it.each([
    [2025, 2, 3, '立春'],
    [2026, 2, 4, '立春'],
    [2026, 4, 5, '清明'],
    [2025, 12, 21, '冬至'],
    [2025, 2, 6, ''],
  ])('%i-%i-%i %s', (y, m, d, term) => expect(getSolarTerm(new Date(y, m - 1, d))).toBe(term))

  it('every year has 24', () => {
    for (let year = 1990; year <= 2110; year++)
      expect(new Set(yearSolarTerms(year).values()).size, String(year)).toBe(24)
    // With 24 different names and 24 entries, no term is missing and none stands twice.
    for (let year = 1990; year <= 2110; year++) expect(yearSolarTerms(year).size, String(year)).toBe(24)
  })

  // Unlike in the written forms, an absent date doesn't mean now here.
  it('is empty without a date', () => {
    expect(getSolarTerm(undefined)).toBe('')
    expect(getSolarTerm(new Date(Number.NaN))).toBe('')
  })
})
