import { isYes, type Id } from '@/contract/core.ts'
import type { DoseBody, DoseTakenBody, Remind, RemindClock } from '@/contract/remind.ts'
import type { RemindDetails } from '@/contract/remindFeedback.ts'
import type { DayCard } from './daySchedule.ts'
import { dayNumber, minuteOfDay } from './days.ts'
import type { TakeTimeSlot } from './doseSlots.ts'
import { doseWindowRule, isTimeInRange } from './doseWindow.ts'
import { withKnownLists } from './knownLists.ts'
import { canEditRemind } from './remindRights.ts'
import { SERVER_OFFSET_MIN, stayAt, type TzAdapter } from './tzAdapter.ts'

/** What a tap on a dose means and what it sends. */

type WithSlots = Pick<DayCard, 'takeTimeList'>

export const allTaken = ({ takeTimeList }: WithSlots): boolean => takeTimeList.every((slot) => slot.isSelect)

/** Open doses of a day. The count that a single clock-in and a make-up send includes paused reminders. */
export const openDoses = (cards: readonly (WithSlots & { isPauseToday?: string })[], withPaused = true): number =>
  cards
    .filter((card) => withPaused || card.isPauseToday !== '1')
    .reduce((sum, card) => sum + card.takeTimeList.filter((slot) => !slot.isSelect).length, 0)

/** A card leaves nothing to do. Nobody waits for a dose that was taken as needed, and was taken back. */
export const isSettled = (card: DayCard): boolean => [card.isPause, card.isAsNeed].some(isYes) || allTaken(card)

/** Every dose of the day is taken, those of paused reminders aside. */
export const isDayComplete = (cards: readonly DayCard[]): boolean => cards.length > 0 && cards.every(isSettled)

/** 08:30 as 830: the main button has always measured nearness between these numbers, not in minutes. */
const clockNumber = (minute: number) => Math.floor(minute / 60) * 100 + (minute % 60)

/** The slot whose time is nearest to now, the first of equally near ones. */
export function getClosestNumber(slots: TakeTimeSlot[], now: Date): TakeTimeSlot | undefined {
  const present = now.getHours() * 100 + now.getMinutes()
  const distance = (slot: TakeTimeSlot) => Math.abs(clockNumber(minuteOfDay(slot.newTime)) - present)
  return slots.reduce<TakeTimeSlot | undefined>(
    (nearest, slot) => (nearest && !(distance(slot) < distance(nearest)) ? nearest : slot),
    undefined,
  )
}

/** The dose that a card's main button clocks in: one that is due, else the nearest, else the next, else a missed one. */
export function slotToClock(slots: TakeTimeSlot[], day: string, now: Date): TakeTimeSlot | undefined {
  const open = slots.filter((slot) => !slot.isSelect)
  const nearest = getClosestNumber(slots, now)
  return (
    open.find((slot) => isTimeInRange(slot.newTime, now)) ??
    (nearest?.isSelect ? undefined : nearest) ??
    open.find((slot) => doseWindowRule(slot.newTime, false, day, now) === 'upcoming') ??
    open[0]
  )
}

/** A dose to clock in. Never the shown time goes out: with the time-zone adapter on, it can name another dose. */
export function clockInBody(remindId: Id, slot: TakeTimeSlot, day: string, dose?: string | number): DoseTakenBody {
  const body = { remindId, clockDate: day, clockTime: slot.clockTime }
  return dose == null || dose === '' ? body : { ...body, dose }
}

export const cancelBody = (remindId: Id, { clockTime }: TakeTimeSlot, day: string): DoseBody => ({
  remindId,
  clockDate: day,
  clockTime,
})

/** Whether a past day of the reminder can be made up. */
export const canMakeup = (card: DayCard): boolean =>
  card.isPauseToday !== '1' && !isYes(card.isCutOff) && canEditRemind(card) && !allTaken(card)

/** Every missed dose of these cards that can be made up. */
export const makeupSlots = <Card extends DayCard>(cards: readonly Card[]): { card: Card; slot: TakeTimeSlot }[] =>
  cards
    .filter(canMakeup)
    .flatMap((card) => card.takeTimeList.filter((slot) => !slot.isSelect).map((slot) => ({ card, slot })))

/** Clock-ins of these reminders from one day to another: every seventh asks a visitor to register. */
export const visitorClockNum = (reminds: Remind[], begin: string, end: string): number =>
  reminds
    .flatMap(({ clockList }) => clockList ?? [])
    .filter(({ clockDate }) => dayNumber(clockDate) >= dayNumber(begin) && dayNumber(clockDate) <= dayNumber(end))
    .length

export const isSameDose = (a: DoseBody, b: DoseBody) =>
  a.clockTime === b.clockTime && dayNumber(a.clockDate) === dayNumber(b.clockDate)

/** Whether the reminder holds a clock-in of this name. */
const isClocked = ({ clockList }: Remind, dose: DoseBody): boolean =>
  clockList?.some((clock) => isSameDose(clock, dose)) ?? false

/** The clock-in of a dose that was just stored. It has no id until the reminder is read again. */
export const newClock = (dose: DoseTakenBody, createTime: string): RemindClock => ({
  ...dose,
  id: 0,
  remindId: Number(dose.remindId),
  createTime,
})

/** The reminder with these clock-ins among its own, unless it holds them already. */
export const withClocks = (remind: Remind, clocks: RemindClock[]): Remind => ({
  ...remind,
  clockList: [...(remind.clockList ?? []), ...clocks.filter((clock) => !isClocked(remind, clock))],
})

export const withoutClock = (remind: Remind, dose: DoseBody): Remind => ({
  ...remind,
  clockList: remind.clockList?.filter((clock) => !isSameDose(clock, dose)),
})

/** The server date-time of an instant. */
export const serverTime = (instant: Date): string =>
  new Date(instant.getTime() + SERVER_OFFSET_MIN * 60_000).toISOString().slice(0, 19).replace('T', ' ')

/**
 * The server date-time of a dose that was really taken at another time of its day than `before`, typed on the same clock:
 * the inverse of what shows it (`formatServerTime`). In a zone west of the server an evening's dose lies on its next day.
 */
export function serverTimeOf(
  adapter: TzAdapter | null | undefined,
  day: string,
  time: string,
  takeUser: Id | null | undefined,
  before: string,
): string {
  const stay = stayAt(adapter, before, day, takeUser)
  const textOf = (minutes: number) =>
    new Date(dayNumber(day) * 86_400_000 + (minuteOfDay(time) + minutes) * 60_000).toISOString().slice(0, 19)
  // Without a zone the text is read on the device's clock.
  return stay && stay === adapter ? serverTime(new Date(textOf(0))) : textOf(stay?.deltaMin ?? 0).replace('T', ' ')
}

/** A reminder as its details tell it, with the lists that come beside it. */
export const remindOfDetails = (known: Remind, details: Omit<RemindDetails, 'remindShare'>): Remind =>
  withKnownLists(
    {
      ...known,
      ...details.remind,
      clockList: details.clockList,
      remindTakeTimeList: details.remindTakeTimeList,
      remindFeedbackList: details.remindFeedbackList,
    },
    () => known,
  )
