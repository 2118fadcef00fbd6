import { isStoredTime } from '@/domain/dates.ts'
import { dayNumber, dayText, minuteOfDate, minuteOfDay, dayOfDate } from '@/domain/days.ts'

/** A moment of the timeline by the wall clock: seconds can't matter, and no time zone either. */
export interface Moment {
  /** "YYYY-MM-DD" */
  day: string
  /** orders the events: minutes since 1970 */
  at: number
}

const momentOf = (day: number, minute: number): Moment => ({ day: dayText(day), at: day * 1440 + minute })

// Thousands of events share a few hundred days.
const days = new Map<string, { day: string; start: number }>()

function dayAt(text: string) {
  let known = days.get(text)
  if (!known) {
    const { day, at } = momentOf(dayNumber(text), 0)
    days.set(text, (known = { day, start: at }))
  }
  return known
}

/** The first date in a text, with the time after it; midnight without one. */
export function momentIn(text: string | null | undefined): Moment | undefined {
  if (text && isStoredTime(text)) return momentAt(text.slice(0, 10), text.slice(11, 16))
  const [, year, month, date, hour = '0', minute = '0'] =
    /(\d{4})[-/.](\d{1,2})[-/.](\d{1,2})(?:[ T]+(\d{1,2}):(\d{1,2}))?/.exec(text ?? '') ?? []
  const day = dayNumber(`${year}-${month}-${date}`)
  return year && !Number.isNaN(day) ? momentOf(day, Number(hour) * 60 + Number(minute)) : undefined
}

export const momentAt = (day: string, time: string): Moment | undefined => {
  const date = dayAt(day)
  const at = date.start + minuteOfDay(time)
  return Number.isNaN(at) ? undefined : { day: date.day, at }
}

export const momentOfDate = (date: Date): Moment => momentOf(dayNumber(dayOfDate(date)), minuteOfDate(date))

export const clockOf = ({ at }: Moment): string => {
  const minute = ((at % 1440) + 1440) % 1440
  return [Math.floor(minute / 60), minute % 60].map((part) => String(part).padStart(2, '0')).join(':')
}

const namedDate = /(20\d{2}|\d{2})\s*[年/.-]\s*(\d{1,2})\s*[月/.-]\s*(\d{1,2})(?:\s*日)?(?:\s+(\d{1,2})[:：](\d{1,2}))?/

/** The date that the name of a document photo tells, such as "2024年3月5日 08:30"; noon where it tells no time. */
export function reportTimeOf(name: string): (Moment & { hasTime: boolean }) | undefined {
  const [, year = '', month, date, hour, minute] = namedDate.exec(name.trim()) ?? []
  if (!year || Number(month) < 1 || Number(month) > 12 || Number(date) < 1 || Number(date) > 31) return undefined
  const century = year.length === 4 ? '' : Number(year) < 70 ? '20' : '19'
  const hasTime = hour !== undefined
  return {
    ...momentOf(dayNumber(`${century}${year}-${month}-${date}`), hasTime ? Number(hour) * 60 + Number(minute) : 720),
    hasTime,
  }
}
