import { isYes } from '@/contract/core.ts'
import type { Remind } from '@/contract/remind.ts'
import { dayNumber, dayOf, dayText, minuteOfDay, weekDaily, weekdayOfNumber } from './days.ts'
import { firstDay } from './dueDays.ts'
import { repeatOf } from './repeat.ts'

/**
 * Until when the stock of a medicine lasts under its reminders: day by day from today, what each day needs is taken from
 * the stock. Today counts in full, also when its doses were taken. A plan goes on after its end date, since nobody knows
 * what follows: `planEndDate` says so. Only where another plan of the same person follows, as in a tapering course, does
 * it end there. All amounts count in hundredths, so that 1.2 at 0.4 a day lasts three days.
 *
 *     const plans = buildDosePlans(plansOf(medicine.id, reminds, today))
 *     const { endDate, endFailReason } = getMedicineEndDate(today, medicine.medicineCount, plans)
 */
export interface DosePlan {
  type: 'cycle' | 'weekdays' | 'daily'
  /** on a day on which it is due */
  dosePerDay: number
  /** YYYY-MM-DD */
  startDate: string
  /** YYYY-MM-DD, or empty */
  endDate: string
  endDateTime: string
  /** another plan takes its place */
  isFollowed?: boolean
  /** take times joined by ";" */
  medicineTimes: string
  /** one amount for every take time, or one for each joined by ";" */
  dose: string
  /** take and rest days of a cycle */
  onDays?: number
  offDays?: number
  /** characters of `weekDaily` */
  weekdays?: string[]
}

/** Whoever looks further ahead than this counts on no change in ten years. */
const longestForecast = 3650

const toHundredths = (amount: string | number): number => Math.round(Number.parseFloat(String(amount)) * 100)
const fromHundredths = (amount: number): number => amount / 100

/** One amount for each take time, in hundredths; NaN for one that can't be read. */
function amountsOf(dose: string, medicineTimes: string): number[] {
  if (dose.includes(';')) return dose.split(';').map((amount) => (amount.trim() ? toHundredths(amount) : 0))
  return timesOf(medicineTimes).map(() => toHundredths(dose))
}

const timesOf = (medicineTimes: string): string[] => medicineTimes.split(';').filter((time) => time.trim())
const sum = (amounts: readonly number[]): number => amounts.reduce((total, amount) => total + amount, 0)

/** The plans of one medicine. Paused reminders use up nothing: they make none. */
export function buildDosePlans(reminds: readonly Remind[]): DosePlan[] {
  const running = reminds.filter(({ isPause }) => !isYes(isPause))
  return running.map((remind) => {
    const isFollowed = running.some((other) => follows(other, remind))
    return { ...toDosePlan(remind), ...(isFollowed && { isFollowed }) }
  })
}

/** Begins on the last day of the other one, or later. */
function follows(remind: Remind, before: Remind): boolean {
  const [start, end] = [firstDay(remind), dayOf(before.remindTimeEnd)]
  return Boolean(end) && start >= end && start > firstDay(before) && String(remind.takeUser) === String(before.takeUser)
}

export function toDosePlan(remind: Remind): DosePlan {
  const dose = String(remind.dose ?? '')
  const medicineTimes = remind.takeTime ?? ''
  const { takeDays: onDays, restDays: offDays, weekdays } = repeatOf(remind)
  return {
    dosePerDay: fromHundredths(sum(amountsOf(dose, medicineTimes))),
    startDate: firstDay(remind),
    endDate: dayOf(remind.remindTimeEnd),
    endDateTime: remind.remindTimeEndTime ?? '',
    medicineTimes,
    dose,
    ...(offDays
      ? { type: 'cycle', onDays, offDays }
      : weekdays.length
        ? { type: 'weekdays', weekdays }
        : { type: 'daily' }),
  }
}

/**
 * A plan as the walk over the days asks for it: a million times for a full chest. Days are whole numbers to the engine
 * as well (`| 0`), which divide several times as fast.
 */
interface Use {
  /** first day of the plan and of its first cycle */
  start: number
  onDays: number
  cycle: number
  /** by `day % 7` */
  week?: boolean[]
  amount: number
  lastDay: number
  /** on the last day, what is due by the end time */
  lastAmount: number
  /** on the days after it */
  laterAmount: number
}

const never = 1e8

function toUse(plan: DosePlan): Use {
  const { type, startDate, endDate, endDateTime, medicineTimes, dose, onDays = 1, offDays = 0, weekdays = [] } = plan
  const isCycle = type === 'cycle'
  const amounts = amountsOf(dose, medicineTimes)
  const times = timesOf(medicineTimes)
  const last = minuteOfDay(endDateTime)
  const amount = toHundredths(plan.dosePerDay)
  return {
    // Nobody knows where a cycle without a first day stands: it is never due.
    start: startDate ? dayNumber(startDate) | 0 : isCycle ? never : 0,
    onDays: isCycle ? onDays : 1,
    cycle: isCycle ? onDays + offDays : 1,
    week:
      type === 'weekdays'
        ? [0, 1, 2, 3, 4, 5, 6].map((day) => weekdays.includes(weekDaily[weekdayOfNumber(day)]!))
        : undefined,
    amount,
    lastDay: dayNumber(endDate) | 0 || never,
    lastAmount: sum(amounts.filter((_, at) => !(minuteOfDay(times[at]) > last))),
    laterAmount: plan.isFollowed ? 0 : amount,
  }
}

function needOn(day: number, uses: readonly Use[]): number {
  let need = 0
  for (const use of uses) {
    if (day < use.start) continue
    const isDue = use.week ? use.week[day % 7] : (day - use.start) % use.cycle < use.onDays
    if (isDue) need += day < use.lastDay ? use.amount : day > use.lastDay ? use.laterAmount : use.lastAmount
  }
  return need
}

type Stock = number | string | null | undefined

/** Tells each day that the stock covers, and those without need. Returns the first need that it doesn't cover, or 0. */
function useUp(
  today: string,
  stock: number,
  uses: readonly Use[],
  tell: (day: number, need: number, left: number) => void,
): number {
  const first = dayNumber(today) | 0
  let left = stock
  for (let day = first; day < first + longestForecast; day++) {
    const need = needOn(day, uses)
    // A need that can't be read (NaN) ends the forecast as well.
    if (!(left >= need) && need !== 0) return need
    left -= need
    tell(day, need, left)
  }
  return 0
}

/** The end of the plans, where it comes before that day. */
function planEndBefore(plans: readonly DosePlan[], day: string): string {
  const end =
    plans
      .map(({ endDate }) => endDate)
      .sort()
      .at(-1) ?? ''
  return end < day ? end : ''
}

export interface MedicineEnd {
  /** last day that the stock covers in full, YYYY-MM-DD; empty when it covers none, or never runs out */
  endDate: string
  /** last day of the plans, where it comes before `endDate` */
  planEndDate: string
  /** why no day is covered: the stock is below zero, or does not do for the next day on which something is due */
  endFailReason: '' | 'negative' | 'short'
}

export function getMedicineEndDate(today: string, stock: Stock, plans: readonly DosePlan[]): MedicineEnd {
  const count = toHundredths(stock ?? 0) || 0
  let last = Number.NaN
  const missing = useUp(today, count, plans.map(toUse), (day, need) => {
    if (need) last = day
  })
  const endDate = dayText(last)
  if (endDate) return { endDate, planEndDate: planEndBefore(plans, endDate), endFailReason: '' }
  return { endDate, planEndDate: '', endFailReason: count < 0 ? 'negative' : missing > 0 ? 'short' : '' }
}

export interface DayUse {
  /** YYYY-MM-DD */
  day: string
  /** taken on it; 0 on a day of rest */
  dose: number
  /** left at its end */
  remain: number
}

export interface MedicineEndTrace {
  /** last day on which anything is taken, YYYY-MM-DD; empty: none */
  endDate: string
  planEndDate: string
  /** number of days on which something is taken */
  days: number
  totalConsumed: number
  remainingStock: number
  /** from the first day on which something is taken */
  dailyList: DayUse[]
}

/** The calculation behind it. What is left after the last full day is taken on the next one: it may end a day later. */
export function getMedicineEndDateTrace(today: string, stock: Stock, plans: readonly DosePlan[]): MedicineEndTrace {
  const count = toHundredths(stock ?? 0) || 0
  const dailyList: DayUse[] = []
  const uses = plans.map(toUse)
  let next = dayNumber(today)
  let left = count
  const note = (day: number, dose: number, remain: number) => {
    next = day + 1
    left = remain
    if (dose || dailyList.length)
      dailyList.push({ day: dayText(day), dose: fromHundredths(dose), remain: fromHundredths(remain) })
  }
  const missing = useUp(today, count, uses, note)
  if (missing && left > 0) note(next, left, 0)

  const taken = dailyList.filter(({ dose }) => dose > 0)
  const endDate = taken.at(-1)?.day ?? ''
  return {
    endDate,
    planEndDate: endDate && planEndBefore(plans, endDate),
    days: taken.length,
    totalConsumed: fromHundredths(count - left),
    remainingStock: fromHundredths(left),
    dailyList,
  }
}
