import { nextStep, stepOf, stepsOf, timeOfWall, wallOf } from './calendarSteps.ts'
import type { StepSize } from './calendarSteps.ts'
import { pointsIn } from './trend.ts'
import type { Span, Trend } from './trend.ts'
import { dayAround, lastMoment, startOfDay } from './trendWindow.ts'

/** The values of a trend, added up in equal steps of hours, days or months. */
export interface Sums {
  /** starts of the steps that are shown, as wall times */
  steps: readonly number[]
  /** one list a field, one sum a step; undefined where nothing was measured */
  values: readonly (readonly (number | undefined)[])[]
}

/** Days at the edges of a window count whole: else each drag would give them another sum. */
export const summedSpan = (window: Span): Span => ({
  left: startOfDay(window.left),
  right: dayAround(lastMoment(window)).right - 1,
})

/** All steps of the window are shown, but a first one that began before it; of very many, only those with values. */
export function sumsOf({ series }: Pick<Trend, 'series'>, window: Span, size: StepSize): Sums {
  const last = lastMoment(window)
  const summed = summedSpan(window)
  const sums = series.map((points) => {
    const sum = new Map<number, number>()
    for (const { time, value } of pointsIn(points, summed)) {
      const step = stepOf(time, size)
      sum.set(step, (sum.get(step) ?? 0) + value)
    }
    return sum
  })
  const all =
    stepsOf({ left: window.left, right: last }, size) ??
    [...new Set(sums.flatMap((sum) => [...sum.keys()]))].sort((a, b) => a - b)
  const whole = all.filter((step) => step >= wallOf(window.left) && step <= wallOf(last))
  const steps = whole.length ? whole : all
  const round = (sum: number | undefined) => (sum === undefined ? undefined : Math.round(sum * 100) / 100)
  return { steps, values: sums.map((sum) => steps.map((step) => round(sum.get(step)))) }
}

const pad = (n: number) => String(n).padStart(2, '0')

/** "05/17", "05/17 08:00", "5月", "4-6月", "2025/11月" */
export function stepText(step: number, size: StepSize): string {
  const date = new Date(step)
  const [year, month] = [date.getUTCFullYear(), date.getUTCMonth() + 1]
  if (size.unit === 'month') {
    const last = month + size.count - 1
    if (last === month) return `${month}月`
    return last > 12 ? `${year}/${month}月` : `${month}-${last}月`
  }
  const text = `${pad(month)}/${pad(date.getUTCDate())}`
  return size.unit === 'day' || size.count % 24 === 0 ? text : `${text} ${pad(date.getUTCHours())}:00`
}

/** The time span of a step. */
export const spanOfStep = (step: number, size: StepSize): Span => ({
  left: timeOfWall(step),
  right: timeOfWall(nextStep(step, size)) - 1,
})
