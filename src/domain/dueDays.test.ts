/*
 * Asks the rules for a reminder's due days about single dates and compares the answers with
 * expected lists. The helpers merge a few fields into one default reminder, so a case names only
 * what it tests. Repeat, range and ended spells go through dueOnDateRule, pauses through their own
 * functions, because that rule leaves them out. Cases about clocks set process.env.TZ, which the
 * whole process shares.
 */
import { afterEach, describe, expect, it } from 'vitest'
import type { Remind } from '@/contract/remind.ts'
import { addDays } from './days.ts'
import { dueOnDateRule, isAtRest, isInPauseRange, lastDay, stoppedAt, type DueOptions } from './dueDays.ts'

const zone = process.env.TZ
afterEach(() => void (process.env.TZ = zone))

/** Starts on Monday, 3 March 2025. */
const remind = (fields: Partial<Remind> = {}) =>
  ({ id: 1, takeTime: '08:00', remindTime: '2025-03-03', createTime: '2025-03-01 10:00:00', ...fields }) as Remind

const dueDays = (fields: Partial<Remind>, from: string, days: number, options?: DueOptions) =>
  Array.from({ length: days }, (_, i) => addDays(from, i)).filter((day) => dueOnDateRule(remind(fields), day, options))

/**
 * Restarts made here carry effectStatus '1' just as stops do; only recordStatus '2' tells them
 * apart, so a case with a restart also checks that it isn't taken for a stop.
 */
const stop = (takePeriodEnd: string, recordStatus: '0' | '2' = '0') =>
  ({ effectStatus: '1', recordStatus, takePeriodEnd }) as NonNullable<Remind['remindFeedbackList']>[number]

describe('repeat', () => {
  it('counts from the day on which it was made where no first day is named', () => {
    // An empty remindTime gives no day number, so createTime's date, 1 March, begins the cycle.
    // Four days of rest follow a due day, which makes 6 March the next.
    expect(dueDays({ remindTime: '', repeatFrequency: 4 }, '2025-02-27', 9)).toEqual(['2025-03-01', '2025-03-06'])
  })

  it('counts calendar days over ends of years, leap days and changes of the clock', () => {
    expect(dueDays({ remindTime: '2023-12-30', repeatFrequency: 2 }, '2023-12-30', 6)).toEqual([
      '2023-12-30',
      '2024-01-02',
    ])
    expect(dueDays({ remindTime: '2024-2-28', repeatFrequency: 1 }, '2024-02-28', 4)).toEqual([
      '2024-02-28',
      '2024-03-01',
    ])
    // Each start is the eve of an odd day: the clocks change on 9 March in New York and on 26
    // October in Berlin, and Apia skipped 30 December 2011. Dividing elapsed hours by 24 could
    // slip there.
    for (const [tz, start] of [
      ['America/New_York', '2025-03-08'],
      ['Europe/Berlin', '2025-10-25'],
      ['Pacific/Apia', '2011-12-29'],
    ] as const) {
      process.env.TZ = tz
      expect(dueDays({ remindTime: start, repeatFrequency: 1 }, start, 5), tz).toEqual(
        [0, 2, 4].map((i) => addDays(start, i)),
      )
    }
  })
})

describe('range', () => {
  const ended = { isCutOff: '1', remindTimeEnd: '2025-12-31', updateTime: '2025-03-20 09:00:00' } as const

  // The third column is the earlier of the planned end and the stop: 7 March against 31 December
  // in one row, the plan's 5 March against a stop on the 7th in the next. With isCutOff '0' the
  // stop records are ignored.
  it.each<[string, Partial<Remind>, string | null]>([
    ['open', {}, null],
    ['planned', { remindTimeEnd: '2025-3-9' }, '2025-03-09'],
    ['ended early', { ...ended, remindFeedbackList: [stop('2025-3-7 9:05:03')] }, '2025-03-07'],
    [
      'ended after its last day',
      { ...ended, remindTimeEnd: '2025-03-05', remindFeedbackList: [stop('2025-3-7 9:05:03')] },
      '2025-03-05',
    ],
    ['ended without a record', ended, '2025-03-20'],
    ['running again', { ...ended, isCutOff: '0', remindFeedbackList: [stop('2025-3-7 9:05:03')] }, '2025-12-31'],
    [
      'ended twice',
      {
        ...ended,
        remindFeedbackList: [stop('2025-3-7 9:05:03'), stop('2025-3-8 9:00:00', '2'), stop('2025-3-10 8:00:00')],
      },
      '2025-03-10',
    ],
    [
      'a restart marked like an end',
      { ...ended, remindFeedbackList: [stop('2025-3-7 9:05:03'), stop('2025-3-8 9:00:00', '2')] },
      '2025-03-07',
    ],
  ])('last day: %s', (_, fields, day) => {
    expect(lastDay(remind(fields))).toBe(day)
    if (!day) return
    expect([day, addDays(day, 1)].map((each) => dueOnDateRule(remind(fields), each))).toEqual([true, false])
  })

  it('can end with the first stop, a day of the screen, or never', () => {
    const twice = remind({ ...ended, remindFeedbackList: [stop('2025-3-7 9:05:03'), stop('2025-3-10 8:00:00')] })
    expect(stoppedAt(twice, 'first')).toBe('2025-3-7 9:05:03')
    expect(dueOnDateRule(twice, '2025-03-08', { until: lastDay(twice, 'first') })).toBe(false)
    expect(dueOnDateRule(twice, '2025-03-12', { until: twice.remindTimeEnd })).toBe(true)
    // Null differs from leaving `until` out: null lifts the end altogether, while undefined falls
    // back to the last day worked out from the records, here 10 March.
    expect(dueOnDateRule(twice, '2026-03-12', { until: null })).toBe(true)
  })

  it('is never due without a first day', () => {
    // Without either date the first day is NaN, and no comparison with NaN holds.
    expect(dueOnDateRule(remind({ remindTime: '', createTime: '' }), '2025-03-03')).toBe(false)
  })
})

describe('ended for a while', () => {
  it('asks for nothing between the end and the restart', () => {
    const remindFeedbackList = [
      stop('2025-3-5 12:00:00'),
      stop('2025-3-8 9:00:00', '2'),
      stop('2025-03-10 08:00:00'),
      stop('2025-03-10 08:05:00', '2'),
    ]
    // Only the 6th and 7th drop out, since the days of the end and of the restart stay due. The
    // second pair falls on the 10th alone and removes nothing. The closing '0' and '1' are the
    // 10th and 11th.
    expect(dueDays({ remindFeedbackList }, '2025-03-03', 9).map((day) => day.slice(-1))).toEqual([
      '3',
      '4',
      '5',
      '8',
      '9',
      '0',
      '1',
    ])
  })
  // The span would begin at NaN, so no date lies inside it and the 3rd and 4th stay due.
  it('knows no days before a restart whose end is not recorded', () =>
    expect(dueDays({ remindFeedbackList: [stop('2025-3-5 9:00:00', '2')] }, '2025-03-03', 4)).toHaveLength(4))
})

describe('pauses', () => {
  const paused = (pauses: [string, string?][], endDay?: 'paused') =>
    [3, 4, 5, 6].filter((d) =>
      isInPauseRange(
        remind({ remindPauseRecordList: pauses.map(([createTime, endTime]) => ({ createTime, endTime })) }),
        `2025-03-0${d}`,
        endDay,
      ),
    )
  // The last two columns are the covered days out of the 3rd to 6th, first with the day of
  // resuming active, then with it counted as paused. An empty end leaves a pause open; an empty
  // start covers nothing.
  it.each<[string, [string, string?][], number[], number[]]>([
    ['none', [], [], []],
    ['resumed', [['2025-03-04 20:00:00', '2025-03-05 07:00:00']], [4], [4, 5]],
    ['resumed on the same day', [['2025-03-04 08:00:00', '2025-03-04 20:00:00']], [], []],
    ['still paused', [['2025-3-5 8:00:00', '']], [5, 6], [5, 6]],
    ['two', [['2025-03-01 08:00:00', '2025-03-04 08:00:00'], ['2025-03-06 08:00:00']], [3, 6], [3, 4, 6]],
    ['without a start', [['', '2025-03-04 08:00:00']], [], []],
  ])('%s', (_, pauses, days, withEndDay) => {
    expect(paused(pauses)).toEqual(days)
    expect(paused(pauses, 'paused')).toEqual(withEndDay)
  })

  it('waits for no dose that was taken as needed, and was taken back', () => {
    const record = { isAsNeed: true, remindTime: '2025-03-04', remindTimeEnd: '2025-03-04' }
    const taken = { id: 1, remindId: 1, clockDate: '2025-03-04', clockTime: '08:00', createTime: '2025-03-04 08:00:00' }
    expect(isAtRest(remind({ ...record, clockList: [] }), '2025-03-04')).toBe(true)
    expect(isAtRest(remind({ ...record, clockList: [taken] }), '2025-03-04')).toBe(false)
  })

  // At 14:00 on the 4th in New York.
  const evening = '2025-03-05 03:00:00'
  // The same instant is the 5th in Shanghai and still the 4th in New York, so a pause that starts
  // or ends then does so a day earlier in New York.
  it.each([
    ['Asia/Shanghai', { createTime: evening }, [5]],
    ['America/New_York', { createTime: evening }, [4, 5]],
    ['Asia/Shanghai', { createTime: '2025-03-01 12:00:00', endTime: evening }, [3, 4]],
    ['America/New_York', { createTime: '2025-03-01 12:00:00', endTime: evening }, [3]],
  ])('counts by the phone’s own calendar: in %s %j', (tz, pause, days) => {
    process.env.TZ = tz
    const remindPauseRecordList = [pause]
    expect([3, 4, 5].filter((d) => isInPauseRange(remind({ remindPauseRecordList }), `2025-03-0${d}`))).toEqual(days)
  })

  it('ends on the traveller’s own day when it was resumed in his evening', () => {
    const resumed = remind({
      remindPauseRecordList: [{ createTime: '2025-03-03 20:00:00', endTime: '2025-03-06 07:30:00' }],
    })
    // 780 minutes are 13 hours: 07:30 on the 6th becomes 18:30 on the 5th, so the 5th is already
    // active. The start, 20:00 on the 3rd, becomes 07:00 and keeps its day.
    const newYork = { on: true, deltaMin: 780, applyDate: '2025-03-01' }
    const days = ['2025-03-03', '2025-03-04', '2025-03-05']
    expect(days.map((day) => isInPauseRange(resumed, day, 'active', newYork))).toEqual([true, true, false])
  })
})
