import type { Id } from '@/contract/core.ts'
import type { Remind } from '@/contract/remind.ts'
import { addDays, weekdayOf } from '@/domain/days.ts'
import { monthDays } from '@/domain/monthStatus.ts'
import type { RemindStatus } from '@/domain/monthStatus.ts'
import { personOf } from '@/domain/takerOf.ts'

/**
 * A month of reminders as bars: week by week, each reminder has one over every run of days on which it is due. Bars of a
 * week that share a day lie in lanes of their own.
 */

/** 0: still to come, or without any dose. */
export type BarStatus = 0 | 1 | 2 | 3

export interface BarDay {
  /** YYYY-MM-DD */
  key: string
  status: BarStatus
  label: string
}

export interface Segment {
  remind: Remind
  /** of the reminder among all */
  order: number
  /** first and last column, Monday 0 */
  start: number
  end: number
  /** the run goes on in the week before, or after */
  contPrev: boolean
  contNext: boolean
  /** from 0, the upper one */
  lane: number
}

/** A bar as it is drawn: most of two hundred reminders never are. */
export interface Bar extends Segment {
  name: string
  statusDays: BarDay[]
  /** in words, for screen readers */
  description: string
}

export interface Week {
  /** its Monday */
  key: string
  /** seven days; undefined outside the month */
  days: (string | undefined)[]
}

export interface BarWeek extends Week {
  segments: Segment[]
  laneCount: number
  /** reminders with a bar below the lanes that show at once */
  hiddenCount: number
}

/** Lanes that show while a week is folded. */
export const foldedLanes = 3

const words = { 1: '全部服用', 2: '部分服用', 3: '未打卡' } as const

/** How a reminder stands on a day, in figures and in words. */
export function barDay(key: string, status: RemindStatus, today: string): BarDay {
  if (key > today) return { key, status: 0, label: '待服用' }
  return status ? { key, status, label: words[status] } : { key, status: 0, label: '暂无状态' }
}

/** Of two reminders for the same medicine each names its person. */
function displayName(remind: Remind, reminds: readonly Remind[], loginUser: Id): string {
  const { medicineName } = remind
  const isShared = reminds.filter((other) => other.medicineName === medicineName).length > 1
  const person = isShared && personOf(remind, loginUser)
  return `${medicineName || '用药'}${person ? ` · ${person}` : ''}`
}

/** The weeks of a month "YYYY-MM". */
export function monthWeeks(month: string): Week[] {
  const dates = monthDays(month)
  const offset = (weekdayOf(dates[0]!) + 6) % 7
  return Array.from({ length: Math.ceil((offset + dates.length) / 7) }, (_, row) => {
    const first = row * 7 - offset
    return { key: addDays(dates[0]!, first), days: Array.from({ length: 7 }, (_, column) => dates[first + column]) }
  })
}

const placeOf = (day: string) => Number(day.slice(8)) - 1

/** The bars of one week. `statuses`: of each reminder on the days of the month, as `remindStatuses` works them out. */
export function medicineLaneLayout(
  week: Week,
  reminds: readonly Remind[],
  statuses: readonly (readonly RemindStatus[])[],
): BarWeek {
  const isDue = (order: number, place: number) => statuses[order]?.[place] !== undefined
  const segments = reminds.flatMap((remind, order) => {
    const runs: Segment[] = []
    week.days.forEach((day, column) => {
      if (!day || !isDue(order, placeOf(day))) return
      const run = runs.at(-1)
      const contNext = column === 6 && isDue(order, placeOf(day) + 1)
      if (run?.end === column - 1) {
        Object.assign(run, { end: column, contNext })
      } else {
        const contPrev = column === 0 && isDue(order, placeOf(day) - 1)
        runs.push({ remind, order, start: column, end: column, contPrev, contNext, lane: 0 })
      }
    })
    return runs
  })

  // They come by reminder, and keep that order among those that begin together.
  segments.sort((a, b) => a.start - b.start)
  /** last column in use, by lane */
  const lanes: number[] = []
  for (const segment of segments) {
    const free = lanes.findIndex((end) => end < segment.start)
    segment.lane = free < 0 ? lanes.length : free
    lanes[segment.lane] = segment.end
  }
  const hidden = segments.filter(({ lane }) => lane >= foldedLanes)
  return { ...week, segments, laneCount: lanes.length, hiddenCount: new Set(hidden.map(({ order }) => order)).size }
}

/** The bars of a week in its first `lanes` lanes. */
export function barsOf(
  { days, segments }: BarWeek,
  lanes: number,
  reminds: readonly Remind[],
  statuses: readonly (readonly RemindStatus[])[],
  today: string,
  loginUser: Id,
): Bar[] {
  return segments
    .filter(({ lane }) => lane < lanes)
    .map((segment) => {
      const name = displayName(segment.remind, reminds, loginUser)
      const own = days.slice(segment.start, segment.end + 1) as string[]
      const statusDays = own.map((day) => barDay(day, statuses[segment.order]![placeOf(day)], today))
      return {
        ...segment,
        name,
        statusDays,
        description: [name, ...statusDays.map(({ key, label }) => `${key} ${label}`)].join('，'),
      }
    })
}
