import type { MetricRange } from '@/domain/metricRange.ts'

/** What a trend is drawn from. */
export interface TrendPoint {
  /** when it was measured */
  time: number
  value: number
  /** the goal that it is judged by */
  range?: MetricRange
  /** the situation in which it was measured */
  scene?: string
  note?: string
}

export interface TrendField {
  name: string
  unit: string
}

/** The colours of a field, by its place: an indicator has up to five (`tones.css`). */
export const toneOf = (place: number): string => `tone-${place % 5}`

/** One chart: the values of every field, or those of one situation. */
export interface Trend {
  id: string
  name: string
  /** one list a field, in the order of time */
  series: readonly (readonly TrendPoint[])[]
  /** the goals that are drawn, one a field */
  ranges: readonly (MetricRange | undefined)[]
}

/** A stretch of time. */
export interface Span {
  left: number
  right: number
}

/** Place of the first point at that time or later. The points are in the order of time. */
export function placeOf(points: readonly { time: number }[], time: number): number {
  let [low, high] = [0, points.length]
  while (low < high) {
    const middle = (low + high) >> 1
    if (points[middle]!.time < time) low = middle + 1
    else high = middle
  }
  return low
}

/** The points in a window, those at its edges included. */
export const pointsIn = (points: readonly TrendPoint[], { left, right }: Span): TrendPoint[] =>
  points.slice(placeOf(points, left), placeOf(points, right + 1))

/** The times of all values, each once: what was measured together is one record. */
export const timesOf = ({ series }: Pick<Trend, 'series'>): number[] =>
  [...new Set(series.flat().map(({ time }) => time))].sort((a, b) => a - b)
