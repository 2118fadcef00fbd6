import type { Id } from '@/contract/core.ts'
import type { QualitativeField } from '@/contract/qualitative.ts'
import type { Bounds } from '@/domain/metricRange.ts'
import { settleMeasure } from '@/widgets/indicator/recordEntry.ts'

/** What is typed for one field, or for one in a situation: its range and its present value. */
export interface RangeEntry extends Bounds {
  field: Pick<QualitativeField, 'fieldName'> & Partial<QualitativeField>
  /** the present value */
  value: string
}

export type EntryBox = 'lower' | 'upper' | 'value'

/** Something that holds the save back: the words for it, and the box to go to. */
export interface Fault {
  message: string
  entry?: RangeEntry
  box?: EntryBox
}

const isTooExact = (text: string) => /\.\d{4}/.test(text)

/** Bounds in the wrong order, or a number that can't be kept as it is. */
export function findOddNumber(entry: RangeEntry): Fault | undefined {
  const box = (['lower', 'upper', 'value'] as const).find((one) => isTooExact(entry[one]))
  if (box) return { message: '最多填写三位小数', entry, box }
  const { lower, upper } = entry
  return lower && upper && Number(lower) > Number(upper)
    ? { message: '范围下限不能大于上限！', entry, box: 'lower' }
    : undefined
}

/** As typed, with what is no number left out: a last "." as well. */
export function settled(entry: RangeEntry): RangeEntry {
  const { lower, upper, value } = entry
  return { ...entry, lower: settleMeasure(lower), upper: settleMeasure(upper), value: settleMeasure(value) }
}

/** The preset blood pressure is known by the ids of its fields, whatever they are called. */
export function fieldTitle(
  templateType: string | undefined,
  { id, fieldName }: { id?: Id; fieldName?: string },
  otherwise = '',
): string {
  if (templateType === 'pressure' && id) return Number(id) === 2 ? '收缩压' : '舒张压'
  return fieldName || otherwise
}
