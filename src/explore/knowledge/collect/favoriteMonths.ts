import type { KnowledgeItem, KnowledgeLists } from '@/contract/explore.ts'
import { kindOf } from '../entries.ts'

export interface FavoriteMonth {
  /** the day of its first entry, YYYY-MM-DD */
  favoriteTime: string
  year: number
  month: number
  dataList: KnowledgeItem[]
}

/** Favourites by the month in which they were added, the newest first: of one kind, or of all for 0. */
export function monthsOf(list: readonly KnowledgeItem[], kind: number, filterText: string): FavoriteMonth[] {
  const months = new Map<string, FavoriteMonth>()
  for (const entry of list) {
    if ((kind && kindOf(entry) !== kind) || !entry.name.includes(filterText)) continue
    const favoriteTime = (entry.favoriteTime ?? '').split(' ')[0]!
    const [year = 0, month = 0] = favoriteTime.split('-').map(Number)
    const known = months.get(`${year}-${month}`)
    if (known) known.dataList.push(entry)
    else months.set(`${year}-${month}`, { favoriteTime, year, month, dataList: [entry] })
  }
  return [...months.values()].sort((a, b) => b.year - a.year || b.month - a.month)
}

/** How many favourites there are: of all kinds, and of each. */
export function countFavorites({ exploreList, formulaList }: KnowledgeLists): Record<0 | 1 | 2 | 3, number> {
  const ofKind = (kind: number) => exploreList.filter((entry) => kindOf(entry) === kind).length
  return { 0: exploreList.length + formulaList.length, 1: ofKind(1), 2: ofKind(2), 3: formulaList.length }
}
