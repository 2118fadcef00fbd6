/*
 * Checks the sentences that `clockFacts` adds after a dose, and the limits at which `isLowStock`
 * calls a stock too small.
 */
import { expect, test } from 'vitest'
import type { DayCard } from '@/domain/daySchedule.ts'
import { clockFacts, isLowStock } from './clockFacts.ts'

/**
 * Today is 2026-03-10 here. The one slot is open by default, so a course on its last day is not
 * finished yet.
 */
const facts = (card: Partial<DayCard>, isLow = false, isTaken = false) =>
  clockFacts({ medicineName: '甲', takeTimeList: [{ isSelect: isTaken }], ...card } as DayCard, '2026-03-10', isLow)

// Four days ahead is beyond the limit of three, so 2026-03-14 gives no words, while 2026-03-12
// gives two days.
test.each<[Partial<DayCard>, string]>([
  [{}, ''],
  [{ remindTimeEnd: '2026-03-14' }, ''],
  [{ remindTimeEnd: '2026-03-12 23:59:59' }, '甲快结束了，还剩 2 天。'],
  [{ remindTimeEnd: '2026-03-10' }, '甲今天是最后一天。'],
  [{ remindTimeEnd: '2026-03-10', isPause: '1' }, ''],
  [{ isCutOff: '1', remindTimeEnd: '2026-03-12' }, '甲这一程完成了，真的很棒。'],
])('%o: "%s"', (card, text) => expect(facts(card)).toBe(text))

test('the last dose ends a course, and a stock that runs out comes first', () => {
  expect(facts({ remindTimeEnd: '2026-03-10' }, true, true)).toBe('甲这一程完成了，真的很棒。')
  expect(facts({ remindTimeEnd: '2026-03-11' }, true)).toBe('甲余量不够了，有空补一点，甲快结束了，还剩 1 天。')
})

// Of a dose "2;1" the part before the semicolon counts: 1 < 2 is low. Two left for a dose of 2 is
// not, whatever the threshold.
test.each([
  [0, 3, '2', false],
  ['' as const, 3, '2', false],
  [1, 3, '2;1', true],
  [-1, 3, '', true],
  [-1, 0, '1', false],
  [2, 3, 2, false],
])('a stock of %s with a threshold of %s for a dose of %s', (medicineCount, medicineThreshold, dose, isLow) =>
  expect(isLowStock({ medicineCount, medicineThreshold }, dose)).toBe(isLow),
)
