import type { Remind } from '@/contract/remind.ts'
import { minuteOfDay, secondNumber } from './days.ts'
import { timeOfAdministrations, type TakeTimeSlot } from './doseSlots.ts'
import { clocksOf, dueOnDateRule, isAtRest, isInRange } from './dueDays.ts'
import { getTakeTime, type TakeTimeOptions } from './takeTimes.ts'
import type { TzAdapter } from './tzAdapter.ts'

/**
 * A reminder on the day on which it is shown: the stored record, unchanged, and what holds on that day beside it.
 * Whatever is sent or mirrored into the phone can thus be taken from a card.
 */
export interface DayCard extends Remind {
  /** its take times there, never empty */
  takeTimeList: TakeTimeSlot[]
  /** its dose there, as shown: "1; 2" for take times with amounts of their own, in the order of its slots */
  doseValue: string
  /** "1": the reminder is at rest on the day. The card shows, but nothing is due. */
  isPauseToday: '0' | '1'
}

/** A card on a screen: what was worked out beside the rules. */
export interface ShownCard extends DayCard {
  /** address of the reminder's own picture, once it was fetched */
  customImg?: string
  /** its reminder has gone, or is not due any more: it keeps its room as long as the others keep their places */
  isGone?: boolean
  /** only the dose has gone: the take times that its reminder has been given since, if any */
  newTimes?: string
}

/** In what a screen judges a day otherwise than the home screen. */
export interface DayRules extends Omit<TakeTimeOptions, 'tz' | 'until'> {
  /** the last day of a reminder; null: open */
  until?: (remind: Remind) => string | null
  /** whether the day on which a reminder was resumed still counts as paused */
  pauseEnd?: 'active' | 'paused'
  /** what the filter calls the person who takes it */
  nameOf?: (remind: Remind) => string
}

/** Whether a reminder has doses on the day: the plan admits it, or something was taken. */
export const isDueOn = (remind: Remind, day: string, { until }: DayRules = {}): boolean =>
  dueOnDateRule(remind, day, { until: until?.(remind) })

/** The card of one reminder; undefined when it is not due on the day, or no take time is left there. */
export function dayCard(
  remind: Remind,
  day: string,
  tz?: TzAdapter | null,
  clocked?: string,
  rules: DayRules = {},
): DayCard | undefined {
  if (!isDueOn(remind, day, rules)) return undefined
  const take = getTakeTime(remind, day, { ...rules, until: rules.until?.(remind), tz })
  const takeTimeList = timeOfAdministrations(remind, day, take, { tz, clocked })
  if (!takeTimeList.length) return undefined
  return {
    ...remind,
    takeTimeList,
    doseValue: take.dose.includes(';') ? takeTimeList.map(({ planDose }) => planDose).join('; ') : take.dose,
    isPauseToday: isAtRest(remind, day, rules.pauseEnd, tz) ? '1' : '0',
  }
}

/**
 * A shown card after a change of its reminder; `built` is what the day makes of that by itself. A dose for which nothing is
 * planned any more, and that was taken back, stays open, so that a slip can be mended. Undefined: nothing is left.
 */
export function changedCard(
  { takeTimeList: before, doseValue, isPauseToday }: DayCard,
  remind: Remind,
  day: string,
  built: DayCard | undefined,
): DayCard | undefined {
  const slots = built?.takeTimeList ?? []
  const isTaken = new Set(clocksOf(remind, day).map(({ clockTime }) => clockTime))
  const reopened = before
    .filter(
      ({ isUnplanned, storedTime, clockTime }) =>
        isUnplanned && !isTaken.has(clockTime) && !slots.some((slot) => slot.storedTime === storedTime),
    )
    .map(({ clock: _clock, dose: _dose, ...slot }) => ({
      ...slot,
      time: slot.newTime,
      isSelect: false,
      isClockAnimate: false,
    }))
  if (!reopened.length) return built
  const takeTimeList = [...slots, ...reopened]
    .sort((a, b) => minuteOfDay(a.newTime) - minuteOfDay(b.newTime) || 0)
    .map((slot, index) => ({ ...slot, index }))
  return { ...remind, doseValue, isPauseToday, takeTimeList }
}

/**
 * What is left of a card whose reminder has gone: nothing of it is due any more. `present`: the reminder is still there, and
 * may have other take times. Nobody must think that he is not to take it.
 */
export const goneCard = (card: ShownCard, present?: DayCard): ShownCard => ({
  ...card,
  isCutOff: 1,
  isPause: 1,
  isPauseToday: '1',
  isGone: true,
  newTimes: present?.takeTimeList
    .map(({ newTime }) => newTime)
    .filter((time) => !card.takeTimeList.some(({ newTime }) => newTime === time))
    .join('、'),
})

const newestFirst = (a: Remind, b: Remind) => (secondNumber(b.createTime) || 0) - (secondNumber(a.createTime) || 0)

/** The cards of a day, newest reminder first, and the members that the filter offers there. */
export function daySchedule(
  reminds: Remind[],
  day: string,
  tz?: TzAdapter | null,
  rules: DayRules = {},
): { cards: DayCard[]; linkList: string[] } {
  const candidates = reminds
    .filter((remind) => isInRange(remind, day, rules.until?.(remind)) || isDueOn(remind, day, rules))
    .sort(newestFirst)
  return {
    cards: candidates.flatMap((remind) => dayCard(remind, day, tz, undefined, rules) ?? []),
    linkList: [...new Set(candidates.map(rules.nameOf ?? (({ nickName }) => nickName)).filter(Boolean))],
  }
}
