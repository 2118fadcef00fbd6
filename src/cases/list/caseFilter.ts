import type { Case } from '@/contract/case.ts'
import { dayNumber, dayOf, secondNumber } from '@/domain/days.ts'
import { monthsBack } from '../monthsBack.ts'
import type { DayRange } from '../monthsBack.ts'

/** Which cases the list shows, and how. Stored as it is: earlier versions read it too. */
export interface CaseListFilter extends DayRange {
  /** cards, not rows */
  isView: boolean
  /** 0 latest change first; 1 newest case first, called 升序; 2 oldest case first, called 降序 */
  sort: 0 | 1 | 2
  /** name of the person; empty: all */
  username: string
}

export const defaultFilter: CaseListFilter = {
  isView: true,
  sort: 0,
  status: 0,
  startTime: '',
  endTime: '',
  username: '',
}

/** 1: the user's own; 2: shared with him */
export type CaseKind = 1 | 2
export interface ListedCase extends Case {
  kind: CaseKind
}

export const toListed = (own: readonly Case[], shared: readonly Case[]): ListedCase[] => [
  ...own.map((one) => ({ ...one, kind: 1 as const, caseTime: one.caseTime || one.createTime })),
  ...shared.map((one) => ({ ...one, kind: 2 as const, caseTime: one.caseTime || one.createTime })),
]

/** An older form held `timeDate`. */
export function readFilter(stored: object | undefined): CaseListFilter {
  return stored && !('timeDate' in stored) ? { ...defaultFilter, ...stored } : defaultFilter
}

export interface Person {
  name: string
  count: number
}

/** Whom the cases are about: the one with most of them first. */
export function personsOf(cases: readonly ListedCase[]): Person[] {
  const counts = new Map<string, number>()
  for (const { nickName } of cases) if (nickName) counts.set(nickName, (counts.get(nickName) ?? 0) + 1)
  return [...counts].map(([name, count]) => ({ name, count })).sort((a, b) => b.count - a.count)
}

/** The time by which a filter orders and chooses. */
const timeOf = ({ sort }: CaseListFilter, { updateTime, caseTime }: ListedCase) => (sort === 0 ? updateTime : caseTime)

/** The range that a filter means today: a preset one follows the newest case. */
function rangeOf(
  filter: CaseListFilter,
  cases: readonly ListedCase[],
  today: string,
): Pick<CaseListFilter, 'startTime' | 'endTime'> {
  const { status, startTime, endTime } = filter
  if (status === 2) return { startTime, endTime }
  const days = cases
    .map((one) => dayOf(timeOf(filter, one)))
    .filter(Boolean)
    .sort()
  if (status === 0) return { startTime: days[0] ?? today, endTime: today }
  return { startTime: monthsBack(days.at(-1) ?? today, status), endTime: today }
}

/** The cases that a filter keeps, in its order, and the filter with the range that it had. */
export function applyFilter(
  wanted: CaseListFilter,
  cases: readonly ListedCase[],
  persons: readonly Person[],
  today: string,
): { filter: CaseListFilter; filtered: ListedCase[] } {
  // Someone without any case left would hide all others, and no chip would say why.
  const username = persons.some(({ name }) => name === wanted.username) ? wanted.username : ''
  const filter = { ...wanted, username, ...rangeOf(wanted, cases, today) }
  const orders = {
    0: (a: ListedCase, b: ListedCase) => secondNumber(b.updateTime) - secondNumber(a.updateTime),
    1: (a: ListedCase, b: ListedCase) => dayNumber(b.caseTime) - dayNumber(a.caseTime),
    2: (a: ListedCase, b: ListedCase) => dayNumber(a.caseTime) - dayNumber(b.caseTime),
  }
  const isKept = (one: ListedCase) => {
    const day = dayOf(timeOf(filter, one))
    return (
      (filter.status === 0 || (day >= filter.startTime && day <= filter.endTime)) &&
      (!username || one.nickName === username)
    )
  }
  return { filter, filtered: cases.filter(isKept).sort(orders[filter.sort]) }
}

export interface MonthGroup {
  year: number
  month: number
  cases: ListedCase[]
}

/** By month, each where its first case stands. */
export function monthGroups(cases: readonly ListedCase[]): MonthGroup[] {
  const groups = new Map<string, MonthGroup>()
  for (const one of cases) {
    const key = dayOf(one.caseTime).slice(0, 7)
    const group = groups.get(key) ?? { year: Number(key.slice(0, 4)), month: Number(key.slice(5)), cases: [] }
    groups.set(key, group)
    group.cases.push(one)
  }
  return [...groups.values()]
}
