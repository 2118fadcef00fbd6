/*
 * Pins the calendar months, their figures and the texts of a single day against one fixed reminder
 * with doses at 08:00 and 20:00, seen on 5 March 2025. Six clock-ins go through adherenceOf, and
 * buildArchMonth turns its judgement into the month that the first three tests share. Pending
 * months, made-up doses and the limits of the calendar get reminders or months of their own.
 */
import { expect, test } from 'vitest'
import type { Remind } from '@/contract/remind.ts'
import { adherenceOf } from '@/domain/adherence.ts'
import { buildArchMonth, dotInfoOf, figuresOf, lastOfMonth, monthsOf, shiftMonth } from './months.ts'

const today = '2025-03-05'
/**
 * Taken ten seconds after the planned time unless told otherwise, so a dose counts as in time by
 * default.
 */
const clock = (clockDate: string, clockTime: string, taken = `${clockDate} ${clockTime}:10`) => ({
  id: 1,
  remindId: 1,
  clockDate,
  clockTime,
  createTime: taken,
})
const remind = (fields: Partial<Remind> = {}) =>
  ({
    id: 1,
    takeTime: '08:00;20:00',
    createTime: '2025-03-01 07:00:00',
    remindTime: '2025-03-01',
    takeUser: 5,
    ...fields,
  }) as Remind

const clockList = [
  clock('2025-03-01', '08:00'),
  clock('2025-03-01', '20:00', '2025-03-01 21:30:00'),
  clock('2025-03-02', '08:00'),
  clock('2025-03-04', '08:00'),
  clock('2025-03-04', '20:00'),
  clock(today, '08:00'),
]
const kept = remind({ clockList, repeatFrequency: '' })
const march = buildArchMonth('2025-03', today, adherenceOf(kept))

test('a month marks its days, and counts doses up to yesterday and days up to today', () => {
  // 1 March 2025 is a Saturday, so the five cells from Monday to Friday stay empty.
  expect(march.pad).toBe(5)
  expect(march.days).toHaveLength(31)
  expect(march.days.slice(0, 6).map(({ cls }) => cls)).toEqual(['ontime', 'late', 'miss', 'perfect', 'late', 'none'])
  expect(march.days[5]).toMatchObject({ isFuture: true, planned: true })
  // Days 1 to 4 plan 2 doses each, which makes 8. Taken are 2 + 1 + 0 + 2 = 5, and the one at
  // 21:30 was not in time. Today's dose is left out of these sums, yet it makes the fourth record
  // day.
  expect(march).toMatchObject({ title: '2025年3月', plan: 8, clocked: 5, punctual: 4, recordDays: 4, pending: false })
  expect(figuresOf([march])).toEqual({ recordDays: 4, compliance: 63, punctuality: 50 })
})

test('without clock-ins of a month nothing is said of it, nor of a range that holds it', () => {
  const unknown = buildArchMonth('2025-02', today)
  expect(unknown.days.every(({ cls, planned }) => cls === 'none' && planned === null)).toBe(true)
  const nothing = { recordDays: '—', compliance: '—', punctuality: '—' }
  expect([figuresOf([unknown, march]), figuresOf([])]).toEqual([nothing, nothing])
  // On the reminder's first day there is a record day but no past dose to divide by, so both rates
  // stay a dash.
  const first = buildArchMonth('2025-03', '2025-03-01', adherenceOf(kept))
  expect(figuresOf([first])).toEqual({ recordDays: 1, compliance: '—', punctuality: '—' })
})

test('a day tells each dose and when it was taken', () => {
  const info = (date: string, record = kept) => dotInfoOf(record, march.days[Number(date) - 1]!)
  expect(info('01')).toMatchObject({
    date: '3月1日',
    statusText: '已打完（有偏晚）',
    items: [
      { time: '08:00', clock: '08:00' },
      { time: '20:00', clock: '21:30' },
    ],
  })
  expect(info('03').items).toEqual([
    { time: '08:00', clock: '', pending: false },
    { time: '20:00', clock: '', pending: false },
  ])
  expect(info('05').statusText).toBe('未打全（打卡中）')
  expect(info('06')).toMatchObject({ statusText: '未到期', items: [{ pending: true }, { pending: true }] })
  // The cell is still that of the shared month, only the record differs: a dose of the 3rd entered
  // on the 4th shows its date too.
  const madeUp = remind({ clockList: [clock('2025-03-03', '08:00', '2025-03-04 08:02:00')] })
  expect(info('03', madeUp).items[0]!.clock).toBe('3月4日 08:02')
})

test('the calendar goes back to the first month, three years at most', () => {
  expect(monthsOf(remind({ remindTime: '2025-01-31' }), today)).toEqual(['2025-01', '2025-02', '2025-03'])
  // November 2021 to March 2025 would be 41 months; the oldest five are dropped.
  const long = monthsOf(remind({ remindTime: '2021-11-05' }), today)
  expect([long.length, long[0]]).toEqual([36, '2022-04'])
  expect(monthsOf(remind({ remindTime: '2025-04-01' }), today)).toEqual([])
  expect(monthsOf(remind({ takeTime: '' }), today)).toEqual([])
  expect([shiftMonth('2024-12', 1), lastOfMonth('2024-02')]).toEqual(['2025-01', '2024-02-29'])
})
