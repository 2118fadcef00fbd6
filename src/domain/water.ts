import type { Drink, DrinkClock } from '@/contract/drink.ts'
import type { DayStatus, WeekMark } from './dayStatus.ts'
import { dayNumber, dayOfDate, minuteOfDate, minuteOfDay } from './days.ts'
import { isLate } from './doseWindow.ts'

/** Drinking water: the times of a record, and how far a day has reached its target. */

type DrinkTimes = Pick<Drink, 'drinkTime' | 'drinkTimeCheckList'>

export interface DrinkTime {
  /** HH:MM */
  value: string
  /** in use; else it is kept, and nobody is reminded */
  isSelect: boolean
}

const defaultTimes = ['07:00', '09:00', '11:00', '12:30', '15:00', '17:00', '19:30', '21:00']

/** What somebody begins with. */
export const newDrink = {
  drinkTime: defaultTimes.join(';'),
  drinkTimeCheckList: defaultTimes.map(() => '1').join(';'),
  remindWay: '',
  calendarId: '',
  localhostId: '',
  avatar: '1',
}

export function drinkTimesOf({ drinkTime, drinkTimeCheckList }: DrinkTimes): DrinkTime[] {
  const checks = drinkTimeCheckList.split(';')
  return drinkTime.split(';').flatMap((value, place) => (value ? { value, isSelect: checks[place] !== '0' } : []))
}

/** Cups to reach in a day: one for each time in use. */
export const takeNumOf = ({ drinkTimeCheckList }: Pick<Drink, 'drinkTimeCheckList'>): number =>
  drinkTimeCheckList.split(';').filter((check) => check === '1').length

/** How high the figure is filled. The first cup is to be seen, so that each level is 20 points higher than its share. */
export const waterProgress = (cups: number, target: number): number => (cups ? (cups / target) * 100 + 20 : 0)

const byTime = (a: string, b: string) => minuteOfDay(a) - minuteOfDay(b)

/** In the order in which they were drunk. */
export const sortCups = (cups: readonly DrinkClock[]): DrinkClock[] =>
  [...cups].sort((a, b) => byTime(a.clockTime, b.clockTime))

/** The next reminder, today's or else tomorrow's first. Cups that were drunk don't change it. */
export function nextDrinkTime(drink: DrinkTimes, now: Date): { day: '下次' | '明天'; time: string } | undefined {
  const times = drinkTimesOf(drink)
    .filter(({ value, isSelect }) => isSelect && !Number.isNaN(minuteOfDay(value)))
    .map(({ value }) =>
      value
        .trim()
        .split(':', 2)
        .map((part) => part.padStart(2, '0'))
        .join(':'),
    )
    .sort(byTime)
  const later = times.find((time) => minuteOfDay(time) > minuteOfDate(now))
  if (later) return { day: '下次', time: later }
  return times[0] ? { day: '明天', time: times[0] } : undefined
}

/** A day of a water record, as far as it is known. */
export interface WaterDay {
  clockList: readonly DrinkClock[]
  /** cups to reach on that day; 0: none was recorded */
  drinkTarget: number
}

export const targetOf = (drink: DrinkTimes, day: WaterDay | undefined): number => day?.drinkTarget || takeNumOf(drink)

/** Fewer cups than drink times that are past. Which cup belongs to which time, nobody knows. */
function waterTodayOverdue(drink: DrinkTimes, cups: number, now: Date): boolean {
  const today = dayOfDate(now)
  return cups < drinkTimesOf(drink).filter(({ value, isSelect }) => isSelect && isLate(value, false, today, now)).length
}

/** Status and mark of a day in the week and in the calendar. Outside the life of the record there is neither. */
export function evaluateWaterDay(
  drink: DrinkTimes & Pick<Drink, 'createTime'>,
  known: WaterDay | undefined,
  day: string,
  now: Date,
): { dayStatus: DayStatus; weekMark: WeekMark } {
  const ahead = dayNumber(day) - dayNumber(dayOfDate(now))
  if (dayNumber(day) < dayNumber(drink.createTime)) return { dayStatus: 0, weekMark: 'none' }
  if (ahead > 0) return { dayStatus: 0, weekMark: 'future' }

  const cups = known?.clockList.length ?? 0
  const reached = cups >= targetOf(drink, known) ? 1 : 2
  const dayStatus = !known ? 0 : cups ? reached : 3
  if (dayStatus === 1) return { dayStatus, weekMark: 'done' }
  if (ahead < 0) return { dayStatus, weekMark: dayStatus ? 'overdue' : 'none' }
  if (waterTodayOverdue(drink, cups, now)) return { dayStatus, weekMark: 'overdue' }
  const isOpen = dayStatus > 0 || drinkTimesOf(drink).some(({ isSelect }) => isSelect)
  return { dayStatus, weekMark: isOpen ? 'pending' : 'none' }
}
