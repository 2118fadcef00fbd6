import type { Drink, DrinkDay } from '@/contract/drink.ts'
import { dayOf } from '@/domain/days.ts'

/** How well somebody kept to the cups that he has set himself, over a week, a month or a year. */

export interface WaterCount {
  cups: number
  /** 0: none was recorded for the day */
  target: number
}

export const countOf = ({ clockList, drinkTarget }: Pick<DrinkDay, 'clockList' | 'drinkTarget'>): WaterCount => ({
  cups: clockList?.length ?? 0,
  target: Number(drinkTarget) || 0,
})

const isReached = ({ cups, target }: WaterCount) => target > 0 && cups >= target

/** Reached, some, none. */
export const waterColours = { done: '#96DB6A', part: '#FFBD53', none: '#F07979' } as const

export function waterDayColor(day: WaterCount): string {
  if (isReached(day)) return waterColours.done
  return day.cups ? waterColours.part : waterColours.none
}

/** In a month only the days that the record has lived are judged. */
export const isLived = (day: string, today: string, { createTime }: Pick<Drink, 'createTime'>): boolean =>
  day >= dayOf(createTime) && day <= today

export interface WaterFigures {
  NumberOfGlasses: number
  ClockingDays: number
  DaysOfCompletion: number
  /** in percent of all days listed, those to come among them: "42.86" */
  CompletionRate: string
}

export function figuresOf(days: readonly WaterCount[]): WaterFigures {
  const DaysOfCompletion = days.filter(isReached).length
  return {
    NumberOfGlasses: days.reduce((sum, { cups }) => sum + cups, 0),
    ClockingDays: days.filter(({ cups }) => cups).length,
    DaysOfCompletion,
    CompletionRate: ((DaysOfCompletion / (days.length || 1)) * 100).toFixed(2),
  }
}

const steps = [
  [90, 93],
  [80, 86],
  [70, 74],
  [60, 69],
  [40, 52],
  [20, 47],
] as const

/** The share of other users that a completion rate stands for, in percent. */
export function comSurpass(completionRate: string): number {
  const rate = Number(completionRate)
  if (rate === 100) return 99
  if (rate === 0) return 9
  return steps.find(([least]) => rate >= least)?.[1] ?? 39
}

/** The bar of a month in the year: how many of its days had a cup. */
export function comRule(days: readonly WaterCount[]): { width: string; colour: string } {
  const drunk = days.filter(({ cups }) => cups).length
  if (!drunk) return { width: '0%', colour: waterColours.none }
  const percent = ((drunk / days.length) * 100).toFixed(2)
  const colour = Number(percent) <= 50 ? waterColours.none : Number(percent) <= 60 ? '#FCC05F' : waterColours.done
  return { width: `${percent}%`, colour }
}

/** "5.1" */
export const shortDay = (day: string): string => day.slice(5).split('-').map(Number).join('.')

export const quarterTable = ['第一季度', '第二季度', '第三季度', '第四季度'].map((name, quarter) => ({
  name,
  months: [1, 2, 3].map((month) => quarter * 3 + month),
}))
