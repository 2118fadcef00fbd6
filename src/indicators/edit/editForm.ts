import type { FieldRow, Flag, FlagRecord, QualitativeField, SceneTag } from '@/contract/qualitative.ts'
import { isBlank, isOverall, pickLatestVal, unitsOf } from '@/domain/indicators.ts'
import {
  boundsOf,
  keptGoal,
  newestIn,
  rangesOf,
  rangeToStore,
  segmentsOf,
  targetText,
  toBounds,
} from '@/domain/metricRange.ts'
import type { Bounds } from '@/domain/metricRange.ts'
import { reachTimeOf, targetDay } from '@/domain/reachTime.ts'
import { scenesOf } from '@/domain/readings.ts'
import { findOddNumber, settled } from '../setUp/rangeEntry.ts'
import type { Fault, RangeEntry } from '../setUp/rangeEntry.ts'

/** What of an indicator can be changed, and what has been. */
export interface EditForm {
  entries: (EditEntry & { unit: string })[]
  scenes: { tag: SceneTag; entries: EditEntry[] }[]
  /** "YYYY-MM-DD"; empty for one without end */
  day: string
  reward: string
}

export interface EditEntry extends RangeEntry {
  field: QualitativeField
  /** as it is stored */
  stored: Bounds & { value: string }
  /** the value that a situation's range is kept with */
  newest?: FlagRecord
}

/** Older screens stored this for a goal without end. */
export const isEndless = ({ reachTime }: Pick<Flag, 'reachTime'>): boolean => Number(reachTime) >= 36_500

export function formOf(flag: Flag): EditForm {
  const { target, qualitative, reachReward } = flag
  const [segments, rangeOf] = [segmentsOf(target), rangesOf(flag)]
  const entryOf = (field: QualitativeField, { lower, upper }: Bounds, newest: FlagRecord | undefined): EditEntry => {
    const stored = { lower, upper, value: newest?.fieldVal?.trim() ?? '' }
    return { field, ...stored, stored, newest }
  }
  return {
    entries: qualitative.fieldList.map((field, place) => ({
      ...entryOf(
        field,
        boundsOf(segments[place]) ?? toBounds(rangeOf(place)),
        pickLatestVal(field.fieldValList?.filter(isOverall)),
      ),
      unit: unitsOf([field]),
    })),
    scenes: scenesOf(qualitative).map((tag) => ({
      tag,
      entries: qualitative.fieldList.map((field, place) =>
        entryOf(field, toBounds(rangeOf(place, tag.id)), newestIn(field, tag.id)),
      ),
    })),
    day: isEndless(flag) ? '' : targetDay(flag),
    reward: reachReward ?? '',
  }
}

const isRangeChanged = (entry: EditEntry) => {
  const { lower, upper } = settled(entry)
  return lower !== entry.stored.lower || upper !== entry.stored.upper
}
/** An emptied box is no new value. */
const isValueChanged = (entry: EditEntry) =>
  !isBlank(settled(entry).value) && settled(entry).value !== entry.stored.value

export function findFault({ entries, scenes, day }: EditForm, flag: Flag): Fault | undefined {
  for (const entry of entries) {
    const { lower, upper, value } = settled(entry)
    if (!lower && !upper && !value) return { message: '请填写当前值或范围', entry, box: 'lower' }
    const odd = findOddNumber(settled(entry))
    if (odd) return { ...odd, entry }
  }
  if (!day && !isEndless(flag)) return { message: '请选择达成时间' }
  for (const entry of scenes.flatMap((scene) => scene.entries)) {
    const odd = findOddNumber(settled(entry))
    if (odd) return { ...odd, entry }
    if (!isRangeChanged(entry)) continue
    // It is stored as centre and half-width, with a value.
    const box = (['lower', 'upper', 'value'] as const).find((one) => !settled(entry)[one])
    if (box)
      return {
        message: box === 'value' ? '请填写当前值，范围会和它一起保存' : '请填写范围的最低值和最高值',
        entry,
        box,
      }
  }
  return undefined
}

/** Values that are to be stored together. */
export interface NewReading {
  rows: FieldRow[]
  /** values that these stand in for */
  replaced: number[]
  /** they are stored now */
  settle: () => void
}

/**
 * The values that were changed, measured at `now` on the user's own clock; and where only the range of a situation was, its
 * newest value with that range.
 */
export function newReadings({ entries, scenes }: EditForm, now: string): NewReading[] {
  return [{ tag: undefined, entries }, ...scenes].flatMap(({ tag, entries: all }) => {
    const measured = all.filter(isValueChanged)
    const kept = tag ? all.filter((entry) => !isValueChanged(entry) && isRangeChanged(entry) && entry.newest) : []
    const rowOf = (entry: EditEntry, rest: Partial<FieldRow>): FieldRow => {
      const { target: valTarget, fluctuation: valFluctuation } = keptGoal(rangeToStore(settled(entry)))
      const { fieldValList: _earlier, ...field } = entry.field
      return {
        ...field,
        fieldVal: settled(entry).value,
        valTarget,
        valFluctuation,
        ...(tag && { tagId: tag.id }),
        ...rest,
      }
    }
    const settle = (stored: EditEntry[]) => () => {
      for (const entry of stored) {
        const { lower, upper, value } = settled(entry)
        entry.stored = { lower, upper, value }
      }
    }
    return [
      ...(measured.length
        ? [
            {
              rows: measured.map((entry) => rowOf(entry, { valCreateTime: now })),
              replaced: [],
              settle: settle(measured),
            },
          ]
        : []),
      ...kept.map((entry) => {
        const { id, valCreateTime, createTime, remark } = entry.newest!
        return {
          rows: [rowOf(entry, { valCreateTime: valCreateTime || createTime, remark })],
          replaced: [id],
          settle: settle([entry]),
        }
      }),
    ]
  })
}

/** What `updateFlag` takes: the ranges, the target date and the reward. */
export function toFlagBody({ entries, scenes, day, reward }: EditForm, flag: Flag) {
  const { qualitative: _template, ...stored } = flag
  const {
    fieldList: _fields,
    typeName: _type,
    ...own
  } = stored as typeof stored & { fieldList?: unknown; typeName?: unknown }
  const goalOf = (entry: EditEntry): FieldRow => ({
    id: entry.field.id,
    flagId: flag.id,
    ...rangeToStore(settled(entry)),
  })
  const isSameDay = day === (isEndless(flag) ? '' : targetDay(flag))
  return {
    ...own,
    target: targetText(entries.map(settled)),
    reachTime: isSameDay ? flag.reachTime : Math.max(0, reachTimeOf(day, flag.createTime) || 0),
    reachReward: reward.trim(),
    fieldList: [
      ...entries.map(goalOf),
      ...scenes.flatMap(({ tag, entries: all }) => all.map((entry) => ({ ...goalOf(entry), tagId: tag.id }))),
    ],
  }
}

/** The template's fields with the units that were typed, or undefined where none was changed. */
export function changedUnits({ entries }: EditForm): FieldRow[] | undefined {
  if (entries.every(({ field, unit }) => unit.trim() === unitsOf([field]))) return undefined
  return entries.map(({ field: { fieldValList: _values, ...field }, unit }) => ({ ...field, unit: unit.trim() }))
}
