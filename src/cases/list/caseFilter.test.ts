/*
 * Checks the pure functions behind the case list with four fixed cases and a fixed today, so no
 * result depends on the clock. The cases pass through toListed first, as they do for the screen,
 * and most expectations compare only the order of ids.
 */
import { expect, test } from 'vitest'
import type { Case } from '@/contract/case.ts'
import { monthsBack, withChosenDay } from '../monthsBack.ts'
import { applyFilter, defaultFilter, monthGroups, personsOf, readFilter, toListed } from './caseFilter.ts'
import type { CaseListFilter } from './caseFilter.ts'

const stored = (id: number, caseTime: string, updateTime: string, nickName = '妈妈') =>
  ({ id, caseTime, createTime: '2026-01-05 08:00:00', updateTime, nickName }) as Case
/**
 * Case 3 has no time of its own and takes its creation time, 2026-01-05, which makes it the
 * oldest.
 */
const cases = toListed(
  [
    stored(1, '2026-3-10 9:07:03', '2026-03-11 08:00:00'),
    stored(2, '2026-02-10 23:00:00', '2026-05-01 08:00:00', '小宝'),
  ],
  [stored(3, '', '2026-04-01 08:00:00'), stored(4, '2026-03-02 08:00:00', '2026-04-02 08:00:00')],
)
const shown = (change: Partial<CaseListFilter>) =>
  applyFilter({ ...defaultFilter, ...change }, cases, personsOf(cases), '2026-05-20').filtered.map(({ id }) => id)

// Ordered by case time, one month counts back from 2026-03-10 to 2026-02-10, and case 2 stays in
// although it is from 23:00, since only days are compared. Ordered by change, it runs from
// 2026-05-01 back to 2026-04-01, which keeps case 3 and drops case 1.
test.each<[string, Partial<CaseListFilter>, number[]]>([
  ['the latest change first', {}, [2, 4, 3, 1]],
  ['升序: the newest case first', { sort: 1 }, [1, 4, 2, 3]],
  ['降序: the oldest case first', { sort: 2 }, [3, 2, 4, 1]],
  ['a month back from the newest case, its last day included', { sort: 1, status: 1 }, [1, 4, 2]],
  ['a month back from the latest change', { status: 1 }, [2, 4, 3]],
  ['chosen days, both included', { sort: 1, status: 2, startTime: '2026-02-10', endTime: '2026-03-02' }, [4, 2]],
  ['one person', { username: '小宝' }, [2]],
  ['a person whose last case is gone counts as all', { username: '爸爸' }, [2, 4, 3, 1]],
])('%s', (_, change, ids) => expect(shown(change)).toEqual(ids))

// The latest change comes first, so the cases arrive as 2, 4, 3, 1; case 1 joins the March group
// that case 4 opened.
test('a month stands where its first case stands, with all its cases', () => {
  const { filtered } = applyFilter(defaultFilter, cases, personsOf(cases), '2026-05-20')
  expect(monthGroups(filtered).map((group) => [group.year, group.month, group.cases.map(({ id }) => id)])).toEqual([
    [2026, 2, [2]],
    [2026, 3, [4, 1]],
    [2026, 1, [3]],
  ])
})

test('a stored filter of an older form counts for nothing', () => {
  expect(readFilter({ timeDate: 1, isView: false })).toEqual(defaultFilter)
  expect(readFilter({ isView: false })).toEqual({ ...defaultFilter, isView: false })
})

test('a range runs forward, and months keep the number of the day', () => {
  const range = { startTime: '2026-04-01', endTime: '2026-05-01' }
  expect(withChosenDay(range, 'startTime', '2026-06-01')).toEqual({ startTime: '2026-05-01', endTime: '2026-06-01' })
  // An end before the start swaps the two: the old start, 1 April, becomes the end.
  expect(withChosenDay(range, 'endTime', '2026-03-01')).toEqual({ startTime: '2026-03-01', endTime: '2026-04-01' })
  expect(withChosenDay(range, 'endTime', '2026-04-09')).toEqual({ startTime: '2026-04-01', endTime: '2026-04-09' })
  // February 2024 has 29 days, so its 31st runs over to 2 March.
  expect([monthsBack('2026-03-31', 1), monthsBack('2024-03-31', 1), monthsBack('2026-01-15', 3)]).toEqual([
    '2026-03-03',
    '2024-03-02',
    '2025-10-15',
  ])
})
