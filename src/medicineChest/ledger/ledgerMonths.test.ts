/*
 * Checks how a stock ledger is summed up by month, with one small ledger that crosses a year
 * boundary and a fixed present day, so that results do not depend on the clock.
 */
import { expect, test } from 'vitest'
import { consumedText, ledgerMonths, unitLabel } from './ledgerMonths.ts'

const entry = (createTime: string, count: number, medicineCount: number, remark = '吃药打卡') => ({
  createTime,
  count,
  medicineCount,
  remark,
})
/**
 * The last number is the stock after each change and has to follow from the row before: 19.3 -
 * 19.3 = 0.
 */
const ledger = [
  entry('2025-11-20 08:00:00', 20, 20, '添加药品'),
  entry('2025-12-30 08:00:00', -1, 19),
  entry('2026-01-02 08:00:00', -1, 18),
  entry('2026-01-02 08:00:00', 1, 19, '吃药取消打卡'),
  entry('2026-03-01 08:00:00', 0.1, 19.1, '调整余量'),
  entry('2026-03-01 09:00:00', 0.2, 19.3, '调整余量'),
  entry('2026-03-04 08:00:00', -19.3, 0, '调整余量'),
]
const shown = (year: number, createTime = '2025-11-20 08:00:00') =>
  ledgerMonths(ledger, year, createTime, '2026-03-05').map(({ month, added, consumed, remaining }) => [
    month,
    added,
    consumed,
    remaining,
  ])

test('each month tells what came, what went and what was left at its end, quiet months too', () => {
  // 0.1 + 0.2 is 0.3 only because the sum is made in whole hundredths. February has no entries and
  // keeps January's 19.
  expect(shown(2026)).toEqual([
    [3, 0.3, -19.3, 0],
    [2, 0, 0, 19],
    [1, 0, 0, 19],
  ])
  expect(shown(2025)).toEqual([
    [12, 0, -1, 19],
    [11, 20, 0, 20],
  ])
  expect(shown(2026, '2026-03-01 08:00:00')).toHaveLength(1)
})

test('the entries of a month are listed newest first, also within one second', () => {
  // Index 2 is January, since March comes first.
  expect(ledgerMonths(ledger, 2026, '2025-11-20', '2026-03-05')[2]!.entries.map(({ count }) => count)).toEqual([1, -1])
})

test('what was consumed has two decimals, and no unit is "(U)"', () => {
  expect([consumedText(-3), consumedText(0), unitLabel('单位(U)'), unitLabel('片')]).toEqual([
    '-3.00',
    '0',
    '(U)',
    '片',
  ])
})
