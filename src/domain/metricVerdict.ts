import type { FlagRecord, QualitativeField } from '@/contract/qualitative.ts'

export type StatusKey = 'normal' | 'high' | 'low' | 'mixed' | 'unknown' | 'empty'

export interface MetricStatus {
  statusKey: StatusKey
  statusText: string
  arrow: '↑' | '↓' | ''
  abnormal: boolean
}

const statuses: Record<StatusKey, MetricStatus> = {
  normal: { statusKey: 'normal', statusText: '正常', arrow: '', abnormal: false },
  high: { statusKey: 'high', statusText: '待改善', arrow: '↑', abnormal: true },
  low: { statusKey: 'low', statusText: '待改善', arrow: '↓', abnormal: true },
  mixed: { statusKey: 'mixed', statusText: '待改善', arrow: '', abnormal: true },
  unknown: { statusKey: 'unknown', statusText: '未判定', arrow: '', abnormal: false },
  empty: { statusKey: 'empty', statusText: '', arrow: '', abnormal: false },
}

export interface MetricRange {
  low: number
  high: number
}

/** "3.9-6.1", "90 ~ 140", "-5--3" or a single number; undefined for anything else. */
export function readRange(text: string | number | null | undefined): MetricRange | undefined {
  const [, low, high = low] = /^\s*(-?\d+(?:\.\d+)?)(?:\s*[-~]\s*(-?\d+(?:\.\d+)?))?\s*$/.exec(String(text ?? '')) ?? []
  return low === undefined ? undefined : { low: Number(low), high: Number(high) }
}

const given = (value: unknown) => value != null && String(value).trim() !== ''
const numberOf = (value: unknown) => (given(value) ? Number(value) : Number.NaN)
// 4.4 - 1.1 is 3.3000000000000003, which would make a value of 3.3 too low.
const tidy = (n: number) => Math.round(n * 1e6) / 1e6

type Goal = Pick<QualitativeField, 'target' | 'fluctuation'>
type Value = Pick<FlagRecord, 'fieldVal'> & Partial<Pick<FlagRecord, 'target' | 'fluctuation'>>

/**
 * One value against the range of its field. `segment` is the field's part of the indicator's `target` ("90-140" of
 * "90-140/60-90"). Without a range there, the field's `target` is one of its own. A single number in either place is the
 * centre of a range whose half-width is `fluctuation`; the goal recorded with the value comes before the present one.
 */
export function judgeValue(field: Partial<Goal>, segment: string | undefined, value: Value): StatusKey {
  if (!given(value.fieldVal)) return 'empty'
  const measured = Number.parseFloat(String(value.fieldVal))
  const range = wideRange(segment) ?? wideRange(field.target) ?? goalRange(field, segment, value)
  if (!range || Number.isNaN(measured)) return 'unknown'
  if (measured < range.low) return 'low'
  return measured > range.high ? 'high' : 'normal'
}

function wideRange(text: string | number | null | undefined): MetricRange | undefined {
  const range = readRange(text)
  return range && range.low !== range.high ? range : undefined
}

function goalRange(field: Partial<Goal>, segment: string | undefined, value: Value): MetricRange | undefined {
  const own = readRange(segment) ?? readRange(field.target)
  const centre = given(value.target) ? numberOf(value.target) : (own?.low ?? Number.NaN)
  const half = numberOf(given(value.fluctuation) ? value.fluctuation : field.fluctuation)
  return Number.isNaN(centre + half) ? own : { low: tidy(centre - half), high: tidy(centre + half) }
}

/** The range of a field's goal as forms show it, "3.9 ~ 6.1"; its `target` alone where that is no centre. */
export function goalRangeText({ target, fluctuation }: Partial<Goal>): string {
  const [centre, half] = [numberOf(target), numberOf(fluctuation)]
  if (Number.isNaN(centre + half)) return String(target ?? '')
  return [centre - half, centre + half].map((bound) => Math.round(tidy(bound * 1000)) / 1000).join(' ~ ')
}

/** The status of a reading with several fields. What could not be judged does not count beside what could. */
export function combineVerdicts(verdicts: StatusKey[]): MetricStatus {
  const has = (key: StatusKey) => verdicts.includes(key)
  if (verdicts.every((key) => key === 'empty')) return statuses.empty
  if (has('mixed') || (has('high') && has('low'))) return statuses.mixed
  return statuses[(['high', 'low', 'normal', 'unknown'] as const).find(has)!]
}

export const metricValueStatus = (field: Partial<Goal>, segment: string | undefined, value: Value): MetricStatus =>
  combineVerdicts([judgeValue(field, segment, value)])
