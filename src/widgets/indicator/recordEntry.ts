import type { Id } from '@/contract/core.ts'
import type { FieldRow, QualitativeField } from '@/contract/qualitative.ts'
import { plainDigits } from '@/domain/amountText.ts'
import { getSpecificDate } from '@/domain/dates.ts'
import { goalFor } from '@/domain/metricRange.ts'

/** What is typed into the record form, and the rows that it makes of it. */

/** A field of a template, with the value that is being typed for it. */
export type RecordField = QualitativeField & { fieldVal?: string | number }

/**
 * The number at the start of a text: a keyboard may give "５。６", a laboratory "1,200", and of "120/80" only the first
 * number belongs to this field. "12 8" is a 128 with a slip: on a number pad the space lies beside the digits.
 */
function numberAtStart(text: string): string {
  const plain = plainDigits(text)
    .replace(/^[^\d.-]+/, '')
    .replace(/^(\d+)\s+(\d)$|^(\d)\s+(\d+)$/, '$1$2$3$4')
  return /^-?\d*(?:\.\d*)?/.exec(plain)?.[0] ?? ''
}

/**
 * The number that a field holds: "05." is "5", ".5" is "0.5". Empty when there is none. Read it when the field is left:
 * key by key "120/80" would become 12080.
 */
export function settleMeasure(text: string | number | null | undefined): string {
  const typed = numberAtStart(String(text ?? ''))
  // A point alone stands there as "0.", and is none either.
  if (!/\d/.test(typed) || typed === '0.') return ''
  return typed
    .replace(/\.$/, '')
    .replace(/^(-?)0+(?=\d)/, '$1')
    .replace(/^(-?)\./, '$10.')
}

/** A screen that opens the form at once may read its records anew meanwhile: the numbers typed so far go with them. */
export function keepTyped(now: readonly RecordField[], before: readonly RecordField[]): void {
  for (const field of now) field.fieldVal ||= before.find(({ id }) => id === field.id)?.fieldVal
}

const digitsOf = (text: string) => text.normalize('NFKC').replace(/\D/g, '').slice(0, 4)

/** Four digits of a time at most, with a colon after the first two. */
export const typeClock = (text: string): string => digitsOf(text).replace(/^(\d\d)(?=\d)/, '$1:')

/** "HH:MM" of three or four digits, the empty text of none; undefined for what no clock shows. */
export function settleClock(text: string): string | undefined {
  const digits = digitsOf(text)
  if (!digits) return ''
  const [, hour, minute] = /^([01]\d|2[0-3])([0-5]\d)$/.exec(digits.length === 3 ? `0${digits}` : digits) ?? []
  return hour && `${hour}:${minute}`
}

export interface Reading {
  /** "YYYY-MM-DD" */
  date: string
  /** "HH:MM"; empty: the present time */
  time: string
  /** ":SS" of a reading that is corrected: of two in one minute, the later one stays so */
  seconds?: string
  remark: string
  /** the situation; empty for none */
  tagId: Id
}

/**
 * One row for each field, ready to be stored. A reading without a time is one of this moment: a form that was opened on
 * `openedOn` and is saved after midnight records the new day.
 */
export function recordRows(fields: readonly RecordField[], reading: Reading, openedOn: string, now: Date): FieldRow[] {
  const [today = '', present = ''] = getSpecificDate(now, 'time_1').split(' ')
  const date = !reading.time && reading.date === openedOn ? today : reading.date
  const clock = reading.time ? `${reading.time}${reading.seconds || present.slice(5)}` : present
  const valCreateTime = `${date} ${clock}`
  const remark = reading.remark.trim()
  return fields.map(({ ...field }) => {
    const { target, fluctuation } = goalFor(field, reading.tagId)
    const row: FieldRow = {
      ...field,
      fieldVal: settleMeasure(field.fieldVal),
      valTarget: asText(target),
      valFluctuation: asText(fluctuation),
    }
    delete row.tagId
    delete row.remark
    return { ...row, ...(reading.tagId !== '' && { tagId: reading.tagId }), ...(remark && { remark }), valCreateTime }
  })
}

const asText = (bound: string | number | undefined) => String(bound ?? '').trim()
