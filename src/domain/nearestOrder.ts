import { isYes } from '@/contract/core.ts'
import type { Id } from '@/contract/core.ts'
import type { DayCard } from './daySchedule.ts'
import { minuteOfDate, minuteOfDay } from './days.ts'
import { allTaken } from './doseClock.ts'
import { takerOf } from './takerOf.ts'

/** Cards in the order in which they are of use now, for screens that list them by the dose that is nearest. Equal ones keep theirs. */

/** Minute of the open dose whose time is nearest to the present one; none is open: after all others. */
function nearestOpen({ takeTimeList }: DayCard, now: number): number {
  const open = takeTimeList.filter((slot) => !slot.isSelect).map((slot) => minuteOfDay(slot.newTime))
  const distance = Math.min(...open.map((minute) => Math.abs(minute - now)))
  return open.find((minute) => Math.abs(minute - now) === distance) ?? Number.POSITIVE_INFINITY
}

/** Ended reminders last, then paused ones; the others by `isLater`, then by the nearest open dose. */
function nearestOrder<Card extends DayCard>(
  cards: readonly Card[],
  now: Date,
  isLater: (card: Card) => boolean,
): Card[] {
  const minute = minuteOfDate(now)
  const keyed = cards.map((card) => ({
    card,
    keys: [Number(isYes(card.isCutOff)), Number(card.isPauseToday), Number(isLater(card)), nearestOpen(card, minute)],
  }))
  return keyed
    .sort((a, b) => {
      const place = a.keys.findIndex((key, at) => key !== b.keys[at])
      return place < 0 ? 0 : a.keys[place]! < b.keys[place]! ? -1 : 1
    })
    .map(({ card }) => card)
}

/** On the day of one person, finished reminders come after open ones. */
export const memberOrder = <Card extends DayCard>(cards: readonly Card[], now: Date): Card[] =>
  nearestOrder(cards, now, allTaken)

/** In the health calendar, the user's own come before those of his family. */
export const calendarOrder = <Card extends DayCard>(cards: readonly Card[], now: Date, loginUser: Id): Card[] =>
  nearestOrder(cards, now, (card) => takerOf(card, loginUser) !== 'own')
