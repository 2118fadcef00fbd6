import { expect, it } from 'vitest'
import type { Remind } from '@/contract/remind.ts'
import { daySchedule, type DayRules } from './daySchedule.ts'
import { calendarRules, memberDayRules, reportRules } from './screenRules.ts'

/**
 * One reminder with everything on which the screens differ: a pause from the 5th to the 7th, ended on the 10th, restarted
 * and ended for good on the 14th, planned until the 16th. It starts on a Monday, the 3rd.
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
  repeatWeekFrequency: '["一","三","五","日"]',
  isCutOff: '1',
  remindPauseRecordList: [{ createTime: '2025-03-05 07:00:00', endTime: '2025-03-07 07:00:00' }],
  remindFeedbackList: [
    { effectStatus: '1', recordStatus: '0', takePeriodEnd: '2025-3-10 10:00:00' },
    { effectStatus: '1', recordStatus: '0', takePeriodEnd: '2025-3-14 10:00:00' },
  ],
} as Remind

// "p": shown as paused; "8": only that take time is left.
it.each<[string, DayRules | undefined, string]>([
  ['home', undefined, '3 5p 7 9 10 12 14(8)'],
  ['day plan of a member', memberDayRules, '3 5p 7p 9 10'],
  ['weekly report', reportRules, '3 5p 7 9 10 12 14(8)'],
  ['health calendar', calendarRules, '3 5p 7p 9 10 12 14(8)'],
])('%s', (_, rules, expected) => {
  const days = Array.from({ length: 17 }, (_, i) => i + 1).flatMap((date) => {
    const [card] = daySchedule([r], `2025-03-${String(date).padStart(2, '0')}`, null, rules).cards
    if (!card) return []
    const [first, ...others] = card.takeTimeList
    const left = others.length ? '' : `(${Number.parseInt(first!.storedTime, 10)})`
    return `${date}${card.isPauseToday === '1' ? 'p' : ''}${left}`
  })
  expect(days.join(' ')).toBe(expected)
})
