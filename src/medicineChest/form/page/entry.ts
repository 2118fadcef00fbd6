import type { LocationQuery } from 'vue-router'
import type { Id } from '@/contract/core.ts'
import { uncategorised } from '../usePlace.ts'

/** What whoever opens the page asks for. */
export interface Entry {
  /** the medicine to change; empty: a new one */
  id: string
  category: { id: Id; categoryName: string } | undefined
  /** empty: none */
  chestId: string
  /** the new medicine also goes into that case */
  caseId: number | undefined
  /** the camera opens at once, for the icon */
  takesIcon: boolean
}

export function readEntry(query: LocationQuery): Entry {
  const text = (key: string) => String(query[key] ?? '')
  const isId = (value: string) => !['', '0', 'undefined'].includes(value)
  const classId = Number.parseInt(text('classId'), 10)
  return {
    id: text('id'),
    category: Number.isNaN(classId)
      ? undefined
      : { id: classId, categoryName: text('label') || uncategorised.categoryName },
    chestId: isId(text('medicineChestId')) ? text('medicineChestId') : '',
    caseId: query.caseId == null ? undefined : Number.parseInt(text('caseId'), 10) || 0,
    takesIcon: text('type') === 'add',
  }
}
