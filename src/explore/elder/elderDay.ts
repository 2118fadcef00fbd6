import type { DayCard } from '@/domain/daySchedule.ts'
import type { TakeTimeSlot } from '@/domain/doseSlots.ts'
import { minuteOfDate, minuteOfDay } from '@/domain/days.ts'
import { isStockEntered, stockDays } from '@/domain/stockTip.ts'

/** The day in large print: its doses in three parts, one of which shows. */

export type Level = 1 | 2 | 3

export const parts: Record<Level, { title: string; hours: string; word: string; /** hour */ begins: number }> = {
  1: { title: '早上', hours: '3:00-10:00', word: '上午', begins: 3 },
  2: { title: '中午', hours: '10:00-15:00', word: '中午', begins: 10 },
  3: { title: '晚上', hours: '15:00-3:00', word: '晚上', begins: 15 },
}
export const levels: readonly Level[] = [1, 2, 3]

export function levelOf(minutes: number): Level {
  const hour = Math.floor(minutes / 60)
  if (hour >= 3 && hour < 10) return 1
  return hour >= 10 && hour < 15 ? 2 : 3
}

export interface Entry {
  key: string
  card: DayCard
  slot: TakeTimeSlot
  level: Level
  /** of the day */
  minutes: number
}

/** Every dose of the day, in the order of their times. What is paused shows none. */
export const entriesOf = (cards: readonly DayCard[]): Entry[] =>
  cards
    .filter(({ isPauseToday }) => isPauseToday !== '1')
    .flatMap((card) =>
      card.takeTimeList.map((slot) => {
        const minutes = minuteOfDay(slot.newTime)
        return { key: `${card.id}-${slot.storedTime}`, card, slot, level: levelOf(minutes), minutes }
      }),
    )
    .sort((one, other) => one.minutes - other.minutes)

/** Open ones first. */
export const sortedAnew = (entries: readonly Entry[]): Entry[] => [
  ...entries.filter(({ slot }) => !slot.isSelect),
  ...entries.filter(({ slot }) => slot.isSelect),
]

/**
 * Whether the part of the day of a dose has begun. One before three in the morning stands in the evening's part, but its
 * day has only just begun: it is the first to be taken.
 */
export const hasBegun = ({ level, minutes }: Entry, now: Date): boolean =>
  minutes < 180 || minuteOfDate(now) >= parts[level].begins * 60

/** How long the stock lasts. Undefined: nobody has entered it. */
export function stockHint(
  card: DayCard,
  count: unknown = card.medicineCount,
): { text: string; isLow: boolean } | undefined {
  if (count === null || count === undefined || count === '' || Number.isNaN(Number(count))) return undefined
  const lasts = stockDays(card, Number(count))
  if (lasts === undefined) return undefined
  if (Number(count) <= 0) return isStockEntered(card) ? { text: '药已用完', isLow: true } : undefined
  const days = Math.floor(lasts)
  return { text: `还剩约 ${days || '不足 1'} 天`, isLow: days <= 1 }
}
