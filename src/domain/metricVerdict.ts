import type { Flag, FlagRecord } from '@/contract/qualitative.ts'
import { isBlank, pickLatestVal } from './indicators.ts'
import { goalRange, rangesOf } from './metricRange.ts'
import type { MetricRange } from './metricRange.ts'

/**
 * Whether values are in their range:
 *
 *     indicatorStatus(flag).statusText                        // "正常", "待改善"; empty without values
 *     metricValueStatus(value, rangeOf(place, value.tagId))   // one value; `rangeOf` is that of metricRange.ts
 *     judgeValue(value, range)                                // the same as a key, for `combineVerdicts`
 */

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

type Value = Pick<FlagRecord, 'fieldVal'> & Partial<Pick<FlagRecord, 'target' | 'fluctuation'>>

/** One value against a range, both bounds included. Without a range, the goal kept with the value counts. */
export function judgeValue(value: Value, range: MetricRange | undefined): StatusKey {
  if (isBlank(value.fieldVal)) return 'empty'
  const measured = Number.parseFloat(String(value.fieldVal))
  const { low, high } = range ?? goalRange(value) ?? {}
  if (low === undefined || high === undefined || Number.isNaN(measured)) return 'unknown'
  if (measured < low) return 'low'
  return measured > high ? 'high' : 'normal'
}

/** The status of a reading with several fields. What could not be judged does not count beside what could. */
export function combineVerdicts(verdicts: StatusKey[]): MetricStatus {
  const has = (key: StatusKey) => verdicts.includes(key)
  if (verdicts.every((key) => key === 'empty')) return statuses.empty
  if (has('mixed') || (has('high') && has('low'))) return statuses.mixed
  return statuses[(['high', 'low', 'normal', 'unknown'] as const).find(has)!]
}

export const metricValueStatus = (value: Value, range: MetricRange | undefined): MetricStatus =>
  combineVerdicts([judgeValue(value, range)])

/** How an indicator stands now: the latest value of each field, judged in the situation in which it was taken. */
export function indicatorStatus(flag: Pick<Flag, 'target' | 'qualitative'>): MetricStatus {
  const rangeOf = rangesOf(flag)
  return combineVerdicts(
    (flag.qualitative?.fieldList ?? []).flatMap(({ fieldValList }, place) => {
      const value = pickLatestVal(fieldValList)
      return value ? judgeValue(value, rangeOf(place, value.tagId)) : []
    }),
  )
}
