import { ticks } from 'd3-array'
import type { MetricRange } from '@/domain/metricRange.ts'
import { stepsOf, timeOfWall, wallOf } from './calendarSteps.ts'
import type { StepSize } from './calendarSteps.ts'
import type { Span } from './trend.ts'

/** What stands beside and below a chart. `at` is a part of its height from the top, or of its width. */
export interface AxisMark {
  at: number
  text: string
}

export interface ValueAxis {
  low: number
  high: number
}

/** Room for all values and goals, and for the numbers above the highest. */
export function valueAxis(values: readonly number[]): ValueAxis {
  let [low, high] = [Infinity, -Infinity]
  for (const value of values) {
    if (value < low) low = value
    if (value > high) high = value
  }
  if (low > high) [low, high] = [0, 100]
  const margin = Math.max(Math.max(high - low, 10) / 10, 5)
  return { low: Math.floor(low - margin), high: Math.ceil(high + margin) }
}

export const finiteBounds = (range: MetricRange | undefined): number[] =>
  range ? [range.low, range.high].filter(Number.isFinite) : []

/** Round values, as many as have room one above the other. */
export const valueMarks = ({ low, high }: ValueAxis, { height, rem } = { height: Infinity, rem: 16 }): AxisMark[] =>
  ticks(low, high, Math.min(Math.max(Math.floor(height / rem / 1.5), 2), 5)).map((value) => ({
    at: (high - value) / (high - low),
    text: String(value),
  }))

const hour = 3_600_000
const day = 24 * hour

/** Distances of time marks, each for windows up to so many hours: about four fit into one. */
const distances: [number, StepSize][] = [
  [1, { unit: 'hour', count: 0.25 }],
  [3, { unit: 'hour', count: 1 }],
  [6, { unit: 'hour', count: 2 }],
  [12, { unit: 'hour', count: 3 }],
  [24, { unit: 'hour', count: 6 }],
  [24 * 7, { unit: 'day', count: 1 }],
  [24 * 14, { unit: 'day', count: 3 }],
  [24 * 35, { unit: 'day', count: 7 }],
  [24 * 62, { unit: 'day', count: 14 }],
  [24 * 120, { unit: 'month', count: 1 }],
  [24 * 190, { unit: 'month', count: 2 }],
  [24 * 370, { unit: 'month', count: 3 }],
  [24 * 740, { unit: 'month', count: 6 }],
]

/** Round hours, days or months in a window; every one is named, so that the axis moves with what stands above it. */
export function timeMarks(window: Span, textOf = timeText): AxisMark[] {
  const length = window.right - window.left
  const [, size] = distances.find(([hours]) => length <= hours * hour + 60_000) ?? [
    0,
    { unit: 'month', count: 12 } as const,
  ]
  return (stepsOf(window, size) ?? [])
    .filter((wall) => wall >= wallOf(window.left))
    .map((wall) => ({ at: (timeOfWall(wall) - window.left) / length, text: textOf(wall, length) }))
}

const pad = (n: number) => String(n).padStart(2, '0')

/** As many of them as have room side by side. */
export function withRoom(
  marks: readonly AxisMark[],
  { width, rem }: { width: number; rem: number },
): readonly AxisMark[] {
  const [first, second] = marks
  if (!first || !second || !width) return marks
  const longest = Math.max(...marks.map(({ text }) => text.length))
  const every = Math.ceil((longest * 0.45 * rem) / ((second.at - first.at) * width))
  return marks.filter((_, place) => place % every === 0)
}

/** "05-17": below a chart without values. */
export const emptyText = (wall: number): string => new Date(wall).toISOString().slice(5, 10)

function timeText(wall: number, length: number): string {
  const date = new Date(wall)
  if (length <= day) return `${pad(date.getUTCHours())}:${pad(date.getUTCMinutes())}`
  const month = date.getUTCMonth() + 1
  return length > 120 * day ? `${date.getUTCFullYear()}/${month}` : `${month}/${date.getUTCDate()}`
}
