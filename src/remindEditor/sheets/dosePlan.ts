import { minuteOfDay } from '@/domain/days.ts'
import { mostTakeTimes } from '../form/takeTimes.ts'

/** Take times worked out from the first one, their interval and their number. */
export type IntervalUnit = 'hour' | 'minute'
export interface Interval {
  interval: number
  intervalUnit: IntervalUnit
}

const minutesPerDay = 1440
const standardStart = 8 * 60 + 15
const standardInterval: Interval = { interval: 4, intervalUnit: 'hour' }

export const longestInterval: Record<IntervalUnit, number> = { hour: 12, minute: 720 }

const clamp = (value: number, unit: IntervalUnit) => Math.min(Math.max(value, 1), longestInterval[unit])

/** A time that is still to be set counts as the usual first one. */
const minuteOf = (time: string) => {
  const minute = minuteOfDay(time.replaceAll(' ', ''))
  return Number.isNaN(minute) ? standardStart : minute
}

/** The interval between the first two times, in hours where it can be. */
export function inferInterval(times: readonly string[] = []): Interval {
  const [first, second] = times
  if (first === undefined || second === undefined) return standardInterval
  const distance = minuteOf(second) - minuteOf(first)
  const minutes = distance > 0 ? distance : distance + minutesPerDay
  if (minutes > longestInterval.minute) return standardInterval
  return minutes % 60 ? { interval: minutes, intervalUnit: 'minute' } : { interval: minutes / 60, intervalUnit: 'hour' }
}

/** The same interval in the other unit. */
export function convertInterval({ interval, intervalUnit }: Interval, unit: IntervalUnit): Interval {
  if (unit === intervalUnit) return { interval, intervalUnit }
  return { interval: clamp(unit === 'minute' ? interval * 60 : Math.round(interval / 60), unit), intervalUnit: unit }
}

/** As many of the times as a day holds: after 24 hours they would begin again. */
export function planTakeTimes(startTime: string, { interval, intervalUnit }: Interval, count: number): string[] {
  const start = minuteOf(startTime)
  const step = intervalUnit === 'hour' ? interval * 60 : interval
  const fitting = Math.min(count, mostTakeTimes, Math.ceil(minutesPerDay / step))
  return Array.from({ length: fitting }, (_, index) => {
    const minute = (start + step * index) % minutesPerDay
    return [Math.floor(minute / 60), minute % 60].map((part) => String(part).padStart(2, '0')).join(':')
  })
}
