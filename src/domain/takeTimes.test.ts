/*
 * Checks which times and dose getTakeTime finds for a day, first from the history of changes and
 * then after trimming the first and last day. Each case overrides a few fields of one default
 * record and asks for a single day, so no state passes from one case to the next.
 */
import { describe, expect, it } from 'vitest'
import type { Remind } from '@/contract/remind.ts'
import { doseAt } from './doseAt.ts'
import { getTakeTime, type TakeTimeOptions } from './takeTimes.ts'

/**
 * Has no remindTakeTimeList unless a case adds one, and without it the record's own takeTime and
 * dose count.
 */
const remind = (fields: Partial<Remind> = {}) =>
  ({ takeTime: '08:00;12:00;20:00', dose: '1', remindTime: '2025-03-03', takeUser: 5, ...fields }) as Remind
const times = (fields: Partial<Remind>, day: string, options?: TakeTimeOptions) =>
  getTakeTime(remind(fields), day, options).times.join(' ')

// Without an adapter an entry is dated by the zone of the process: at UTC+8 the difference is 0
// and the written day counts.
describe('the history of take times', () => {
  const entry = (createTime: string, takeTime: string, dose = '') => ({ createTime, takeTime, dose })
  // The entries are out of order and one date lacks its zeros, so the rows hold only if they are
  // sorted by moment. The record's own 06:00 and dose 9 must not turn up, since two or more
  // entries overrule them.
  const edited = {
    takeTime: '06:00',
    dose: '9',
    remindTakeTimeList: [
      entry('2025-03-08 18:00:00', '22:00', '4'),
      entry('2025-03-01 00:00:00', '08:00'),
      entry('2025-03-08 10:00:00', '21:00', '3'),
      entry('2025-3-5 9:00:00', '20:00', '2'),
    ],
  }
  // Days before the first entry get its 08:00 and, as it has no dose, the 2 of the next entry that
  // has one. Of the two changes on 2025-03-08 the later one, at 18:00, holds for the whole day.
  it.each([
    ['2025-02-20', '08:00', '2'],
    ['2025-03-04', '08:00', '2'],
    ['2025-03-05', '20:00', '2'],
    ['2025-03-07', '20:00', '2'],
    ['2025-03-08', '22:00', '4'],
    ['2025-03-09', '22:00', '4'],
  ])('on %s: %s', (day, takeTime, dose) => {
    expect(getTakeTime(remind(edited), day)).toMatchObject({ times: [takeTime], dose })
  })

  // With one entry only its takeTime is read, so the 5 is ignored.
  it('takes the times of a single entry and the present dose', () => {
    expect(
      getTakeTime(remind({ remindTakeTimeList: [entry('2025-03-01', '07:00', '5')] }), '2025-03-04'),
    ).toMatchObject({ times: ['07:00'], dose: '1' })
  })
  it('keeps the dose of earlier days when its first entries were made on the day of the change', () => {
    const remindTakeTimeList = [
      entry('2025-03-08 10:00:00', '08:00'),
      entry('2025-03-08 10:02:00', '08:00', '1'),
      entry('2025-03-08 10:02:01', '09:00', '2'),
    ]
    const on = (day: string) => getTakeTime(remind({ dose: '2', takeTime: '09:00', remindTakeTimeList }), day)
    // No entry is that old, so the first gives 08:00, and its missing dose comes from the second.
    expect(on('2025-03-07')).toMatchObject({ times: ['08:00'], dose: '1' })
    expect(on('2025-03-08')).toMatchObject({ times: ['09:00'], dose: '2' })
  })
  // The midnight entry is the only one of its kind and sorts after the change of 2025-03-06, so
  // historyOf drops it. If it stayed, 08:00 would hold on the first day.
  it('has the times to which a plan was changed before its first day, from that day on', () => {
    const remindTakeTimeList = [
      entry('2025-03-08 00:00:00', '08:00'),
      entry('2025-03-06 10:00:00', '09:00;21:00', '1;2'),
      entry('2025-03-10 10:00:00', '07:00', '3'),
    ]
    const on = (day: string) => getTakeTime(remind({ remindTime: '2025-03-08', remindTakeTimeList }), day)
    expect(on('2025-03-08')).toMatchObject({ times: ['09:00', '21:00'], dose: '1;2' })
    expect(on('2025-03-10')).toMatchObject({ times: ['07:00'], dose: '3' })
  })
  it('passes over entries that name no times', () => {
    expect(times({ remindTakeTimeList: [entry('2025-03-01', '07:00'), entry('2025-03-02', '')] }, '2025-03-04')).toBe(
      '07:00',
    )
  })
})

describe('the first and last day', () => {
  // The plan ends at 12:00 on 2025-03-09; takePeriodEnd adds a stop record that replaces this end,
  // and without it the list of records is empty.
  const stopped = (takePeriodEnd?: string): Partial<Remind> => ({
    isCutOff: '1',
    remindTimeEnd: '2025-03-09',
    remindTimeEndTime: '12:00:00',
    remindFeedbackList: takePeriodEnd ? ([{ effectStatus: '1', takePeriodEnd }] as Remind['remindFeedbackList']) : [],
  })
  // Both limits include their own minute, so a dose at 12:00 survives a start or an end at noon. A
  // stop at 21:00 on the planned last day keeps 20:00, which the planned end would cut.
  it.each<[string, Partial<Remind>, string, TakeTimeOptions | undefined, string]>([
    ['start at noon', { remindTimeTime: '12:00:00' }, '2025-03-03', undefined, '12:00 20:00'],
    ['the day after', { remindTimeTime: '12:00:00' }, '2025-03-04', undefined, '08:00 12:00 20:00'],
    ['no start time', { remindTimeTime: '' }, '2025-03-03', undefined, '08:00 12:00 20:00'],
    ['started after the last dose', { remindTimeTime: '21:00' }, '2025-03-03', undefined, ''],
    ['end at noon', { remindTimeEnd: '2025-3-9', remindTimeEndTime: '12:00' }, '2025-03-09', undefined, '08:00 12:00'],
    ['ended in the morning', stopped('2025-3-5 10:30:00'), '2025-03-05', undefined, '08:00'],
    ['ended on the planned last day', stopped('2025-3-9 21:00:00'), '2025-03-09', undefined, '08:00 12:00 20:00'],
    ['ended without records: the plan', stopped(), '2025-03-09', undefined, '08:00 12:00'],
    ['ended without records: nothing', stopped(), '2025-03-09', { end: 'stop' }, '08:00 12:00 20:00'],
  ])('%s', (_, fields, day, options, left) => expect(times(fields, day, options)).toBe(left))

  it('compares the times of a traveller as his phone shows them', () => {
    // Stored 15:00 and 03:00 show as 08:00 and 20:00; the reminder starts at 9 in the morning.
    const tz = { on: true, deltaMin: 420 }
    const travelling = { takeTime: '03:00;15:00', remindTimeTime: '09:00:00' }
    // The result is the stored time, though the shown one is compared: 03:00 shows as 20:00 and
    // stays, 15:00 shows as 08:00 and goes.
    expect(times(travelling, '2025-03-03', { tz })).toBe('03:00')
  })

  it('keeps the places of a dose list', () => {
    const take = getTakeTime(remind({ dose: '1;2;3', remindTimeTime: '12:00' }), '2025-03-03')
    // The places must come from untrimmed: 12:00 and 20:00 are at 1 and 2 there, but at 0 and 1 in
    // times, which would give the doses 1 and 2.
    expect(take.times.map((time) => doseAt(take.dose, take.untrimmed.indexOf(time)))).toEqual(['2', '3'])
  })
})
