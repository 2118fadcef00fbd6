import type { Span } from './trend.ts'

/**
 * Hours, days and months in equal steps, counted from the start of 1970 by the wall clock: neither another zone nor
 * summer time moves their bounds. A step is known by its wall time, the milliseconds that UTC would count for it.
 */
export interface StepSize {
  unit: 'hour' | 'day' | 'month'
  count: number
}

const hour = 3_600_000
const lengthOf = ({ unit, count }: StepSize) => count * (unit === 'hour' ? hour : 24 * hour)

export const wallOf = (time: number): number => time - new Date(time).getTimezoneOffset() * 60_000

export function timeOfWall(wall: number): number {
  const date = new Date(wall)
  return new Date(
    date.getUTCFullYear(),
    date.getUTCMonth(),
    date.getUTCDate(),
    date.getUTCHours(),
    date.getUTCMinutes(),
  ).getTime()
}

/** Start of the step that a time lies in. */
export function stepOf(time: number, size: StepSize): number {
  const wall = wallOf(time)
  if (size.unit !== 'month') return Math.floor(wall / lengthOf(size)) * lengthOf(size)
  const date = new Date(wall)
  const month = date.getUTCFullYear() * 12 + date.getUTCMonth()
  return Date.UTC(1970, Math.floor(month / size.count) * size.count - 1970 * 12)
}

export function nextStep(start: number, size: StepSize): number {
  if (size.unit !== 'month') return start + lengthOf(size)
  const date = new Date(start)
  return Date.UTC(date.getUTCFullYear(), date.getUTCMonth() + size.count)
}

/** The steps of a window, the one that it begins in included; undefined if there are more than `most`. */
export function stepsOf({ left, right }: Span, size: StepSize, most = 399): number[] | undefined {
  const starts: number[] = []
  const end = wallOf(right)
  for (let start = stepOf(left, size); start <= end; start = nextStep(start, size)) {
    if (starts.length === most) return undefined
    starts.push(start)
  }
  return starts
}
