/*
 * Turns a timeline's events into the rows that a list draws, and gives the texts, the filter and
 * the day marks around them. timelineRows goes through the events once in the order given, gathers
 * like neighbours into runs and puts a fold row before or in place of a run; which folds are open
 * is the caller's to keep, as a set of fold keys. summaryOf words such a row. An empty filter
 * stands for all types, in toggleType as in filterLabel. Nothing here sorts by day, so events of
 * one day must already stand together.
 */
import { dayDiff, monthDayLabel } from '@/domain/days.ts'
import { eventTypes, hmOf } from './events.ts'
import type { EventType, TimelineEvent } from './events.ts'

/** The lines in which the timeline shows its events: runs of like ones as one that opens. */

export const typeLabels: Record<EventType, string> = {
  metric: '指标',
  med: '用药',
  note: '过程',
  photo: '诊单',
  recheck: '复诊',
}

interface Line {
  key: string
  day: string
  /** the axis runs on to the next row */
  showLine: boolean
}
export interface EventRow extends Line {
  event: TimelineEvent
}
export interface FoldRow extends Line {
  foldKey: string
  type: 'metric' | 'med'
  title: string
  open: boolean
  events: readonly TimelineEvent[]
}
export type TimelineRow = EventRow | FoldRow
export const isFold = (row: TimelineRow): row is FoldRow => 'foldKey' in row

/**
 * A stop must stay visible by itself, so it neither joins a run nor lets one pass over it.
 */
const canFold = ({ type, isStop }: TimelineEvent) => type === 'metric' || (type === 'med' && !isStop)
/** "今天", "7月4日"; "2023年7月4日" where the same day has been since: a case has years. */
export function dayHeading(day: string, today: string): string {
  if (day === today) return '今天'
  // Past days count as positive: from 2025-03-12, 2024-12-30 is 72 days back and gets no year
  // here, 2024-03-12 is 365 back and does.
  return `${dayDiff(today, day) < 365 ? '' : `${day.slice(0, 4)}年`}${monthDayLabel(day, today)}`
}

export function timelineRows(events: readonly TimelineEvent[], open: ReadonlySet<string>): TimelineRow[] {
  const rows: TimelineRow[] = []
  // A row keeps its key while older events arrive above it: nothing is drawn again.
  const alike = new Map<string, number>()
  const keyOf = ({ type, at, title }: TimelineEvent) => {
    const key = `${type}-${at}-${title}`
    // Events alike in type, minute and title get key, key-1, key-2, as list keys must differ.
    const count = alike.get(key) ?? 0
    alike.set(key, count + 1)
    return count ? `${key}-${count}` : key
  }
  const add = (row: Omit<EventRow, 'showLine'> | Omit<FoldRow, 'showLine'>) =>
    rows.push({ ...row, showLine: false } as TimelineRow)
  for (let start = 0; start < events.length;) {
    const first = events[start]!
    let end = start + 1
    while (canFold(first) && end < events.length && events[end]!.type === first.type && canFold(events[end]!)) end++
    const run = events.slice(start, end)
    const eventRow = (event: TimelineEvent) => add({ key: keyOf(event), day: event.day, event })

    // Two doses on one day stay two rows; three, or two on different days, fold.
    if (canFold(first) && (run.length >= 3 || run.at(-1)!.day !== first.day)) {
      // Built from the first event alone: a run that grows at its end stays open, one that gets an
      // earlier first event has a new key.
      const foldKey = `${first.type}@${first.day}@${first.at}`
      const isOpen = open.has(foldKey)
      add({
        key: `fold-${foldKey}`,
        day: first.day,
        foldKey,
        type: first.type as FoldRow['type'],
        title: typeLabels[first.type],
        open: isOpen,
        events: run,
      })
      if (isOpen) run.forEach(eventRow)
    } else run.forEach(eventRow)
    start = end
  }
  // Needs the finished rows, as each looks at the one after it; the last has none and gets false.
  rows.forEach((row, place) => (row.showLine = rows[place + 1]?.day === row.day))
  return rows
}

/** What a folded run holds, in a line. */
export function summaryOf({ events: run }: FoldRow): string {
  const [first, last] = [run[0]!, run.at(-1)!]
  const times = [...new Set(run.map(hmOf).filter(Boolean))].sort()
  const titles = [...new Set(run.map(({ title }) => title))]
  const abnormal = run.filter(({ judge }) => judge?.().abnormal).length
  return [
    first.day !== last.day && `${monthDayLabel(first.day)}–${monthDayLabel(last.day, first.day)}`,
    first.type === 'med' && times.length >= 2 && times.length <= 4 && times.join('、'),
    titles.slice(0, 2).join('、') + (titles.length > 2 ? ' 等' : '') + (abnormal ? ` · ${abnormal}次异常` : ''),
  ]
    .filter(Boolean)
    .join(' ')
}

/** Choosing all types is choosing none. */
export function toggleType(filter: readonly EventType[], type?: EventType): EventType[] {
  if (!type) return []
  // Keeps a type if it was chosen or is the one toggled, but not both; the result follows the
  // order of eventTypes.
  const next = eventTypes.filter((each) => filter.includes(each) !== (each === type))
  return next.length === eventTypes.length ? [] : next
}

export function filterLabel(filter: readonly EventType[]): string {
  const labels = filter.map((type) => typeLabels[type])
  if (!labels.length) return '全部'
  return labels.length > 2 ? `${labels[0]}等${labels.length}项` : labels.join('、')
}

/** The types of events on each day. */
export function dayMarks(events: readonly TimelineEvent[]): Map<string, EventType[]> {
  const marks = new Map<string, Set<EventType>>()
  let last = ''
  let types = new Set<EventType>()
  for (const { day, type, isHint } of events) {
    // Skipped before the day is noted, so a day with nothing but a hint gets no mark.
    if (isHint) continue
    // A day that came back after another would lose its earlier types here.
    if (day !== last) marks.set(day, (types = new Set()))
    last = day
    types.add(type)
  }
  return new Map([...marks].map(([day, found]) => [day, eventTypes.filter((type) => found.has(type))]))
}
