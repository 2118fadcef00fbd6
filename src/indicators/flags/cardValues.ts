import type { Flag, FlagRecord, QualitativeField } from '@/contract/qualitative.ts'
import { isPlainlyAfter } from '@/domain/dates.ts'
import { indicatorName, isBlank, measuredTime, pickLatestVal, storedTime, unitsOf } from '@/domain/indicators.ts'
import { rangesOf, rangeText } from '@/domain/metricRange.ts'
import type { MetricRange } from '@/domain/metricRange.ts'
import { sameId } from '@/contract/core.ts'

/** How an indicator stands: in its range, on the way there, or not; without values, or without a range for them. */
export type Standing = 'stable' | 'improving' | 'off' | 'empty' | 'unknown'

/** What the list shows of an indicator. */
export interface FlagCard {
  name: string
  /** "120 / 80", or "62 kg / 81 cm" where the units differ; empty without values */
  value: string
  /** the unit that all fields share */
  unit: string
  /** what its latest values are judged by */
  range: string
  /** readings so far */
  count: number
  standing: Standing
  /** how the only field has changed since it was first measured */
  change?: { text: string; look: 'good' | 'bad' | 'flat' }
}

interface Measured {
  field: QualitativeField
  latest: FlagRecord
  first: FlagRecord
  range?: MetricRange
}

export function flagCard(flag: Flag): FlagCard {
  const rangeOf = rangesOf(flag)
  const fields = flag.qualitative.fieldList ?? []
  const measured = fields.flatMap((field, place): Measured[] => {
    const latest = pickLatestVal(field.fieldValList)
    return latest
      ? [{ field, latest, first: firstLike(latest, field.fieldValList!), range: rangeOf(place, latest.tagId) }]
      : []
  })
  const units = new Set(measured.map(({ field }) => unitsOf([field])))
  const unit = units.size === 1 ? [...units][0]! : ''
  const textOf = ({ field, latest }: Measured) => `${latest.fieldVal.trim()}${unit ? '' : unitsOf([field])}`
  return {
    name: indicatorName(flag),
    value: measured.map(textOf).join(' / '),
    unit,
    range: measured.flatMap(({ range }) => rangeText(range) || []).join(' / '),
    count: Math.max(0, ...fields.map(({ fieldValList }) => fieldValList?.length ?? 0)),
    standing: standingOf(measured),
    change: measured.length === 1 ? changeOf(measured[0]!, unit) : undefined,
  }
}

/** What was measured first in the same situation: a value after a meal says nothing against one before. */
function firstLike(latest: FlagRecord, values: readonly FlagRecord[]): FlagRecord {
  const isSame = ({ tagId }: FlagRecord) => sameId(tagId, latest.tagId) || (isBlank(tagId) && isBlank(latest.tagId))
  let [first, time] = [latest, measuredTime(latest)]
  for (const value of values) {
    if (isPlainlyAfter(storedTime(value), time)) continue
    const at = measuredTime(value)
    if (at < time && isSame(value) && !isBlank(value.fieldVal)) [first, time] = [value, at]
  }
  return first
}

/** How far a value lies above its range, or below it with a minus; 0 within it. */
function offBy({ fieldVal }: FlagRecord, { low, high }: MetricRange): number {
  const value = Number(fieldVal)
  if (value < low) return value - low
  return value > high ? value - high : 0
}

/** By how much a field has come nearer to its range. From too high to too low is no way there. */
function progressOf({ first, latest, range }: Required<Measured>): number {
  const [before, now] = [offBy(first, range), offBy(latest, range)]
  return before * now < 0 ? -Math.abs(now) : Math.abs(before) - Math.abs(now)
}

function standingOf(measured: readonly Measured[]): Standing {
  if (!measured.length) return 'empty'
  const judged = measured.flatMap(({ range, ...one }) =>
    range && !Number.isNaN(Number(one.latest.fieldVal)) ? { ...one, range } : [],
  )
  if (!judged.length) return 'unknown'
  if (!judged.some(({ latest, range }) => offBy(latest, range))) return 'stable'
  const progress = judged.map(progressOf)
  return progress.some((by) => by > 0) && !progress.some((by) => by < 0) ? 'improving' : 'off'
}

function changeOf({ range, ...one }: Measured, unit: string): FlagCard['change'] {
  const { latest, first } = one
  const change = Math.round((Number(latest.fieldVal) - Number(first.fieldVal)) * 100) / 100
  if (Number.isNaN(change)) return undefined
  if (!change) return { text: '持平', look: 'flat' }
  const nearer = range ? progressOf({ ...one, range }) : 0
  const look = nearer > 0 ? 'good' : nearer < 0 ? 'bad' : 'flat'
  return { text: `${change > 0 ? '+' : ''}${change}${unit && ` ${unit}`}`, look }
}

/** The words over the list, for all indicators together. */
export function summaryOf(cards: readonly FlagCard[]): { title: string; text: string } {
  const countOf = (standing: Standing) => cards.filter((card) => card.standing === standing).length
  const counts = [
    [countOf('stable'), '项稳定'],
    [countOf('improving'), '项改善中'],
    [countOf('off'), '项待改善'],
    [countOf('empty'), '项待记录'],
  ] as const
  const text = counts.flatMap(([count, words]) => (count ? `${count}${words}` : [])).join('，')
  if (countOf('stable') === cards.length) return { title: '全部都在目标范围内', text }
  return { title: countOf('improving') && !countOf('off') ? '最近状态不错' : '继续加油呀', text }
}
