/*
 * Runs monthsOf over one small list with its two filters, alone and together.
 */
import { expect, test } from 'vitest'
import type { KnowledgeItem } from '@/contract/explore.ts'
import { monthsOf } from './favoriteMonths.ts'

/**
 * The months are out of order on purpose, and 桂枝汤 has its type as a string, which must still count
 * as kind 3.
 */
const list: KnowledgeItem[] = [
  { id: 1, type: 1, name: '生姜', favoriteTime: '2026-12-31 08:00:00' },
  { id: 2, type: 2, name: '布洛芬', favoriteTime: '2026-12-01 08:00:00' },
  { id: 1, type: '3', name: '桂枝汤', favoriteTime: '2027-01-01 00:00:10' },
  { id: 4, type: 3, name: '生脉散', favoriteTime: '2026-09-30 08:00:00' },
]

test.each([
  [0, '', '2027年1月:桂枝汤 2026年12月:生姜,布洛芬 2026年9月:生脉散'],
  [3, '', '2027年1月:桂枝汤 2026年9月:生脉散'],
  [0, '生', '2026年12月:生姜 2026年9月:生脉散'],
  [3, '姜', ''],
])('favourites by month, of kind %i with "%s" in their names', (kind, text, expected) => {
  const months = monthsOf(list, kind, text)
  // The names are joined by the comma of an array turned into text.
  expect(
    months.map(({ year, month, dataList }) => `${year}年${month}月:${dataList.map(({ name }) => name)}`).join(' '),
  ).toBe(expected)
})
