import type { Remind } from '@/contract/remind.ts'
import { secondNumber } from './days.ts'
import { timeOfAdministrations, type TakeTimeSlot } from './doseSlots.ts'
import { dueOnDateRule, isInPauseRange, isInRange } from './dueDays.ts'
import { getTakeTime } from './takeTimes.ts'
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
  /** "1": a pause covers the day. The card shows, but nothing is due. */
  isPauseToday: '0' | '1'
}

/** A card on a screen: what was worked out beside the rules. */
export interface ShownCard extends DayCard {
  /** address of the reminder's own picture, once it was fetched */
  customImg?: string
}

/** The card of one reminder, whether or not it is due; undefined when no take time is left on the day. */
export function dayCard(remind: Remind, day: string, tz?: TzAdapter | null, clocked?: string): DayCard | undefined {
  const take = getTakeTime(remind, day, { tz })
  if (!take.times.length) return undefined
  const takeTimeList = timeOfAdministrations(remind, day, take, { tz, clocked })
  return {
    ...remind,
    takeTimeList,
    doseValue: take.dose.includes(';') ? takeTimeList.map(({ planDose }) => planDose).join('; ') : take.dose,
    isPauseToday: isInPauseRange(remind, day, 'active', tz) ? '1' : '0',
  }
}

const newestFirst = (a: Remind, b: Remind) => (secondNumber(b.createTime) || 0) - (secondNumber(a.createTime) || 0)

/** The cards of a day, newest reminder first, and the members that the filter offers there. */
export function daySchedule(
  reminds: Remind[],
  day: string,
  tz?: TzAdapter | null,
): { cards: DayCard[]; linkList: string[] } {
  const candidates = reminds.filter((remind) => isInRange(remind, day)).sort(newestFirst)
  return {
    cards: candidates.flatMap((remind) => (dueOnDateRule(remind, day) ? (dayCard(remind, day, tz) ?? []) : [])),
    linkList: [...new Set(candidates.map(({ nickName }) => nickName).filter(Boolean))],
  }
}
