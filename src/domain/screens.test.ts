import { expect, it } from 'vitest'
import type { Remind } from '@/contract/remind.ts'
import { dueOnDateRule, isInPauseRange, lastDay, stoppedAt } from './dueDays.ts'
import { getTakeTime } from './takeTimes.ts'

/**
 * One reminder with everything on which the screens differ: two repeat kinds, a pause from the 5th to the 7th, ended
 * on the 10th, restarted and ended for good on the 14th, planned until the 16th. It starts on a Monday, the 3rd.
 */
const r = {
  id: 1,
  takeTime: '08:00;20:00',
  dose: '1',
  takeUser: 5,
  createTime: '2025-03-01 10:00:00',
  remindTime: '2025-03-03',
  remindTimeTime: '08:00:00',
  remindTimeEnd: '2025-03-16',
  remindTimeEndTime: '20:00:00',
  repeatFrequency: '1',
  repeatWeekFrequency: '["一","三","五","日"]',
  isCutOff: '1',
  remindPauseRecordList: [{ createTime: '2025-03-05 07:00:00', endTime: '2025-03-07 07:00:00' }],
  remindFeedbackList: [
    { effectStatus: '1', recordStatus: '0', takePeriodEnd: '2025-3-10 10:00:00' },
    { effectStatus: '1', recordStatus: '0', takePeriodEnd: '2025-3-14 10:00:00' },
  ],
} as Remind

type Screen = (day: string) => string[]
const week = { first: 'week' } as const

// "p": shown as paused; "8" and "20": only that take time is left.
it.each<[string, Screen, string]>([
  [
    'home',
    (day) => (dueOnDateRule(r, day) ? [isInPauseRange(r, day) ? 'p' : '', ...getTakeTime(r, day).times] : []),
    '3 5p 7 9 11 13',
  ],
  [
    'day plan of a member',
    (day) =>
      dueOnDateRule(r, day, { ...week, until: lastDay(r, 'first') })
        ? [isInPauseRange(r, day, 'paused') ? 'p' : '', ...getTakeTime(r, day, { end: 'stop' }).times]
        : [],
    '3 5p 7p 9 10',
  ],
  [
    'weekly report',
    (day) => (dueOnDateRule(r, day, week) && !isInPauseRange(r, day) ? getTakeTime(r, day, { end: 'stop' }).times : []),
    '3 7 9 10 12 14(8)',
  ],
  [
    'adherence calendar',
    (day) => (dueOnDateRule(r, day, { until: stoppedAt(r, 'first') || r.remindTimeEnd }) ? r.takeTime.split(';') : []),
    '3 5 7 9',
  ],
  [
    'health calendar',
    (day) =>
      dueOnDateRule(r, day, week)
        ? [isInPauseRange(r, day, 'paused') ? 'p' : '', ...getTakeTime(r, day, { end: 'stop', edges: 'drop' }).times]
        : [],
    '3(20) 5p 7p 9 10 12 14(8)',
  ],
  [
    'month of medication',
    (day) =>
      dueOnDateRule(r, day, { ...week, until: stoppedAt(r) || r.remindTimeEnd }) && !isInPauseRange(r, day, 'paused')
        ? r.takeTime.split(';')
        : [],
    '3 9 10 12 14',
  ],
  [
    'elder mode',
    (day) =>
      dueOnDateRule(r, day, { ...week, until: r.remindTimeEnd })
        ? getTakeTime(r, day, { history: false, end: 'plan', edges: 'drop' }).times
        : [],
    '3(20) 5 7 9 10 12 14 16(8)',
  ],
])('%s', (_, screen, expected) => {
  const days = Array.from({ length: 17 }, (_, i) => i + 1).flatMap((date) => {
    const shown = screen(`2025-03-${String(date).padStart(2, '0')}`)
    const times = shown.filter((time) => time.includes(':'))
    return times.length
      ? `${date}${shown[0] === 'p' ? 'p' : ''}${times.length === 1 ? `(${Number.parseInt(times[0]!, 10)})` : ''}`
      : []
  })
  expect(days.join(' ')).toBe(expected)
})
