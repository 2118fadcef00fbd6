import type { FlagRecord, QualitativeField } from '@/contract/qualitative.ts'
import { toDate } from './dates.ts'

/** How every screen reads the fields and values of an indicator. */

const isBlank = (value: unknown) => value == null || String(value).trim() === ''

/** The value was taken in no special situation. */
export const isOverall = ({ tagId }: Pick<FlagRecord, 'tagId'>): boolean => isBlank(tagId)

/** When a value was measured, in milliseconds; 0 when nobody knows. */
export function measuredAt({ valCreateTime, createTime }: Pick<FlagRecord, 'valCreateTime' | 'createTime'>): number {
  const time = valCreateTime || createTime
  return time ? toDate(time).getTime() || 0 : 0
}

/**
 * The value that a field has now. Of several that are equally new, one taken in no special situation comes first.
 * Where the newest is blank there is none: an older one would pass for the present state.
 */
export function latestValue(values: readonly FlagRecord[] | null | undefined): FlagRecord | undefined {
  let time = -1
  let newest: FlagRecord[] = []
  for (const value of values ?? []) {
    const at = measuredAt(value)
    if (at > time) newest = []
    if (at >= time) newest.push(value)
    time = Math.max(time, at)
  }
  const latest = newest.find(isOverall) ?? newest[0]
  return latest && !isBlank(latest.fieldVal) ? latest : undefined
}

/** The units of several fields, each once: "mmHg" for both pressures. "单位" stands for none. */
export function unitsOf(fields: readonly Partial<Pick<QualitativeField, 'unit'>>[]): string {
  const units = fields.map(({ unit }) => (unit ?? '').trim()).filter((unit) => unit && unit !== '单位')
  return [...new Set(units)].join('/')
}

/** A name or goal without the notes in brackets that its author gave it: "血糖" of "血糖（空腹）". */
export const withoutNotes = (text: string | number | null | undefined): string =>
  String(text ?? '').replace(/（[^（）]*）|\([^()]*\)/g, '')
