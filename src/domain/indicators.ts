import { sameId } from '@/contract/core.ts'
import type { Id } from '@/contract/core.ts'
import type { Flag, FlagRecord, QualitativeField } from '@/contract/qualitative.ts'
import { getSpecificDate, isPlainlyBefore, isStoredTime, toDate } from './dates.ts'

/**
 * How every screen reads the fields and values of an indicator:
 *
 *     const value = pickLatestVal(field.fieldValList)       // what the field has now; undefined: nothing
 *     value?.fieldVal, measuredAt(value), isOverall(value)
 *     measuredTime(value) < measuredTime(other)             // of many values: which is older
 *     unitsOf(fields), withoutNotes(field.fieldName).trim(), indicatorName(flag)
 *
 * Ranges are in metricRange.ts, verdicts in metricVerdict.ts, whole readings in readings.ts, target dates in
 * reachTime.ts. Icon and colours of an indicator: `indicatorKind(type, slot)` in widgets/indicator.
 */

export const isBlank = (value: unknown) => value == null || String(value).trim() === ''

/** The value was taken in no special situation. */
export const isOverall = ({ tagId }: Pick<FlagRecord, 'tagId'>): boolean => isBlank(tagId)

type Timed = Pick<FlagRecord, 'valCreateTime' | 'createTime'>

/** When a value was measured, as it is stored; not every value has a time. */
export const storedTime = ({ valCreateTime, createTime }: Timed): string => valCreateTime || createTime || ''

/** The same in milliseconds; 0 when nobody knows. */
export function measuredAt(value: Timed): number {
  const time = storedTime(value)
  return time ? toDate(time).getTime() || 0 : 0
}

/** The same as a text that compares, "2025-03-04 08:00:00"; empty when nobody knows. */
export function measuredTime(value: Timed): string {
  const time = storedTime(value)
  if (!time) return ''
  return isStoredTime(time) ? time : getSpecificDate(time, 'time_1')
}

/**
 * The value that a field has now. Of several that are equally new, one taken in no special situation comes first.
 * Where the newest is blank there is none: an older one would pass for the present state.
 */
export function pickLatestVal(values: readonly FlagRecord[] | null | undefined): FlagRecord | undefined {
  let time = ''
  let newest: FlagRecord[] = []
  // The newest come last as a rule: from there the thousands before them are passed over at once.
  for (let place = (values?.length ?? 0) - 1; place >= 0; place--) {
    const value = values![place]!
    if (isPlainlyBefore(storedTime(value), time)) continue
    const at = measuredTime(value)
    if (at < time) continue
    if (at > time) newest = []
    newest.unshift(value)
    time = at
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

/** The user's own name for an indicator, else that of its template. */
export const indicatorName = (
  { name, qualitative }: Partial<Pick<Flag, 'name' | 'qualitative'>>,
  otherwise = '',
): string => name || qualitative?.name || otherwise

/**
 * Somebody else's, seen through a case, can be read and at most takes new values. Undefined: one that the backend has given
 * its user, which doesn't say to whom.
 */
export const isOwnIndicator = ({ createBy }: Pick<Flag, 'createBy'>, accountId: Id | null): boolean | undefined =>
  !createBy || createBy === 'admin' ? undefined : sameId(createBy, accountId)

/** The user tracks an indicator of this template: it can't be deleted. */
export const isTracked = (flags: readonly Flag[], templateId: Id | undefined): boolean =>
  flags.some(({ qualitative }) => sameId(qualitative?.id, templateId))
