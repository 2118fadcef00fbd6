import { sameId } from '@/contract/core.ts'
import type { Id } from '@/contract/core.ts'
import type { FlagRecord, Qualitative, QualitativeField } from '@/contract/qualitative.ts'
import { isPlainlyBefore } from './dates.ts'
import { isOverall, measuredAt, measuredTime, storedTime } from './indicators.ts'

/**
 * The readings of an indicator, the one measured last first. The values that were measured together, one a field, are
 * one reading: they share their time and situation.
 *
 *     for (const { at, sceneName, remark, values } of readingsOf(flag.qualitative))
 *       for (const { field, place, value } of values) …
 */
export interface Reading {
  /** when it was measured: as it is stored, and in milliseconds */
  time: string
  at: number
  /** the situation; both empty for none */
  tagId: Id
  sceneName: string
  remark: string
  values: MeasuredValue[]
}

export interface MeasuredValue {
  field: QualitativeField
  /** of the field in its template */
  place: number
  value: FlagRecord
}

/** Values without a time belong to no reading. `since` leaves out older ones, as `timeOfLast` finds it. */
export function readingsOf(template: Partial<Qualitative> | undefined, since = ''): Reading[] {
  const readings = new Map<string, Reading[]>()
  template?.fieldList?.forEach((field, place) => {
    for (const value of field.fieldValList ?? []) {
      if (isPlainlyBefore(storedTime(value), since)) continue
      const at = measuredAt(value)
      if (!at) continue
      const name = sceneName(template, value)
      const key = `${at} ${name || value.tagId}`
      const together = readings.get(key) ?? []
      // Two values of one field are two readings, even if they were stored within a second.
      let reading = together.find(({ values }) => !values.some((other) => other.place === place))
      if (!reading) {
        reading = {
          time: value.valCreateTime || value.createTime,
          at,
          tagId: isOverall(value) ? '' : value.tagId,
          sceneName: name,
          remark: '',
          values: [],
        }
        readings.set(key, [...together, reading])
      }
      reading.remark ||= value.remark ?? ''
      reading.values.push({ field, place, value })
    }
  })
  return [...readings.values()].flat().sort((a, b) => b.at - a.at)
}

export const hasNumber = ({ fieldVal }: Pick<FlagRecord, 'fieldVal'>): boolean =>
  !Number.isNaN(Number.parseFloat(fieldVal))

/**
 * Since when there are so many readings with a number; empty when there are fewer. Who shows the last three puts no
 * thousands together.
 */
export function timeOfLast(count: number, template: Partial<Qualitative> | undefined): string {
  let times: string[] = []
  for (const { fieldValList = [] } of template?.fieldList ?? []) {
    for (let place = fieldValList.length - 1; place >= 0; place--) {
      const value = fieldValList[place]!
      const oldest = times[count - 1] ?? ''
      if (isPlainlyBefore(storedTime(value), oldest) || !hasNumber(value)) continue
      const time = measuredTime(value)
      if (time > oldest && !times.includes(time)) times = [...times, time].sort().reverse().slice(0, count)
    }
  }
  return times[count - 1] ?? ''
}

/** Older values carry one of these in place of the id of a situation. */
const olderScenes: Record<string, Record<string, string>> = {
  glucose: { before_meal: '餐前', after_meal: '餐后', fasting: '空腹', bedtime: '睡前' },
  pressure: { morning: '早晨', evening: '傍晚', exercise: '运动后', rest: '静息' },
  weight: { morning: '早晨空腹', evening: '晚上', after_exercise: '运动后' },
}

/** The situations that an indicator's values can be taken in. */
export const scenesOf = ({ selectTagList, tagList }: Partial<Qualitative>) => selectTagList ?? tagList ?? []

/** The situation in which a value was measured; empty for none. */
export function sceneName(
  template: Partial<Qualitative>,
  { tagId, tagName }: Pick<FlagRecord, 'tagId' | 'tagName'>,
): string {
  if (tagName || isOverall({ tagId })) return tagName ?? ''
  const scenes = scenesOf(template)
  if (scenes.length) return scenes.find(({ id }) => sameId(id, tagId))?.tagName ?? ''
  return olderScenes[template.type ?? '']?.[String(tagId)] ?? ''
}
