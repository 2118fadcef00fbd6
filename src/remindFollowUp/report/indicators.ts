import type { Flag, FlagRecord } from '@/contract/qualitative.ts'
import type { Id } from '@/contract/core.ts'
import { isStoredTime, toDate } from '@/domain/dates.ts'
import { addDays, dayDiff, dayOf } from '@/domain/days.ts'
import {
  indicatorName,
  isBlank,
  measuredAt,
  measuredTime,
  pickLatestVal,
  storedTime,
  unitsOf,
} from '@/domain/indicators.ts'
import { rangesOf } from '@/domain/metricRange.ts'
import { combineVerdicts, judgeValue } from '@/domain/metricVerdict.ts'
import type { StatusKey } from '@/domain/metricVerdict.ts'
import { sceneName } from '@/domain/readings.ts'
import { indicatorKind } from '@/widgets/indicator/indicatorCatalogue.ts'
import type { IndicatorKind } from '@/widgets/indicator/indicatorCatalogue.ts'

/** How the tracked indicators stood in a week. */

export interface IndicatorItem {
  flagId: number
  qualitativeId: Id | undefined
  name: string
  /** its icon and colours */
  kind: IndicatorKind
  /** readings recorded in the week */
  count: number
  /** those of them that were out of range */
  outside: number
  /** of each field the newest value: "131/79" */
  latestVal: string
  unit: string
  /** when that was measured, and in which situation: "今天", "3天前 餐后2小时", "12/28" */
  relTime: string
  latestTs: number
  /** of the newest values and all those of the week: "正常" means that none was out of range */
  status: 'high' | 'low' | 'normal' | 'none'
}

const day = 86_400_000

/** Indicators that have values, or are still to get them: one that was given up without a value is none. */
export const validIndicators = (flags: readonly Flag[], now: Date): Flag[] =>
  flags.filter((flag) => {
    const template: Partial<Pick<Flag, 'createTime' | 'reachTime'>> & Flag['qualitative'] = flag.qualitative
    if (!template) return false
    if (template.fieldList?.some(({ fieldValList }) => fieldValList?.length)) return true
    const created = template.createTime || flag.createTime
    const period = Math.trunc(Number(template.reachTime ?? flag.reachTime))
    return !(created && period > 0 && toDate(created).getTime() + period * day < now.getTime())
  })

/** The same indicator with what was known of it at a time; blank values tell nothing. */
function knownOf(flag: Flag, until?: string): Flag {
  const { qualitative } = flag
  function isKnown(value: FlagRecord): boolean {
    if (isBlank(value.fieldVal)) return false
    if (until === undefined) return true
    const time = measuredTime(value)
    return time !== '' && time <= until
  }
  const fieldList = qualitative.fieldList.map((field) => ({
    ...field,
    fieldValList: (field.fieldValList ?? []).filter(isKnown),
  }))
  return { ...flag, qualitative: { ...qualitative, fieldList } }
}

interface Measured {
  /** of its field in the template */
  place: number
  value: FlagRecord
}

/**
 * Each value judged in its own situation, as on the indicator's own screen. Without any goal the range of its kind serves,
 * which is that of the first field: 90 to 140 is for the upper pressure.
 */
function verdictOf(known: Flag, { normalRange }: IndicatorKind): (values: readonly Measured[]) => StatusKey {
  const rangeOf = rangesOf(known)
  return (values) => {
    const { statusKey } = combineVerdicts(
      values.map(({ place, value }) => judgeValue(value, rangeOf(place, value.tagId))),
    )
    const first = values.filter(({ place }) => !place)
    if (statusKey !== 'unknown' || !first.length || !normalRange) return statusKey
    const range = { low: normalRange.min, high: normalRange.max }
    return combineVerdicts(first.map(({ value }) => judgeValue(value, range))).statusKey
  }
}

function statusOf(key: StatusKey): IndicatorItem['status'] {
  if (key === 'mixed') return 'high'
  return key === 'unknown' || key === 'empty' ? 'none' : key
}

function rounded(value: string): string {
  const number = Number(value)
  return Number.isNaN(number) ? String(value) : String(Math.round(number * 10) / 10)
}

function ageText(measured: string, today: string): string {
  if (!dayOf(measured)) return ''
  const days = dayDiff(today, measured)
  if (days < 1) return '今天'
  if (days === 1) return '昨天'
  if (days < 7) return `${days}天前`
  // Once the same day has been since, only the year tells that it is an old one.
  return dayOf(measured)
    .slice(days < 365 ? 5 : 0)
    .replaceAll('-', '/')
}

/** `until`: nothing that was measured later counts, "2025-03-04 23:59:59". */
function buildIndicatorItem(
  flag: Flag,
  place: number,
  dates: readonly string[],
  today: string,
  until?: string,
): IndicatorItem | undefined {
  const known = knownOf(flag, until)
  const { qualitative } = known
  const kind = indicatorKind(qualitative.type, place)
  const latest = qualitative.fieldList.flatMap((field, place) => {
    const value = pickLatestVal(field.fieldValList)
    return value ? { field, place, value, ts: measuredAt(value) } : []
  })
  const [newest] = [...latest].sort((a, b) => b.ts - a.ts)
  if (!newest) return undefined

  const dayRecorded = (time: string) => (isStoredTime(time) ? time.slice(0, 10) : dayOf(time))
  /** by the time at which they were stored together */
  const readings = new Map<string, Measured[]>()
  qualitative.fieldList.forEach(({ fieldValList }, place) => {
    for (const value of fieldValList!) {
      if (!dates.includes(dayRecorded(value.createTime))) continue
      readings.set(value.createTime, [...(readings.get(value.createTime) ?? []), { place, value }])
    }
  })
  const judge = verdictOf(known, kind)
  const verdicts = [...readings.values()].map(judge)
  const { statusKey } = combineVerdicts([judge(latest), ...verdicts])
  return {
    flagId: flag.id,
    qualitativeId: flag.qualitativeId || qualitative.id || kind.qualitativeId,
    name: indicatorName(flag, kind.label),
    kind,
    count: readings.size,
    outside: verdicts.filter((verdict) => combineVerdicts([verdict]).abnormal).length,
    latestVal: latest.map(({ value }) => rounded(value.fieldVal)).join('/'),
    unit: unitsOf(latest.map(({ field }) => field)),
    relTime: [ageText(storedTime(newest.value), today), sceneName(qualitative, newest.value)].filter(Boolean).join(' '),
    latestTs: newest.ts,
    status: readings.size ? statusOf(statusKey) : 'none',
  }
}

/** The indicators with values, the one measured last first. Today counts into every week. */
export function indicatorItems(flags: readonly Flag[], days: readonly string[], today: string): IndicatorItem[] {
  return itemsOf(flags, [...days, today], today)
}

/**
 * The same a week before. Where the shown week is over, the day a week ago lies in it: its readings are counted, but say
 * nothing of how the week before was.
 */
export function lastIndicatorItems(flags: readonly Flag[], days: readonly string[], today: string): IndicatorItem[] {
  const dates = [...days, today].map((date) => addDays(date, -7))
  const itemsUntil = (day: string) => itemsOf(flags, dates, today, `${day} 23:59:59`)
  const [weekAgo, before] = [addDays(today, -7), addDays(days[0]!, -1)]
  const judged = new Map(itemsUntil(weekAgo < before ? weekAgo : before).map((item) => [item.flagId, item.status]))
  return itemsUntil(weekAgo).map((item) => ({ ...item, status: judged.get(item.flagId) ?? 'none' }))
}

const itemsOf = (flags: readonly Flag[], dates: readonly string[], today: string, until?: string) =>
  flags
    .flatMap((flag, place) => buildIndicatorItem(flag, place, dates, today, until) ?? [])
    .sort((a, b) => b.latestTs - a.latestTs)

export interface IndicatorOverview {
  total: number
  normal: number
  /** items with a verdict, and those of them that are too high or too low */
  judged: number
  abnormal: number
  weekCount: number
  /** more than the week before; undefined without one */
  delta?: number
  weekDelta?: number
}

export function indicatorOverview(items: readonly IndicatorItem[], last: readonly IndicatorItem[]): IndicatorOverview {
  const countOf = (list: readonly IndicatorItem[], ...statuses: IndicatorItem['status'][]) =>
    list.filter(({ status }) => statuses.includes(status)).length
  const recorded = (list: readonly IndicatorItem[]) => list.reduce((sum, { count }) => sum + count, 0)
  const [normal, abnormal, weekCount] = [countOf(items, 'normal'), countOf(items, 'high', 'low'), recorded(items)]
  return {
    total: items.length,
    normal,
    abnormal,
    judged: normal + abnormal,
    weekCount,
    ...(last.length && { delta: normal - countOf(last, 'normal'), weekDelta: weekCount - recorded(last) }),
  }
}
