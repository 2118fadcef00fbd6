/*
 * Checks what a day shows after the plan of a reminder was changed. Days gone by follow the
 * changed rule of days, while a dose that was taken stays, even where the new plan has no room for
 * it. `remind` builds one record with two clock-ins, and the tests lay the fields of a change over
 * it. `slotsOn` takes that record through `daySchedule`, and the marks and figures of the same
 * days come from `evaluateDay`, `remindStatuses` and `adherenceOf`, so that cards and counts have
 * to agree.
 */
import { describe, expect, it } from 'vitest'
import type { Remind, RemindTakeTime } from '@/contract/remind.ts'
import { adherenceOf } from './adherence.ts'
import { daySchedule, type DayRules } from './daySchedule.ts'
import { evaluateDay } from './dayStatus.ts'
import { remindStatuses } from './monthStatus.ts'
import { calendarRules, memberDayRules } from './screenRules.ts'
import type { TzAdapter } from './tzAdapter.ts'

/** A plan is changed on Monday the 10th at 10:00. On Wednesday the 5th and that morning its first dose was taken. */
const today = '2025-03-10'
const taken = ['2025-03-05', today]
/**
 * 1 to 16 March: nine days before the change, its own day and six after it.
 */
const days = Array.from({ length: 16 }, (_, at) => `2025-03-${String(at + 1).padStart(2, '0')}`)
const entry = (takeTime: string, dose: string, createTime: string): RemindTakeTime => ({ takeTime, dose, createTime })
const first = entry('08:00;20:00', '1', '2025-03-01 00:00:00')

/**
 * The given fields are spread last, so that they win over the plan above them. Unless a case says
 * otherwise, the change is dated by `updateTime` alone.
 */
const remind = (fields: Partial<Remind>) =>
  ({
    id: 1,
    takeTime: '08:00;20:00',
    dose: '1',
    remindTime: '2025-03-01',
    remindTimeEnd: '2036-03-01',
    takeUser: 5,
    createTime: '2025-03-01 07:00:00',
    updateTime: `${today} 10:00:00`,
    remindTakeTimeList: [first],
    clockList: taken.map((clockDate, at) => ({
      id: at + 1,
      remindId: 1,
      clockDate,
      clockTime: '08:00',
      createTime: `${clockDate} 08:05:12`,
    })),
    ...fields,
  }) as Remind

/**
 * The home screen has no rules of its own. Running the cases under all three sets shows that no
 * screen's rules hide a dose that was taken.
 */
const screens: Record<string, DayRules> = {
  home: {},
  member: memberDayRules,
  month: calendarRules,
}
const slotsOn = (record: Remind, day: string, rules: DayRules = {}, tz?: TzAdapter) =>
  daySchedule([record], day, tz, rules).cards.flatMap(({ takeTimeList }) => takeTimeList)

// The last column lists the days of March up to the 10th that the changed plan admits. A
// `repeatFrequency` of 2 leaves two days free between doses: 1, 4, 7, 10. Two days on and five off
// make a period of seven: 1, 2, then 8, 9.
describe.each<[string, Partial<Remind>, admitted: string]>([
  ['every day', {}, '1 2 3 4 5 6 7 8 9 10'],
  ['on Saturdays', { repeatWeekFrequency: '["六"]' }, '1 8'],
  ['every third day', { repeatFrequency: 2 }, '1 4 7 10'],
  ['in a cycle', { executeFrequency: 2, repeatFrequency: 5 }, '1 2 8 9'],
  ['from a later day on', { remindTime: '2025-03-12' }, ''],
])('a plan that is due %s since today', (_, fields, admitted) => {
  const changed = remind(fields)
  // "2025-03-05" becomes "05", then 5, then "5", as the list has no leading zeros. An empty list
  // splits into one empty text, which equals no day.
  const isAdmitted = (day: string) => admitted.split(' ').includes(String(Number(day.slice(-2))))
  const past = days.filter((day) => day < today)

  it.each(Object.entries(screens))('judges the past, and hides nothing that was taken: %s', (_name, rules) => {
    const shown = (day: string) => slotsOn(changed, day, rules).map(({ newTime, isSelect }) => [newTime, isSelect])
    const evening = ['20:00', false]
    for (const day of past) {
      const isTaken = taken.includes(day)
      // With Saturdays only, the 5th shows both slots because its 08:00 was taken, the 8th shows
      // both open, and the 6th shows nothing. The day is passed as the message, so that a failure
      // names it.
      expect(shown(day), day).toEqual(isTaken || isAdmitted(day) ? [['08:00', isTaken], evening] : [])
    }
    // Who has changed the plan this morning waits for no dose of tonight that it doesn't know.
    expect(shown(today)).toEqual([['08:00', true], ...(isAdmitted(today) ? [evening] : [])])
  })

  it('says the same in marks and figures', () => {
    const [statuses, on] = [remindStatuses(changed, days), adherenceOf(changed)]
    for (const [at, day] of past.entries()) {
      const count = Number(taken.includes(day))
      const isShown = count > 0 || isAdmitted(day)
      // One dose of two makes status 2, none makes 3. A day without slots is -1 for `evaluateDay`,
      // but undefined in the other two results.
      const status = count ? 2 : 3
      expect(evaluateDay([changed], day, new Date(`${today}T12:00`)).dayStatus, day).toBe(isShown ? status : -1)
      // `past` is the beginning of `days`, so the same index finds the same day in both.
      expect(statuses[at], day).toBe(isShown ? status : undefined)
      expect(on(day), day).toEqual(isShown ? { planned: 2, taken: count, punctual: count } : undefined)
    }
  })
})

// Each change takes the ground from under the 08:00 dose in another way: its time is gone, its
// amount differs, or the 5th now lies after the end, before the first hour or outside the repeat.
it.each<[string, Partial<Remind>]>([
  [
    'other times',
    { takeTime: '09:00;21:00', remindTakeTimeList: [first, entry('09:00;21:00', '1', `${today} 10:00:00`)] },
  ],
  ['fewer times', { takeTime: '20:00', remindTakeTimeList: [first, entry('20:00', '1', `${today} 10:00:00`)] }],
  ['another dose', { dose: '2', remindTakeTimeList: [first, entry('08:00;20:00', '2', `${today} 10:00:00`)] }],
  ['an end before it', { remindTimeEnd: '2025-03-04' }],
  ['an hour at which it begins', { remindTime: '2025-03-05', remindTimeTime: '12:00' }],
  ['another repeat', { repeatWeekFrequency: '["六"]' }],
  ['other times that nobody has dated', { takeTime: '10:00', remindTakeTimeList: [] }],
])('what was taken stays after %s', (_, fields) => {
  for (const rules of Object.values(screens)) {
    for (const day of taken)
      expect(
        slotsOn(remind(fields), day, rules).filter(({ isSelect }) => isSelect),
        day,
      ).toHaveLength(1)
  }
})

it.each([
  ['three when only two are left', ['08:00', '12:00', '20:00'], '08:00;20:00'],
  ['two when only the later one is left', ['07:30', '08:00'], '08:00'],
])('doses that were taken stay %s', (_, times, takeTime) => {
  // The clock-ins are a second apart from 09:00:10 on, all before the change at 10:00.
  const clockList = times.map((clockTime, at) => ({
    id: at + 1,
    remindId: 1,
    clockDate: today,
    clockTime,
    createTime: `${today} 09:00:1${at}`,
  }))
  const remindTakeTimeList = [
    entry(times.join(';'), '1', '2025-03-01 00:00:00'),
    entry(takeTime, '2', `${today} 10:00:00`),
  ]
  const slots = slotsOn(remind({ takeTime, dose: '2', clockList, remindTakeTimeList }), today)
  // The amount is still "1", though the plan now says "2": what was taken keeps the dose that held
  // at that time. 12:00 and 07:30 keep their slots without a place in the new plan.
  expect(slots.map(({ newTime, isSelect, dose }) => [newTime, isSelect, dose])).toEqual(
    times.map((time) => [time, true, '1']),
  )
})

it('entries that change nothing leave every day as it is', () => {
  // A change of the days was once entered like this, and like that when it was taken back.
  const again = ['1', '01', '1'].map((dose, at) => entry('08:00;20:00', dose, `${today} 10:00:0${at}`))
  // "01" differs from "1" as text but not as an amount, so none of the three added entries may
  // count as a change.
  const doubled = remind({ remindTakeTimeList: [first, ...again] })
  for (const day of days) expect(slotsOn(doubled, day), day).toEqual(slotsOn(remind({}), day))
  expect(days.map(adherenceOf(doubled))).toEqual(days.map(adherenceOf(remind({}))))
})

it('a change in the evening, by the clock of a phone in New York, belongs to that day', () => {
  process.env.TZ = 'America/New_York'
  // The stored text already names the 11th, while on the phone it is still the evening of the
  // 10th.
  const changed = remind({ repeatWeekFrequency: '["六"]', updateTime: '2025-03-11 10:00:00' })
  // Only the dose that was taken is left, since a Monday is not admitted any more. Were the change
  // counted to the 11th, the 10th would be a day gone by, and its open 20:00 would show too.
  expect(slotsOn(changed, today).map(({ isSelect }) => isSelect)).toEqual([true])
})
