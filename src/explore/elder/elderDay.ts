import type { Remind } from '@/contract/remind.ts'
import type { DayCard } from '@/domain/daySchedule.ts'
import type { TakeTimeSlot } from '@/domain/doseSlots.ts'
import { dayNumber, dayOfDate, minuteOfDay, secondNumber } from '@/domain/days.ts'
import { isNight } from '@/domain/doseWindow.ts'
import { isStockEntered, stockDays } from '@/domain/stockTip.ts'
import { instantOf } from '@/domain/tzAdapter.ts'

/** The day in large print: its doses in three parts, one of which shows. */

export type Level = 1 | 2 | 3

export const parts: Record<Level, { title: string; hours: string; word: string }> = {
  1: { title: '早上', hours: '3:00-10:00', word: '上午' },
  2: { title: '中午', hours: '10:00-15:00', word: '中午' },
  3: { title: '晚上', hours: '15:00-3:00', word: '晚上' },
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
  /** its plan was stopped, changed or deleted: it only keeps its place */
  isGone?: boolean
}

/** Names a dose within its day. */
export const keyOf = ({ card, slot }: Pick<Entry, 'card' | 'slot'>): string => `${card.id}-${slot.storedTime}`

/** Every dose of the day, in the order of their times. What is paused shows none. */
export const entriesOf = (cards: readonly DayCard[]): Entry[] =>
  cards
    .filter(({ isPauseToday }) => isPauseToday !== '1')
    .flatMap((card) =>
      card.takeTimeList.map((slot) => {
        const minutes = minuteOfDay(slot.newTime)
        return { key: keyOf({ card, slot }), card, slot, level: levelOf(minutes), minutes }
      }),
    )
    .sort((one, other) => one.minutes - other.minutes)

/** Open ones first, those of last night after all others. */
export function sortedAnew(entries: readonly Entry[], now: Date): Entry[] {
  const place = (entry: Entry) => (isOfLastNight(entry, now) ? 2 : Number(entry.slot.isSelect))
  return [...entries].sort((one, other) => place(one) - place(other))
}

/**
 * Whether a dose is one of the night before: those of the small hours stand in the evening's part, but this evening's come
 * only after midnight. Nothing calls for them any more.
 */
export const isOfLastNight = ({ minutes }: Pick<Entry, 'minutes'>, now: Date): boolean => minutes < 180 && !isNight(now)

/** Whoever sets up a medicine in the evening may still mean the dose of a while ago, but not that of the morning. */
const firstDose = 3 * 3_600_000

/**
 * Whether a dose lies well before its plan, which begins today, was made: nobody has missed it, and made up it would be one
 * too many.
 */
function isBeforePlan({ card, minutes }: Pick<Entry, 'card' | 'minutes'>, now: Date): boolean {
  if (dayNumber(card.remindTime) !== dayNumber(dayOfDate(now))) return false
  const made = instantOf(secondNumber(card.createTime))
  const due = new Date(now).setHours(0, minutes, 0, 0)
  return made <= now.getTime() && made - due > firstDose
}

/**
 * Whether nothing calls for an open dose. Of what was taken back on a day that no longer has it, it stays only so that a slip
 * can be mended.
 */
export const isDropped = (entry: Pick<Entry, 'card' | 'slot' | 'minutes' | 'isGone'>, now: Date): boolean =>
  entry.isGone || (!entry.slot.isSelect && (Boolean(entry.slot.isUnplanned) || isBeforePlan(entry, now)))

/** When a dose is due, in words. */
export const whenText = ({ level, minutes, slot }: Entry, now: Date): string =>
  `${isOfLastNight({ minutes }, now) ? '昨夜' : parts[level].word} ${slot.newTime}`

/** How long the stock lasts, which `others` use up as well. Undefined: nobody has entered it. `isCounted`: somebody has. */
export function stockHint(
  card: DayCard,
  others?: readonly Remind[],
  isCounted = false,
): { text: string; isLow: boolean } | undefined {
  const count: unknown = card.medicineCount
  if (count === null || count === undefined || count === '' || Number.isNaN(Number(count))) return undefined
  const lasts = stockDays(card, Number(count), others)
  if (lasts === undefined) return undefined
  if (Number(count) <= 0) return isCounted || isStockEntered(card) ? { text: '药已用完', isLow: true } : undefined
  const days = Math.floor(lasts)
  return { text: `还剩约 ${days || '不足 1'} 天`, isLow: days <= 1 }
}
