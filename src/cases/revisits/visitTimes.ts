import type { Consultation } from '@/contract/consultation.ts'
import { addDays, addMonths, dayDiff, dayText, minuteOfDay, clockPart, secondNumber } from '@/domain/days.ts'

/** When a re-visit takes place, and how long before it the phone reminds of it. */

export const leadUnits = ['小时', '天'] as const
export type LeadUnit = (typeof leadUnits)[number]
export const mostLead: Record<LeadUnit, number> = { 小时: 24, 天: 7 }
const unitMinutes: Record<LeadUnit, number> = { 小时: 60, 天: 24 * 60 }

export interface Lead {
  count: number
  unit: LeadUnit
  /** exactly: a stored time that no editor here would write stays as it is until the user chooses another lead */
  minutes: number
}

export const leadOf = (count: number, unit: LeadUnit): Lead => ({ count, unit, minutes: count * unitMinutes[unit] })
export const onTime = leadOf(0, '小时')
export const leadText = ({ count, unit }: Lead): string => (count ? `${count}${unit}前` : '准时')

/** Minutes count in the time, not in the words: 07:30 is "2小时前" for a visit at 09:00. */
export function storedLead({
  remindTime,
  consultationTime,
}: Pick<Consultation, 'remindTime' | 'consultationTime'>): Lead {
  const minutes = (secondNumber(consultationTime) - secondNumber(remindTime)) / 60
  if (!(minutes > 0)) return onTime
  const days = dayDiff(consultationTime, remindTime)
  if (minutes >= unitMinutes.天) return { count: days, unit: '天', minutes }
  const hour = (time: string) => Math.floor(minuteOfDay(clockPart(time)) / 60)
  return { count: days * 24 + hour(consultationTime) - hour(remindTime), unit: '小时', minutes }
}

/** By the wall clock: a change to daylight saving time moves neither. */
export function remindTimeOf(visitTime: string, { minutes }: Lead): string {
  const seconds = secondNumber(visitTime) - minutes * 60
  return `${dayText(Math.floor(seconds / 86_400))} ${new Date(seconds * 1000).toISOString().slice(11, 19)}`
}

export const quickDays = [
  { label: '3天后', of: (day: string) => addDays(day, 3) },
  { label: '1周后', of: (day: string) => addDays(day, 7) },
  { label: '1个月后', of: (day: string) => addMonths(day, 1) },
  { label: '3个月后', of: (day: string) => addMonths(day, 3) },
]

export const earliestFirst = (visits: readonly Consultation[]): Consultation[] =>
  [...visits].sort((a, b) => secondNumber(a.consultationTime) - secondNumber(b.consultationTime))
