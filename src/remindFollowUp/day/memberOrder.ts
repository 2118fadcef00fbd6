import { isYes } from '@/contract/core.ts'
import type { DayCard } from '@/domain/daySchedule.ts'
import { minuteOfDate, minuteOfDay } from '@/domain/days.ts'
import { allTaken } from '@/domain/doseClock.ts'

/** Minute of the open dose whose time is nearest to the present one; none is open: after all others. */
function nearestOpen({ takeTimeList }: DayCard, now: number): number {
  const open = takeTimeList.filter((slot) => !slot.isSelect).map((slot) => minuteOfDay(slot.newTime))
  const distance = Math.min(...open.map((minute) => Math.abs(minute - now)))
  return open.find((minute) => Math.abs(minute - now) === distance) ?? Number.POSITIVE_INFINITY
}

/** Ended reminders last, then paused, then finished ones; the others by the dose that is nearest now. Equal ones keep their order. */
export function memberOrder<Card extends DayCard>(cards: readonly Card[], now: Date): Card[] {
  const minute = minuteOfDate(now)
  const keyed = cards.map((card) => ({
    card,
    keys: [Number(isYes(card.isCutOff)), Number(card.isPauseToday), Number(allTaken(card)), nearestOpen(card, minute)],
  }))
  return keyed
    .sort((a, b) => {
      const place = a.keys.findIndex((key, at) => key !== b.keys[at])
      return place < 0 ? 0 : a.keys[place]! < b.keys[place]! ? -1 : 1
    })
    .map(({ card }) => card)
}
