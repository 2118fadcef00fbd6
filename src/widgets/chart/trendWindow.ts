import { quickRanges } from '../pickers/dateRange.ts'
import type { QuickRange } from '../pickers/dateRange.ts'
import type { Span } from './trend.ts'

/** Which stretch of time a chart shows: the levels between a year and an hour, and the ways between them. */

export type Level = 'day' | QuickRange
/** What the user has chosen; "custom" are days of his own. */
export interface Zoom {
  level: Level | 'custom'
  /** of a single day: how many hours of it are shown */
  hours: number
}

const hour = 3_600_000
const day = 24 * hour

/** From the widest to the narrowest. */
export const levels: readonly { id: Level; label: string; days: number }[] = [
  ...[...quickRanges].reverse(),
  { id: 'day', label: '单日', days: 1 },
]
const hourSteps = [24, 12, 6, 3, 1]
/** Where days of the user's own stand among the levels. */
const customPlace = levels.findIndex(({ id }) => id === '30')

export const startOfDay = (time: number): number => new Date(time).setHours(0, 0, 0, 0)

export function dayAround(time: number): Span {
  const left = startOfDay(time)
  return { left, right: left + day }
}

/** The narrowest level that reaches back to the newest value. */
export const levelFor = (newest: number, now: number): Level =>
  quickRanges.find(({ days }) => now - newest <= days * day)?.id ?? '365'

/** What a level shows at first: the time until now, or the day of the newest value. */
export function levelWindow(level: Level, newest: number, now: number): Span {
  if (level === 'day') return dayAround(newest)
  return { left: now - daysOf(level) * day, right: now }
}

const daysOf = (level: Level) => levels.find(({ id }) => id === level)!.days

/** One step closer or wider; undefined at the ends. */
export function nextZoom({ level, hours }: Zoom, isCloser: boolean): Zoom | undefined {
  const step = isCloser ? 1 : -1
  if (level === 'day' && (isCloser || hours < 24)) {
    const next = hourSteps[hourSteps.indexOf(hours) + step]
    return next ? { level, hours: next } : undefined
  }
  const place = level === 'custom' ? customPlace : levels.findIndex(({ id }) => id === level)
  const next = levels[place + step]
  return next && { level: next.id, hours: 24 }
}

/**
 * The window after such a step, around the time under the fingers. That time stays where it is, as far as the window
 * doesn't reach beyond now, or beyond the day. `nearest` is the value that is closest to it.
 */
export function zoomWindow(from: Zoom, to: Zoom, window: Span, time: number, nearest: number, now: number): Span {
  if (to.level === 'day')
    return from.level === 'day' ? hoursAround(time, to.hours * hour, dayAround(window.left)) : dayAround(nearest)
  const length = daysOf(to.level as Level) * day
  const share = Math.min(Math.max((time - window.left) / Math.max(1, window.right - window.left), 0), 1)
  const right = Math.min(time - length * share + length, now)
  return { left: right - length, right }
}

function hoursAround(time: number, length: number, whole: Span): Span {
  const left = Math.min(Math.max(time - length / 2, whole.left), whole.right - length)
  return { left, right: left + length }
}

export const zoomTip = ({ level, hours }: Zoom): string =>
  hours < 24 ? `已放大到 ${hours}小时` : `已切换到 ${levels.find(({ id }) => id === level)?.label}`

/** As far as a chart can be dragged: from the first value, or a week ago, until now or the last value. */
export const fullSpan = (times: readonly number[], now: number): Span => ({
  left: Math.min(now - 7 * day, times[0] ?? now),
  right: Math.max(now, times.at(-1) ?? now),
})

/**
 * A window that was dragged by a part of its length; to the right is back in time. That of a whole day reaches beyond now:
 * it must not jump back as soon as a finger moves it.
 */
export function dragWindow({ left, right }: Span, share: number, full: Span): Span {
  const length = right - left
  const start = Math.min(Math.max(left - share * length, full.left), Math.max(full.right, right) - length)
  return { left: start, right: start + length }
}

/** The last moment that a window shows: one that ends at midnight shows the day before. */
export const lastMoment = ({ right }: Span): number => (right === startOfDay(right) ? right - 1 : right)

const pad = (n: number) => String(n).padStart(2, '0')

/** "2024/5/11—2024/5/17 · 9 条记录" */
export function windowCaption(window: Span, times: readonly number[]): string {
  const last = lastMoment(window)
  const isShort = window.right - window.left < day - 60_000
  const text = (time: number) => {
    const date = new Date(time)
    const clock = isShort ? ` ${pad(date.getHours())}:${pad(date.getMinutes())}` : ''
    return `${date.getFullYear()}/${date.getMonth() + 1}/${date.getDate()}${clock}`
  }
  const count = times.filter((time) => time >= window.left && time <= last).length
  return `${[...new Set([window.left, last].map(text))].join('—')} · ${count} 条记录`
}

/** Days with a value, as the date sheet names them. */
export function recordDayMarks(times: readonly number[]): Record<string, true> {
  const keys = times
    .map((time) => new Date(time))
    .map((date) => `${date.getFullYear()}-${date.getMonth()}-${date.getDate()}`)
  return Object.fromEntries(keys.map((key) => [key, true as const]))
}
