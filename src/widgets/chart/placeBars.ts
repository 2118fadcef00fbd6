import type { ValueAxis } from './axes.ts'
import type { ChartSize } from './ChartFrame.vue'
import { freePlaces } from './freePlaces.ts'

export interface BarSeries {
  /** all bars of a field as one shape: a year of hours has hundreds */
  path: string
  texts: { x: number; y: number; text: number }[]
}

const widest = 16
const corner = 3

/** Bars of several fields side by side in each step. */
export function placeBars(
  series: readonly (readonly (number | undefined)[])[],
  { low, high }: ValueAxis,
  { width, height, rem }: ChartSize,
): BarSeries[] {
  const step = width / (series[0]?.length || 1)
  // The gap between two bars is 0.3 of their width, and a fifth of the step stays free.
  const inBars = series.length * 1.3 - 0.3
  const bar = Math.min((step * 0.8) / inBars, widest)
  const yOf = (value: number) => ((high - value) / (high - low)) * height
  const ground = yOf(Math.min(Math.max(0, low), high))
  const isFree = freePlaces(rem)

  return series.map((values, place) => {
    const texts: BarSeries['texts'] = []
    let path = ''
    values.forEach((value, at) => {
      if (value === undefined) return
      const left = (at + 0.5) * step + (place * 1.3 - inBars / 2) * bar
      const y = yOf(value)
      path += barShape(left, bar, ground, y)
      const label = { x: left + bar / 2, y: Math.min(y, ground) - 4, text: value }
      if (isFree(label)) texts.push(label)
    })
    return { path, texts }
  })
}

/** Round at its end. */
function barShape(left: number, width: number, ground: number, end: number): string {
  const round = Math.min(corner, width / 2, Math.abs(ground - end))
  const edge = end + Math.sign(ground - end) * round
  const n = (value: number) => value.toFixed(1)
  return `M${n(left)} ${n(ground)}V${n(edge)}Q${n(left)} ${n(end)} ${n(left + round)} ${n(end)}H${n(left + width - round)}Q${n(left + width)} ${n(end)} ${n(left + width)} ${n(edge)}V${n(ground)}Z`
}
