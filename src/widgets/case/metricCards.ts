import type { Id } from '@/contract/core.ts'
import type { Flag } from '@/contract/qualitative.ts'
import { toDate } from '@/domain/dates.ts'
import { indicatorName, measuredAt, pickLatestVal, unitsOf } from '@/domain/indicators.ts'
import { indicatorStatus } from '@/domain/metricVerdict.ts'
import type { MetricStatus } from '@/domain/metricVerdict.ts'
import { sceneName } from '@/domain/readings.ts'
import { minute } from '@/shell/time/now.ts'

/** An indicator of a case with its latest value and what that value means. */
export interface MetricCard extends MetricStatus {
  id: Id
  qualitativeId: Id
  name: string
  /** the latest value of each field that has one: "128/82" */
  valueText: string
  unit: string
  /** "3月5日 08:07", with the year when it is another one; empty when the time is unknown */
  dateText: string
  /** the situation in which that was measured, such as "餐后2小时"; empty for none */
  scene: string
  /** the same time in milliseconds, else 0 */
  ts: number
  hasValue: boolean
  /** place among the pinned ones, else -1 */
  pinIndex: number
  pinned: boolean
  /** place in the list given */
  originIndex: number
  raw: Flag
}

/** One card for each indicator, in the order in which a case shows them. `pinOrder` holds the ids of the pinned ones. */
export function buildMetricCards(
  indicators: readonly (Flag | null | undefined)[],
  pinOrder: readonly Id[],
  now = minute.value,
): MetricCard[] {
  const pins = pinOrder.map(String)
  const cards = new Map<string, MetricCard>()
  indicators.forEach((flag, originIndex) => {
    const key = String(flag?.id ?? '')
    if (flag && key && !cards.has(key)) cards.set(key, toCard(flag, originIndex, pins.indexOf(key), now))
  })
  return [...cards.values()].sort(compareCards)
}

function toCard(flag: Flag, originIndex: number, pinIndex: number, now: Date): MetricCard {
  const latest = (flag.qualitative?.fieldList ?? []).flatMap((field) => {
    const value = pickLatestVal(field.fieldValList)
    return value ? { field, value } : []
  })
  const ts = Math.max(0, ...latest.map(({ value }) => measuredAt(value)))
  const newest = latest.find(({ value }) => measuredAt(value) === ts)
  return {
    id: flag.id,
    qualitativeId: flag.qualitativeId,
    name: indicatorName(flag, '指标'),
    valueText: latest.map(({ value }) => String(value.fieldVal).trim()).join('/'),
    unit: unitsOf(latest.map(({ field }) => field)),
    dateText: ts ? dateText(toDate(ts), now) : '',
    scene: newest ? sceneName(flag.qualitative, newest.value) : '',
    ts,
    hasValue: latest.length > 0,
    pinIndex,
    pinned: pinIndex >= 0,
    originIndex,
    ...indicatorStatus(flag),
    raw: flag,
  }
}

function dateText(date: Date, now: Date): string {
  const year = date.getFullYear() === now.getFullYear() ? '' : `${date.getFullYear()}年`
  const [hour, minute] = [date.getHours(), date.getMinutes()].map((part) => String(part).padStart(2, '0'))
  return `${year}${date.getMonth() + 1}月${date.getDate()}日 ${hour}:${minute}`
}

function compareCards(a: MetricCard, b: MetricCard): number {
  return (
    Number(b.pinned) - Number(a.pinned) ||
    a.pinIndex - b.pinIndex ||
    Number(b.abnormal) - Number(a.abnormal) ||
    Number(b.hasValue) - Number(a.hasValue) ||
    b.ts - a.ts ||
    a.originIndex - b.originIndex
  )
}
