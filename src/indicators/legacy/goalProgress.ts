import type { Flag } from '@/contract/qualitative.ts'
import { dayDiff, dayOf } from '@/domain/days.ts'
import { isBlank, isOverall, measuredAt, pickLatestVal, unitsOf } from '@/domain/indicators.ts'
import { rangesOf, readRange, segmentsOf } from '@/domain/metricRange.ts'
import { judgeValue } from '@/domain/metricVerdict.ts'
import { targetDay } from '@/domain/reachTime.ts'
import { readingsOf } from '@/domain/readings.ts'
import { valueAxis } from '@/widgets/chart/axes.ts'

/** How much of the reach time has passed since a day, in whole per cent; undefined without a reach time. */
export function passedPercent(
  flag: Pick<Flag, 'createTime' | 'reachTime'>,
  since: string,
  today: string,
): number | undefined {
  const days = dayDiff(targetDay(flag), dayOf(flag.createTime))
  return days > 0 ? Math.floor(((dayDiff(today, dayOf(since)) || 1) / days) * 100) : undefined
}

/** The first and the present values of an indicator, those of several fields joined by "/". */
export function goalValues({ qualitative: { fieldList } }: Pick<Flag, 'qualitative'>) {
  const known = fieldList.flatMap(({ fieldValList = [] }) => {
    const latest = pickLatestVal(fieldValList)
    const [first] = fieldValList
      .filter(({ fieldVal }) => !isBlank(fieldVal))
      .sort((a, b) => measuredAt(a) - measuredAt(b))
    return latest && first ? { first, latest } : []
  })
  return {
    initial: known.map(({ first }) => first.fieldVal).join('/'),
    current: known.map(({ latest }) => latest.fieldVal).join('/'),
    /** when the first field was measured first */
    since: known[0] && (known[0].first.valCreateTime || known[0].first.createTime),
  }
}

/**
 * Whether every present value is where the goal wants it. A goal of one number is met by that number alone: the width
 * around it that a template brings along is neither shown nor wanted here.
 */
export function isAtGoal(flag: Pick<Flag, 'target' | 'qualitative'>): boolean {
  const rangeOf = rangesOf(flag)
  const goals = segmentsOf(flag.target)
  const verdicts = flag.qualitative.fieldList.flatMap(({ fieldValList }, place) => {
    const latest = pickLatestVal(fieldValList)
    if (!latest) return []
    const goal = isOverall(latest) ? readRange(goals[place]) : undefined
    return judgeValue(latest, goal ?? rangeOf(place, latest.tagId))
  })
  return verdicts.length > 0 && verdicts.every((verdict) => verdict === 'normal')
}

/** Those of the first templates, whose older fields bear none. */
const templateUnits: Record<string, string> = { 1: 'mmHg', 2: 'mmol/L', 3: 'kg' }
export const goalUnit = ({ qualitativeId, qualitative }: Pick<Flag, 'qualitativeId' | 'qualitative'>): string =>
  unitsOf(qualitative.fieldList) || templateUnits[String(qualitativeId)] || '单位'

const palette = ['#f1a6a9', '#91bdf7']

/** All readings in their order, a line for each field. Only the first and the last day are named below. */
export function goalChart({ qualitative }: Pick<Flag, 'qualitative'>) {
  const readings = readingsOf(qualitative).reverse()
  const series = qualitative.fieldList.map(({ fieldName }, place) => ({
    name: fieldName,
    colour: palette[place % palette.length]!,
    values: readings.map(({ values }) => {
      const value = Number.parseFloat(values.find((one) => one.place === place)?.value.fieldVal ?? '')
      return Number.isNaN(value) ? null : value
    }),
  }))
  const known = series.flatMap(({ values }) => values.filter((value) => value !== null))
  const { low: below, high: above } = valueAxis(known)
  const low = known.some((value) => value < 0) ? below : Math.max(below, 0)
  const high = above + ((above - low) % 2)
  const days = readings.map(({ time }) => dayOf(time))
  return {
    series,
    titles: readings.map(({ time }) => time.slice(0, 16)),
    labels: days.map((day, at) => (at === 0 || at === days.length - 1 ? day : '')),
    ticks: [low, (low + high) / 2, high],
  }
}
