import { toDate } from '@/domain/dates.ts'
import type { DateInput } from '@/domain/dates.ts'
import { dayDiff, dayOfDate } from '@/domain/days.ts'

/** The rules of the date sheet: its six weeks, its summary and its two time fields. */
export interface DayCell {
  /** year, month and day joined by "-" */
  key: string
  year: number
  /** counted from 0 */
  month: number
  day: number
  /** belongs to the month before or after */
  outside: boolean
  selected: boolean
}

/** The instant of a value. What can't be read gives the present time. */
export function readDateValue(value: DateInput, now: Date): Date {
  const date = value == null || value === '' ? now : toDate(value)
  return new Date(Number.isNaN(date.getTime()) ? now : date)
}

/** Six weeks from the Monday on or before the first of the month. */
export function monthGrid(year: number, month: number, selected?: Date): DayCell[] {
  const offset = (new Date(year, month, 1).getDay() + 6) % 7
  return Array.from({ length: 42 }, (_, at) => {
    const date = new Date(year, month, 1 - offset + at)
    const [y, m, d] = [date.getFullYear(), date.getMonth(), date.getDate()]
    return {
      key: `${y}-${m}-${d}`,
      year: y,
      month: m,
      day: d,
      outside: m !== month,
      selected: date.toDateString() === selected?.toDateString(),
    }
  })
}

/** Days from the first to the last, both counted; nothing when the last is before the first. */
export function spanDays(first: Date, last: Date): number | undefined {
  const days = dayDiff(dayOfDate(last), dayOfDate(first)) + 1
  return days > 0 ? days : undefined
}

/** What a time field shows after a keystroke. The first one after it was entered replaces the old value. */
export function typeTimePart(text: string, isFirst: boolean, max: number): string {
  const digits = text.replace(/\D/g, '')
  const kept = isFirst ? digits.slice(-1) : digits.slice(0, 2)
  return Number(kept) > max ? kept.slice(0, 1) : kept
}

/** A typed hour or minute as two digits within its range. */
export function clampTimePart(text: string, max: number): string {
  const number = Math.min(Number.parseInt(text, 10) || 0, max)
  return String(Math.max(number, 0)).padStart(2, '0')
}
