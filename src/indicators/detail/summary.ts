import type { Flag } from '@/contract/qualitative.ts'
import { toDate } from '@/domain/dates.ts'
import { addDays, dayDiff, dayOf } from '@/domain/days.ts'
import { pickLatestVal, unitsOf, withoutNotes } from '@/domain/indicators.ts'
import { rangesOf, rangeText } from '@/domain/metricRange.ts'
import { judgeValue } from '@/domain/metricVerdict.ts'
import { reachTimeOf, targetDay } from '@/domain/reachTime.ts'
import { hasNumber, sceneName } from '@/domain/readings.ts'
import type { Reading } from '@/domain/readings.ts'

/** The texts in which the screen of an indicator sums it up. */

/** The present value of each field, "-" without one. */
export function presentValues({ target, qualitative }: Pick<Flag, 'target' | 'qualitative'>) {
  const rangeOf = rangesOf({ target, qualitative })
  return qualitative.fieldList.map((field, place) => {
    const value = pickLatestVal(field.fieldValList)
    const verdict = value && judgeValue(value, rangeOf(place, value.tagId))
    return {
      name: withoutNotes(field.fieldName).trim(),
      text: value?.fieldVal ?? '-',
      isOut: verdict === 'high' || verdict === 'low',
    }
  })
}

/** What the present values are judged by: "餐后 4.4-7.8 mmol/L" for one that was measured after a meal. */
export function judgedBy({ target, qualitative }: Pick<Flag, 'target' | 'qualitative'>): string {
  const rangeOf = rangesOf({ target, qualitative })
  const goals = qualitative.fieldList.flatMap((field, place) => {
    const value = pickLatestVal(field.fieldValList)
    const range = rangeText(rangeOf(place, value?.tagId))
    return range
      ? { scene: value ? sceneName(qualitative, value) : '', text: `${range} ${unitsOf([field])}`.trim() }
      : []
  })
  // Both pressures were measured in one situation: it is named once.
  const nameOf = (at: number) => (goals[at]!.scene === (goals[at - 1]?.scene ?? '') ? '' : goals[at]!.scene || '整体')
  return goals.map(({ text }, at) => `${nameOf(at)} ${text}`.trim()).join(' / ')
}

/** The goal of each field, and those of situations where they differ. */
export function goalsOf({
  target,
  qualitative,
}: Pick<Flag, 'target' | 'qualitative'>): { name: string; scene?: string; text: string }[] {
  const rangeOf = rangesOf({ target, qualitative })
  return qualitative.fieldList.flatMap((field, place) => {
    const name = withoutNotes(field.fieldName).trim()
    const textOf = (tagId?: Flag['qualitativeId']) => `${rangeText(rangeOf(place, tagId))} ${unitsOf([field])}`.trim()
    const own = rangeOf(place) ? textOf() : ''
    const scenes = (qualitative.selectTagList ?? []).flatMap(({ id, tagName }) => {
      const text = rangeOf(place, id) ? textOf(id) : ''
      return text && text !== own ? { name, scene: tagName, text } : []
    })
    return own ? [{ name, text: own }, ...scenes] : scenes
  })
}

const longTerm = 3650

/** "92/450 天": how many days of the way to the target date have passed. "长期" for more than ten years. */
export function progressText(flag: Pick<Flag, 'createTime' | 'reachTime'>, today: string): string {
  const days = reachTimeOf(targetDay(flag), flag.createTime)
  if (Number.isNaN(days)) return ''
  if (days > longTerm) return '长期'
  return `${Math.min(Math.max(dayDiff(today, dayOf(flag.createTime)), 0), days)}/${days} 天`
}

/** "今天", "昨天", "5月07日"; with its year where the same day has been since. */
export function dayLabel(time: string, today: string): string {
  const day = dayOf(time)
  if (day === today) return '今天'
  if (day === addDays(today, -1)) return '昨天'
  const [year, month, date] = day.split('-')
  return date ? `${dayDiff(today, day) < 365 ? '' : `${year}年`}${Number(month)}月${date}日` : ''
}

const pad = (n: number) => String(n).padStart(2, '0')
export function clockLabel(time: string): string {
  const date = toDate(time)
  return `${pad(date.getHours())}:${pad(date.getMinutes())}`
}

/** "120/80 mmHg", or each value with a unit of its own. */
export function readingText({ values }: Pick<Reading, 'values'>): string {
  const parts = values.map(({ field, value }) => ({ text: value.fieldVal.trim(), unit: unitsOf([field]) }))
  const [unit, ...others] = new Set(parts.map((part) => part.unit))
  if (unit && !others.length) return `${parts.map(({ text }) => text).join('/')} ${unit}`
  return parts.map((part) => `${part.text} ${part.unit}`.trim()).join(' / ')
}

/** Readings with a number, the newest first. */
export const withNumbers = (readings: readonly Reading[], most: number): Reading[] => {
  const shown: Reading[] = []
  for (const reading of readings) {
    if (shown.length === most) break
    const values = reading.values.filter(({ value }) => hasNumber(value))
    if (values.length) shown.push({ ...reading, values })
  }
  return shown
}
