import { rangeText } from '@/domain/metricRange.ts'
import type { StepSize } from './calendarSteps.ts'
import { spanOfStep, stepText, summedSpan, sumsOf } from './sums.ts'
import { pointsIn } from './trend.ts'
import type { Span, Trend, TrendField, TrendPoint } from './trend.ts'

/** What a tap on a chart shows: the record that was measured nearest to it, and in sums what that was added to. */
export interface ValueCard {
  time: number
  /** of its line, as a part of the time axis */
  at: number
  sums?: { title: string; entries: { field: TrendField; value: number }[] }
  entries: ValueEntry[]
  note?: string
}

export interface ValueEntry {
  field: TrendField
  value: number
  scene?: string
  /** since the value before: "+5 mmHg", "持平"; none for the first */
  change?: string
  goal: string
  isInGoal?: boolean
}

interface Chart {
  trend: Trend
  fields: readonly TrendField[]
  isShown: readonly boolean[]
  window: Span
  step?: StepSize
}

/** `at` is the tapped part of the time axis, `reach` how far from it a record may lie. */
export function valueCardAt(chart: Chart, at: number, reach: number): ValueCard | undefined {
  const { trend, fields, isShown, window, step } = chart
  const tapped = step && stepAt(chart, at, step)
  const time = tapped?.time ?? window.left + at * (window.right - window.left)
  const shown = trend.series.map((points, place) =>
    isShown[place] ? pointsIn(points, step ? summedSpan(window) : window) : [],
  )
  const found = nearest(shown, time, tapped?.span) ?? nearest(shown, time)
  if (!found) return undefined
  const place = step ? at : (found.time - window.left) / (window.right - window.left)
  if (Math.abs(place - at) > reach) return undefined
  return {
    time: found.time,
    at: place,
    sums: tapped?.sums,
    entries: shown.flatMap((points, field) =>
      points
        .filter((point) => point.time === found.time)
        .map((point) => entryOf(point, fields[field]!, trend.series[field]!)),
    ),
    note: found.note,
  }
}

function nearest(series: readonly (readonly TrendPoint[])[], time: number, within?: Span): TrendPoint | undefined {
  let best: TrendPoint | undefined
  for (const point of series.flat()) {
    if (within && (point.time < within.left || point.time > within.right)) continue
    const [far, least] = [Math.abs(point.time - time), best ? Math.abs(best.time - time) : Infinity]
    if (far < least || (far === least && point.time < best!.time)) best = point
  }
  return best
}

/** The step under the finger with its sums, and the time that the finger means in it. */
function stepAt({ trend, fields, isShown, window }: Chart, at: number, size: StepSize) {
  const { steps, values } = sumsOf(trend, window, size)
  if (!steps.length) return undefined
  const place = Math.min(Math.floor(at * steps.length), steps.length - 1)
  const span = spanOfStep(steps[place]!, size)
  const entries = fields.flatMap((field, n) => {
    const value = values[n]?.[place]
    return isShown[n] && value !== undefined ? { field, value } : []
  })
  return {
    span,
    time: span.left + (at * steps.length - place) * (span.right - span.left),
    // Above a record of another day, its title alone would pass for that day's.
    sums: entries.length ? { title: `${stepText(steps[place]!, size)} 累计`, entries } : undefined,
  }
}

function entryOf(point: TrendPoint, field: TrendField, points: readonly TrendPoint[]): ValueEntry {
  const { value, range, scene } = point
  const before = points[points.indexOf(point) - 1]
  const difference = before && Number((value - before.value).toFixed(2))
  const change =
    difference === undefined
      ? undefined
      : difference === 0
        ? '持平'
        : `${difference > 0 ? '+' : ''}${difference} ${field.unit}`.trim()
  const isWide = range && range.low !== range.high
  return {
    field,
    value,
    scene,
    change,
    goal: rangeText(range) || '-',
    isInGoal: isWide ? value >= range.low && value <= range.high : undefined,
  }
}
