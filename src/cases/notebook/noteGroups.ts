/*
 * Orders notes by the time they are about and parts them into months for display. The grouping
 * reads `recordTime` alone and doesn't sort, so notes should have passed through the sorting
 * first, which also fills an empty `recordTime` from `createTime`.
 */
import type { Note } from '@/contract/case.ts'
import { clockPart, dayOf, secondNumber } from '@/domain/days.ts'
import type { DayRange } from '../monthsBack.ts'

export interface ShownNote extends Note {
  /** of its month, from 1 */
  day: number
  /** "08:05" */
  time: string
}

export interface NoteMonth {
  /** "2026-03" */
  key: string
  year: number
  month: number
  items: ShownNote[]
}

/** Each at the time that it is about. */
export const newestNotesFirst = (notes: readonly Note[]): Note[] =>
  notes
    .map((note) => ({ ...note, recordTime: note.recordTime || note.createTime }))
    .sort((a, b) => secondNumber(b.recordTime) - secondNumber(a.recordTime))

export function noteMonths(notes: readonly Note[]): NoteMonth[] {
  const months = new Map<string, NoteMonth>()
  for (const note of notes) {
    const [year, month, day] = dayOf(note.recordTime).split('-').map(Number) as [number, number, number]
    // The year belongs to the key: March 2025 and March 2026 stay apart.
    const key = dayOf(note.recordTime).slice(0, 7)
    const group = months.get(key) ?? { key, year, month, items: [] }
    months.set(key, group)
    const [hour = '', minute = ''] = clockPart(note.recordTime).split(':')
    // An hour of "8" becomes "08"; an empty clock part gives "00:00".
    group.items.push({ ...note, day, time: `${hour.padStart(2, '0')}:${minute.padStart(2, '0')}` })
  }
  // A Map keeps insertion order, so months stand in the order of their first note.
  return [...months.values()]
}

/** Which notes the notebook shows. */
export interface NoteFilter extends DayRange {
  /** -1: of every case and of none */
  caseId: string | number
}
