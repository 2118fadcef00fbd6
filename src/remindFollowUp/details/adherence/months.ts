import type { Remind } from '@/contract/remind.ts'
import { dayMark } from '@/domain/adherence.ts'
import type { Adherence, AdherenceMark } from '@/domain/adherence.ts'
import { addMonths, dayOf, daysInMonth, weekdayOf } from '@/domain/days.ts'
import { timeOfAdministrations } from '@/domain/doseSlots.ts'
import { firstDay } from '@/domain/dueDays.ts'
import { stayAt } from '@/domain/tzAdapter.ts'
import type { TzAdapter } from '@/domain/tzAdapter.ts'

/** The months of a reminder's calendar: the mark of each day, and the figures under it. */

export interface ArchDay {
  /** of the month */
  day: number
  date: string
  cls: AdherenceMark
  isToday: boolean
  isFuture: boolean
  /** whether the reminder is due; null: not known yet */
  planned: boolean | null
}

export interface ArchMonth {
  /** "YYYY-MM" */
  key: string
  title: string
  /** empty cells before the first day, in a week that starts on Monday */
  pad: number
  days: ArchDay[]
  /** of past days: doses that were due, taken, and taken in time */
  plan: number
  clocked: number
  punctual: number
  /** days up to today on which a dose was taken */
  recordDays: number
  /** its clock-ins are not known yet */
  pending: boolean
}

const monthsShown = 36

export const monthOf = (day: string): string => day.slice(0, 7)
export const shiftMonth = (key: string, months: number): string => monthOf(addMonths(`${key}-01`, months))
export const lastOfMonth = (key: string): string => {
  const [year = 0, month = 0] = key.split('-').map(Number)
  return `${key}-${daysInMonth(year, month - 1)}`
}

/** From the month in which the reminder began to the present one, the last three years at most. */
export function monthsOf(remind: Remind | undefined, today: string): string[] {
  if (!remind?.takeTime) return []
  // The first day may have been put off since.
  const days = [firstDay(remind), ...(remind.remindTakeTimeList ?? []).map(({ createTime }) => dayOf(createTime))]
  const [start] = days.filter(Boolean).sort()
  if (!start) return []
  const keys: string[] = []
  for (let key = monthOf(today); key >= monthOf(start) && keys.length < monthsShown; key = shiftMonth(key, -1))
    keys.unshift(key)
  return keys
}

/** `on` tells what was due and taken on a day; without it the month is pending. */
export function buildArchMonth(key: string, today: string, on?: (day: string) => Adherence | undefined): ArchMonth {
  const [year = 0, month = 0] = key.split('-').map(Number)
  const sum = { plan: 0, clocked: 0, punctual: 0, recordDays: 0 }
  const days = Array.from({ length: daysInMonth(year, month - 1) }, (_, at): ArchDay => {
    const date = `${key}-${String(at + 1).padStart(2, '0')}`
    const [isToday, isFuture] = [date === today, date > today]
    const due = on?.(date)
    if (due && !isFuture) {
      if (due.taken) sum.recordDays++
      if (!isToday) {
        sum.plan += due.planned
        sum.clocked += due.taken
        sum.punctual += due.punctual
      }
    }
    const cls = isFuture ? 'none' : dayMark([due], isToday)
    return { day: at + 1, date, cls, isToday, isFuture, planned: on ? Boolean(due) : null }
  })
  const pad = (weekdayOf(`${key}-01`) + 6) % 7
  return { key, title: `${year}年${month}月`, pad, days, ...sum, pending: !on }
}

/** As they are shown: "—" while a month is pending, and a rate of nothing. */
export interface Figures {
  recordDays: number | '—'
  compliance: number | '—'
  punctuality: number | '—'
}

export function figuresOf(months: readonly Omit<ArchMonth, 'days' | 'pad' | 'title' | 'key'>[]): Figures {
  if (!months.length || months.some(({ pending }) => pending))
    return { recordDays: '—', compliance: '—', punctuality: '—' }
  const sum = (field: 'plan' | 'clocked' | 'punctual' | 'recordDays') =>
    months.reduce((total, month) => total + month[field], 0)
  const plan = sum('plan')
  const rate = (part: number) => (plan ? Math.min(100, Math.round((part / plan) * 100)) : '—')
  return { recordDays: sum('recordDays'), compliance: rate(sum('clocked')), punctuality: rate(sum('punctual')) }
}

export interface DotInfo {
  /** "3月5日" */
  date: string
  cls: AdherenceMark
  statusText: string
  items: { time: string; clock: string; pending: boolean }[]
}

const statusTexts: Record<AdherenceMark, string> = {
  perfect: '准时打完',
  ontime: '已打完（有偏晚）',
  late: '未打全',
  miss: '漏服',
  none: '待打卡',
}

const dateText = (day: string) => day.slice(5).split('-').map(Number).join('月') + '日'

/** The doses of a day, with the time at which each was taken: also its date, when it was made up later. */
export function dotInfoOf(remind: Remind, { date, cls, isToday, isFuture }: ArchDay, tz?: TzAdapter | null): DotInfo {
  const items = timeOfAdministrations(remind, date, undefined, { tz }).map(({ newTime, time, clock }) => {
    const taken = dayOf(clock?.createTime)
    const isAbroad = tz?.on || (clock && stayAt(tz, clock.createTime, date, remind.takeUser)?.deltaMin)
    const isLater = !isAbroad && taken > date
    return { time: newTime, clock: clock ? `${isLater ? `${dateText(taken)} ` : ''}${time}` : '', pending: isFuture }
  })
  const statusText = isFuture ? '未到期' : `${statusTexts[cls]}${isToday && cls === 'late' ? '（打卡中）' : ''}`
  return { date: dateText(date), cls, statusText, items }
}
