/*
 * Sorts a flat list into groups in a single pass.
 */
import type { KnowledgeItem } from '@/contract/explore.ts'

export interface Group {
  category: string
  dataList: KnowledgeItem[]
}

/** Entries by category, each category where it comes first. */
export function groupsOf(list: readonly KnowledgeItem[]): Group[] {
  const groups = new Map<string, KnowledgeItem[]>()
  for (const entry of list) {
    // An empty category counts as missing too: such entries join those that are really filed under
    // 其他.
    const category = entry.category || '其他'
    const group = groups.get(category)
    if (group) group.push(entry)
    else groups.set(category, [entry])
  }
  return [...groups].map(([category, dataList]) => ({ category, dataList }))
}
