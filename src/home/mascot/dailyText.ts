import { addDays, dayOfDate, minuteOfDate } from '@/domain/days.ts'
import { getSolarTerm } from '@/domain/solarTerm.ts'
import { festivalTexts, healingTexts, solarTermTexts, weekdayTexts, weekendTexts } from './texts.ts'

/** An encouragement that was shown on a day, by its place. */
export interface ShownHealing {
  date: string
  index: number
}

const memoryDays = 6

/** Which encouragement a day gets, and what to remember: none comes again within a week. */
export function pickHealingText(
  day: string,
  memory: readonly ShownHealing[],
): { index: number; memory: readonly ShownHealing[] } {
  const known = memory.find(({ date, index }) => date === day && index in healingTexts)
  if (known) return { index: known.index, memory }

  const begin = addDays(day, -memoryDays)
  const recent = memory.filter(({ date }) => date >= begin && date < day)
  const used = new Set(recent.map(({ index }) => index))
  const all = [...healingTexts.keys()]
  const free = all.filter((index) => !used.has(index))
  const choice = free.length ? free : all
  const hash = [...day].reduce((sum, character) => (33 * sum + character.charCodeAt(0)) % 2 ** 32, 0)
  const index = choice[hash % choice.length]!
  return { index, memory: [...recent, { date: day, index }] }
}

/** The days that the festivals of `texts.ts` belong to; on any other a plain sentence does. */
const firstDay = '2025-12-21'
const lastDay = '2028-12-31'

export const randomOf = (texts: readonly string[]): string | undefined =>
  texts[Math.floor(Math.random() * texts.length)]

function greeting(now: Date): string {
  const hour = minuteOfDate(now) / 60
  if (hour < 5 || hour >= 18) return '晚上好'
  return hour < 11 ? '早上好' : '中午好'
}

/** The sentence of the day: a festival's, a solar term's, or a greeting with the encouragement that `healing` gives. */
export function dailyText(now: Date, healing: (day: string) => number): string {
  const day = dayOfDate(now)
  if (festivalTexts[day]) return festivalTexts[day]
  if (day < firstDay || day > lastDay) return randomOf([0, 6].includes(now.getDay()) ? weekendTexts : weekdayTexts)!
  const term = getSolarTerm(now)
  return term ? `${term}时节，${solarTermTexts[term]}` : `${greeting(now)}。${healingTexts[healing(day)]}`
}
