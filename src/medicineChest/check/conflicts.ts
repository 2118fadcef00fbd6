import type { DataOf, Spec } from '@/contract/index.ts'
import type { DrugConflict } from '@/contract/remote.ts'
import type { RiskLevel } from './levels.ts'

/** A medicine to be checked: its name as the backend knows it, and its picture as its record names it. */
export interface CheckedMedicine {
  name: string
  image: string
}

export interface ConflictGroup {
  level: RiskLevel
  items: DrugConflict[]
}

/** The list that an opening screen puts into the address; undefined when it can't be read. */
export function readMedicines(text: unknown): CheckedMedicine[] | undefined {
  try {
    const list: unknown = JSON.parse(String(text))
    if (!Array.isArray(list)) return undefined
    return list
      .filter((each) => each?.name)
      .map(({ name, image }) => ({ name: String(name), image: String(image ?? '') }))
  } catch {
    return undefined
  }
}

const keys = { serious: 'high', moderate: 'medium', mild: 'low' } as const

/** The pairs by gravity, the gravest first; levels without one are left out. */
export const groupsOf = (found: DataOf<Spec<'POST', '/remind/conflict'>>): ConflictGroup[] =>
  (Object.keys(keys) as (keyof typeof keys)[])
    .map((key) => ({ level: keys[key], items: found[key] ?? [] }))
    .filter(({ items }) => items.length)
