import { plainDigits } from '@/domain/amountText.ts'
import type { BodyOf, Spec } from '@/contract/index.ts'
import type { FieldRow, Flag, Qualitative, QualitativeField } from '@/contract/qualitative.ts'
import { pickLatestVal } from '@/domain/indicators.ts'
import { goalFor, segmentsOf } from '@/domain/metricRange.ts'
import { settleMeasure } from '@/widgets/indicator/recordEntry.ts'

/** One measured field of a goal, as it is typed. */
export interface GoalRow {
  /** the stored field; a new row has none */
  field?: QualitativeField
  /** with its unit, where the user has named it */
  fieldName: string
  target: string
  fieldVal: string
}

export const mostRows = 3
export const emptyRow = (): GoalRow => ({ fieldName: '', target: '', fieldVal: '' })

/** The field comes with the application: its name is fixed. */
export const isPresetRow = ({ field }: GoalRow): boolean => field?.createBy === 'admin'
export const isWeight = ({ field }: GoalRow): boolean => field?.id === 6

export function rowsOf({ fieldList }: Partial<Qualitative>): GoalRow[] {
  if (!fieldList?.length) return [emptyRow()]
  return fieldList.map((field) => ({
    field,
    fieldName: field.fieldName,
    target: String(field.target ?? ''),
    fieldVal: '',
  }))
}

/** The rows of an indicator that is tracked. A field without a value begins with neither value nor target. */
export function trackedRows({ target, qualitative }: Pick<Flag, 'target' | 'qualitative'>): GoalRow[] {
  const pieces = segmentsOf(target)
  return qualitative.fieldList.map((field, at) => ({
    field,
    fieldName: field.fieldName,
    target: field.fieldValList?.length ? (pieces[at] ?? '').trim() : '',
    fieldVal: pickLatestVal(field.fieldValList)?.fieldVal ?? '',
  }))
}

/** Values that are measured now, by the backend's clock, with the present goals. */
export function presentRows(measured: readonly { field: QualitativeField; fieldVal: string }[]): FieldRow[] {
  return measured.map(({ field, fieldVal }) => {
    const { target, fluctuation } = goalFor(field, '')
    return { ...field, fieldVal, valTarget: target, valFluctuation: fluctuation }
  })
}

/** What stands between the targets of several fields is no part of one; a comma may be the decimal mark. */
export const typeTarget = (text: string): string => plainDigits(text).replace(/[/／]/g, '')
export const targetOf = (rows: readonly GoalRow[]): string => rows.map(({ target }) => target.trim()).join('/')

export const hasGap = (rows: readonly GoalRow[]): boolean =>
  rows.some(({ fieldName, target, fieldVal }) => !fieldName.trim() || !target.trim() || !settleMeasure(fieldVal))

export const longTerm = 36_500
export const timeUnits = { 天: 1, 月: 30, 年: 365 } as const
export type TimeUnit = keyof typeof timeUnits

/** A reach time in words. */
export function reachText(reachTime: string | number): string {
  const text = String(reachTime).trim()
  if (!/^\d+$/.test(text)) return text
  return Number(text) >= longTerm ? '长期有效' : `${text}天`
}

export interface Goal {
  /** as far as it is stored; `id` 0 for a new one */
  template: Pick<Qualitative, 'id' | 'name'> & Partial<Pick<Qualitative, 'createBy'>>
  rows: GoalRow[]
  reachTime: string | number
  reachReward: string
}

/** What holds the save of a new goal back. */
export function findFault({ template, rows, reachTime }: Goal): string | undefined {
  if (!template.name) return '请点击按钮添加身体指标！'
  if (!String(reachTime)) return '请输入达成时间！'
  return hasGap(rows) ? '有未输入项！' : undefined
}

export const toBody = ({
  template: { id, name, createBy },
  rows,
  reachTime,
  reachReward,
}: Goal): BodyOf<Spec<'POST', '/qualitative/addQualitative'>> => ({
  id,
  name,
  qualitativeType: 2,
  createBy,
  reachTime,
  reachReward,
  target: targetOf(rows),
  fieldList: rows.map(({ field, fieldName, target, fieldVal }) => ({
    ...field,
    fieldName: fieldName.trim(),
    target: target.trim(),
    fieldVal: settleMeasure(fieldVal),
  })),
})
