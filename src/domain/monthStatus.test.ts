/*
 * Checks the calendar's month view in three steps: the status of one reminder on each day of a
 * month, the merging of several reminders into one day status, and the agreement of both with the
 * cards of the day list. The literal tables fix the rules by hand, while the last check derives
 * its expectation from the day list's own functions, so the two ways of reckoning cannot drift
 * apart.
 */
import { expect, it } from 'vitest'
import type { Remind } from '@/contract/remind.ts'
import { dayCard, isDueOn } from './daySchedule.ts'
import { allTaken } from './doseClock.ts'
import { dayStatusAt, monthDays, remindStatuses } from './monthStatus.ts'
import { calendarRules } from './screenRules.ts'

const days = monthDays('2025-03')
const at = (day: number) => `2025-03-${String(day).padStart(2, '0')}`
const clock = (day: number, clockTime = '08:00') => ({
  clockDate: at(day),
  clockTime,
  createTime: `${at(day)} ${clockTime}:00`,
})
const remind = (fields: Partial<Remind>) =>
  ({
    id: 1,
    takeTime: '08:00',
    dose: '1',
    remindTime: '2025-03-01',
    createTime: '2025-03-01 07:00:00',
    takeUser: 5,
    ...fields,
  }) as Remind
/** the days on which it is due, with its status there */
const shown = (fields: Partial<Remind>) =>
  Object.fromEntries(
    remindStatuses(remind(fields), days).flatMap((status, place) =>
      status === undefined ? [] : [[place + 1, status]],
    ),
  )

// Expected objects map the day of March to its status: 1 all taken, 2 some, 3 none, 0 due without
// a time left; a day that is not due or paused is left out. 1 March 2025 is a Saturday, so Monday
// and Wednesday fall on the 3rd and 5th.
it.each<[string, Partial<Remind>, object]>([
  ['every third day', { repeatFrequency: '2', remindTimeEnd: at(8) }, { 1: 3, 4: 3, 7: 3 }],
  [
    'three days on, two off',
    { executeFrequency: 3, repeatFrequency: 2, remindTimeEnd: at(8) },
    { 1: 3, 2: 3, 3: 3, 6: 3, 7: 3, 8: 3 },
  ],
  [
    'weekdays, beside which take days say nothing',
    { repeatWeekFrequency: '["一","三"]', executeFrequency: 1, remindTimeEnd: at(9) },
    { 3: 3, 5: 3 },
  ],
  [
    'a dose at the very start and end of a plan',
    { remindTimeTime: '08:00', remindTimeEnd: at(2), remindTimeEndTime: '08:00' },
    { 1: 3, 2: 3 },
  ],
  ['no take time left on the first day', { remindTimeTime: '09:00', remindTimeEnd: at(2) }, { 1: 0, 2: 3 }],
  [
    'ended at ten, listed up to that day',
    {
      takeTime: '08:00;20:00',
      isCutOff: 1,
      clockList: [clock(3)],
      remindFeedbackList: [{ effectStatus: 1, takePeriodEnd: `${at(3)} 10:00:00` }],
    } as Partial<Remind>,
    { 1: 3, 2: 3, 3: 1 },
  ],
  [
    'pauses, the day of resuming among them, but none within a day',
    {
      remindTimeEnd: at(8),
      remindPauseRecordList: [
        { createTime: `${at(3)} 09:00:00`, endTime: `${at(5)} 09:00:00` },
        { createTime: `${at(7)} 09:00:00`, endTime: `${at(7)} 10:00:00` },
      ],
    },
    { 1: 3, 2: 3, 6: 3, 7: 3, 8: 3 },
  ],
  [
    'some and all taken',
    {
      takeTime: '08:00;20:00',
      clockList: [clock(1), clock(2), clock(2, '20:00')] as Remind['clockList'],
      remindTimeEnd: at(3),
    },
    { 1: 2, 2: 1, 3: 3 },
  ],
])('%s', (_, fields, expected) => {
  expect(shown(fields)).toEqual(expected)
})

it('a day is done when all of its reminders are, and open when none has begun', () => {
  const months = [
    [1, 1, 3, 2, undefined, 0],
    [1, 3, 3, 2, undefined, 1],
  ] as const
  // Read by column: 1 with 3 gives 2, and two undefined give -1. In the last column the 0 is
  // dropped before merging, so the 1 beside it decides alone.
  expect(months[0].map((_, place) => dayStatusAt(months, place))).toEqual([1, 2, 3, 2, -1, 1])
})

it('agrees on every day with the doses that are listed there, also for a traveller whose take times were changed', () => {
  const tz = { on: true, deltaMin: 420, applyDate: at(12) }
  const remindTakeTimeList = [
    { takeTime: '08:00', createTime: '2025-03-01 07:00:00' },
    { takeTime: '08:00;20:00', createTime: `${at(9)} 12:00:00` },
    { takeTime: '03:00;15:00', createTime: `${at(12)} 12:00:00` },
  ]
  // Every day has a clock-in, even after the plan's end on the 28th, where a day outside the plan
  // still counts as 1. Days 1, 4, 7 and so on have 20:00 and 15:00, the others 08:00, so names
  // often miss the take times of the day and takenStatus has to decide.
  const clockList = days.flatMap((_, place) =>
    place % 3 ? [clock(place + 1, '08:00')] : [clock(place + 1, '20:00'), clock(place + 1, '15:00')],
  )
  for (const adapter of [null, tz]) {
    const changed = remind({
      takeTime: '03:00;15:00',
      remindTakeTimeList,
      clockList: clockList as Remind['clockList'],
      remindTimeTime: '09:00',
      remindTimeEnd: at(28),
      remindTimeEndTime: '10:00',
    })
    const listed = days.map((day) => {
      if (!isDueOn(changed, day, calendarRules)) return undefined
      const card = dayCard(changed, day, adapter, undefined, calendarRules)
      if (!card) return 0
      return allTaken(card) ? 1 : changed.clockList!.some(({ clockDate }) => clockDate === day) ? 2 : 3
    })
    // undefined and 0 must match too: not due is something else than due without a time left.
    expect(remindStatuses(changed, days, adapter)).toEqual(listed)
  }
})
