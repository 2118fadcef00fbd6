/** How an entry comes back after its first time. */
export interface Recurrence {
  unit: 'day' | 'week'
  /** every so many units */
  interval: number
  /** 0 Sunday to 6 Saturday; empty: every day */
  weekdays: number[]
  /** last day, as YYYYMMDD */
  until?: string
}

export interface Schedule {
  /** YYYY-MM-DD HH:MM on the phone's clock */
  first: string
  recurrence?: Recurrence
  /** comes back each year on these days of these months */
  dates?: { months: number[]; days: number[] }
}

export class Unreadable extends Error {}

const dayCodes = ['SU', 'MO', 'TU', 'WE', 'TH', 'FR', 'SA']
const twoDigits = (value: number) => String(value).padStart(2, '0')

export const dayText = (date: Date) =>
  `${date.getFullYear()}-${twoDigits(date.getMonth() + 1)}-${twoDigits(date.getDate())}`
export const timeText = (date: Date) => `${dayText(date)} ${twoDigits(date.getHours())}:${twoDigits(date.getMinutes())}`

/**
 * Reads "FREQ=WEEKLY;WKST=SU;BYDAY=MO,WE;" and its short form "DAILY,interval=2,UNTIL=20250301T235959Z".
 * Parts end with ";" or ",", in any mixture. The end counts as a day of the phone's own calendar.
 */
export function readRecurrence(text: string): Recurrence {
  const recurrence: Recurrence = { unit: 'day', interval: 1, weekdays: [] }
  const parts = text.split(/[;,]/).filter(Boolean)
  const unit = parts.shift()?.replace(/^FREQ=/, '')
  if (unit === 'WEEKLY') recurrence.unit = 'week'
  else if (unit !== 'DAILY') throw new Unreadable(`recurrence "${text}"`)

  for (const part of parts) {
    const [, name = '', value = ''] = /^(?:(\w+)=)?(\w+)$/.exec(part) ?? []
    const weekday = dayCodes.indexOf(value)
    if (/^interval$/i.test(name) && Number(value) > 0) recurrence.interval = Number(value)
    else if (name === 'UNTIL' && /^\d{8}T\d{6}Z$/.test(value)) recurrence.until = value.slice(0, 8)
    else if ((name === 'BYDAY' || !name) && weekday >= 0) recurrence.weekdays.push(weekday)
    else if (name !== 'WKST') throw new Unreadable(`"${part}" in recurrence "${text}"`)
  }
  return recurrence
}

const dayNumber = (date: Date) => Math.round(Date.UTC(date.getFullYear(), date.getMonth(), date.getDate()) / 86_400_000)

function comesOn(date: Date, first: Date, { recurrence, dates }: Schedule): boolean {
  const passed = dayNumber(date) - dayNumber(first)
  if (dates) return dates.months.includes(date.getMonth() + 1) && dates.days.includes(date.getDate())
  if (!recurrence) return passed === 0
  const { unit, interval, weekdays } = recurrence
  if (unit === 'day') return passed % interval === 0
  const weeks = Math.floor((passed + first.getDay()) / 7)
  return weeks % interval === 0 && (weekdays.length ? weekdays : [first.getDay()]).includes(date.getDay())
}

/** The next time after `now`, or null when the entry never comes again. */
export function nextTime(schedule: Schedule, now: Date): Date | null {
  const first = new Date(schedule.first.replace(' ', 'T'))
  const from = first > now ? first : now
  // Long enough for a 29 February.
  for (let day = 0; day < 8 * 366; day++) {
    const date = new Date(
      from.getFullYear(),
      from.getMonth(),
      from.getDate() + day,
      first.getHours(),
      first.getMinutes(),
    )
    if (schedule.recurrence?.until && dayText(date).replaceAll('-', '') > schedule.recurrence.until) return null
    if (date >= first && date > now && comesOn(date, first, schedule)) return date
  }
  return null
}
