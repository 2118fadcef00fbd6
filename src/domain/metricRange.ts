import type { Id } from '@/contract/core.ts'
import { sameId } from '@/contract/core.ts'
import type { Flag, FlagRecord, QualitativeField } from '@/contract/qualitative.ts'
import { isBlank, isOverall, measuredTime } from './indicators.ts'

/**
 * The ranges that the values of a tracked indicator are judged by, in their three forms.
 *
 *     const rangeOf = rangesOf(flag)           // once an indicator: it remembers what it looked up
 *     rangeOf(0)                               // of the first field, now; undefined without a goal
 *     rangeOf(0, value.tagId)                  // in the situation of a value
 *     judgeValue(value, rangeOf(0, value.tagId))     // metricVerdict.ts
 *     rangeText(range)                         // "90-140", "≤150", "≥115", "120"
 *
 * Forms hold a lower and an upper bound as texts, of which one may be empty: `rangeToStore` makes the stored centre and
 * half-width of them, `rangeToView` the bounds again, and `targetText` the indicator's own text ("90-140/60-90").
 */
export interface MetricRange {
  /** -Infinity: at most `high` */
  low: number
  /** Infinity: at least `low` */
  high: number
}

/** What the boxes of a form hold. */
export interface Bounds {
  lower: string
  upper: string
}

/** Centre and half-width, as they are stored. */
export type Goal = Pick<QualitativeField, 'target' | 'fluctuation'>

const number = String.raw`\s*(-?\d+(?:\.\d+)?)\s*`
const withBoth = new RegExp(`^${number}[-~～]${number}$`)
const withOne = new RegExp(`^(?:${number}[-~～]\\s*|\\s*[-~～]${number})$`)
const alone = new RegExp(`^${number}(?![-~～.\\d])`)

/** The bounds that `targetText` wrote for one field, as they were typed; undefined for a text of another form. */
export function boundsOf(segment: string | number | null | undefined): Bounds | undefined {
  const [text, lower = '', upper = ''] =
    [withBoth, withOne].map((form) => form.exec(String(segment ?? ''))).find(Boolean) ?? []
  return text ? { lower, upper } : undefined
}

/**
 * "3.9-6.1", "90 ~ 140", "-5-10"; "-150" is at most 150, "115-" at least 115; "120" is both its bounds. Undefined for
 * anything else.
 */
export function readRange(text: string | number | null | undefined): MetricRange | undefined {
  const [, only] = alone.exec(String(text ?? '')) ?? []
  const { lower, upper } = boundsOf(text) ?? { lower: only, upper: only }
  if (!lower && !upper) return undefined
  return { low: lower ? Number(lower) : -Infinity, high: upper ? Number(upper) : Infinity }
}

/** The parts of an indicator's `target`, one a field. */
export const segmentsOf = (target: string | number | null | undefined): string[] =>
  String(target ?? '').split(/[/／,，]/)

const numberOf = (value: unknown) => (isBlank(value) ? Number.NaN : Number(value))
const round3 = (x: number) => Math.round(Number((x * 1000).toFixed(6))) / 1000

/** The range around a centre; the centre alone without a half-width. */
export function goalRange({ target, fluctuation }: Partial<Goal>): MetricRange | undefined {
  const [centre, half] = [numberOf(target), numberOf(fluctuation)]
  if (Number.isNaN(centre)) return undefined
  return Number.isNaN(half)
    ? { low: centre, high: centre }
    : { low: round3(centre - half), high: round3(centre + half) }
}

export function rangesOf({ target, qualitative }: Partial<Pick<Flag, 'target' | 'qualitative'>>) {
  const segments = segmentsOf(target)
  const known = new Map<string, MetricRange | undefined>()
  return (place: number, tagId: Id | null | undefined = ''): MetricRange | undefined => {
    const key = `${place} ${String(tagId ?? '').trim()}`
    if (!known.has(key)) known.set(key, rangeIn(qualitative?.fieldList?.[place], segments[place], tagId ?? ''))
    return known.get(key)
  }
}

function rangeIn(field: QualitativeField | undefined, segment: string | undefined, tagId: Id): MetricRange | undefined {
  const newest = field && newestIn(field, tagId)
  const scene = newest && !isBlank(newest.target) ? goalRange(goalFor(field, tagId)) : undefined
  if (scene) return scene
  const [own, stored] = [
    readRange(segment),
    Number.isNaN(numberOf(field?.target)) ? readRange(field?.target) : undefined,
  ]
  // A number alone, there or in the field, is the centre of a range.
  const wide = [own, stored].find((range) => range && range.low !== range.high)
  return wide ?? goalRange({ target: own?.low ?? field?.target, fluctuation: field?.fluctuation }) ?? own
}

/**
 * The goal that a new value of the field is stored with: the present one. That of a situation is kept nowhere but with
 * the value measured last in it.
 */
export function goalFor(field: QualitativeField, tagId: Id): Goal {
  const newest = newestIn(field, tagId)
  const inForce = (key: keyof Goal) => (isBlank(newest?.[key]) ? field[key] : newest![key])
  return keptGoal({ target: inForce('target'), fluctuation: inForce('fluctuation') })
}

/** A value is stored with a whole range or with none: "at least 115" alone would pass for "exactly 115" in its situation. */
export const keptGoal = (goal: Goal): Goal => (isBlank(goal.fluctuation) ? { target: '', fluctuation: '' } : goal)

/** The value measured last in a situation; of two at the same time, the one stored later. */
export function newestIn({ fieldValList }: Pick<QualitativeField, 'fieldValList'>, tagId: Id): FlagRecord | undefined {
  if (isOverall({ tagId })) return undefined
  let newest: FlagRecord | undefined
  for (const value of fieldValList ?? []) {
    if (sameId(value.tagId, tagId) && (!newest || isLater(value, newest))) newest = value
  }
  return newest
}

function isLater(a: FlagRecord, b: FlagRecord): boolean {
  const [time, other] = [measuredTime(a), measuredTime(b)]
  return time === other ? Number(a.id) > Number(b.id) : time > other
}

/** "90-140", "≤150", "≥115"; "120" for a single value, and nothing without a range. */
export function rangeText(range: MetricRange | undefined, joiner = '-'): string {
  if (!range) return ''
  const { low, high } = range
  if (low === -Infinity) return `≤${high}`
  if (high === Infinity) return `≥${low}`
  // "-5-10" would leave the reader guessing.
  return low === high ? String(low) : [low, high].join(low < 0 && joiner === '-' ? '~' : joiner)
}

/** The stored form of two bounds. With only one there is no centre: the bounds are kept as they are. */
export function rangeToStore({ lower, upper }: Bounds): Goal {
  const [low, high] = [numberOf(lower), numberOf(upper)]
  if (Number.isNaN(low + high)) return { target: lower, fluctuation: upper }
  return { target: round3((low + high) / 2), fluctuation: round3((high - low) / 2) }
}

/** The bounds for the boxes of a form. */
export const rangeToView = (goal: Partial<Goal>): Bounds => toBounds(goalRange(goal))

export const toBounds = ({ low, high }: MetricRange = { low: -Infinity, high: Infinity }): Bounds => ({
  lower: Number.isFinite(low) ? String(low) : '',
  upper: Number.isFinite(high) ? String(high) : '',
})

/** An indicator's `target`: the bounds of each field as its form holds them. */
export const targetText = (fields: readonly Bounds[]): string =>
  fields.map(({ lower, upper }) => `${lower}-${upper}`).join('/')
