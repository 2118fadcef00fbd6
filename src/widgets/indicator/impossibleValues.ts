import type { FieldRow } from '@/contract/qualitative.ts'
import { isBlank, unitsOf, withoutNotes } from '@/domain/indicators.ts'
import { indicatorKind } from './indicatorCatalogue.ts'

export type TypedValue = Pick<FieldRow, 'fieldName' | 'fieldVal' | 'unit'>

/** Numbers that no living body has, such as a weight of 0, in words. Only presets in their own unit can be judged. */
export function impossibleValues(type: string | undefined, rows: readonly TypedValue[]): string[] {
  const { possibleRange, unit } = indicatorKind(type)
  return rows.flatMap(({ fieldName, fieldVal, unit: own }) => {
    const rowUnit = unitsOf([{ unit: own }]) || unit
    if (!possibleRange || isBlank(fieldVal) || rowUnit.toLowerCase() !== unit.toLowerCase()) return []
    const value = Number(fieldVal)
    const isPossible = value >= possibleRange.min && value <= possibleRange.max
    return isPossible || Number.isNaN(value) ? [] : `${withoutNotes(fieldName).trim()} ${fieldVal} ${unit}`
  })
}
