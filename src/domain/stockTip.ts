import { isYes, sameId } from '@/contract/core.ts'
import type { Remind } from '@/contract/remind.ts'
import { firstDay } from './dueDays.ts'
import { plansOf } from './plans.ts'
import { toDosePlan } from './runOut.ts'

type Stock = string | number | null | undefined
type Stocked = { medicineCount?: Stock; medicineThreshold?: Stock }

/**
 * Whether anybody has entered how much there is: whoever does gets a threshold with it. Where nobody has, each dose takes the
 * count further below 0. At 0 and without a threshold it may be either, and nobody is told that it is used up.
 */
export const isStockEntered = ({ medicineCount, medicineThreshold }: Stocked): boolean =>
  Number(medicineCount) > 0 || medicineThreshold === undefined || Number(medicineThreshold) > 0

/** Whether its number is worth showing: 0 is right either way. */
export const isStockShown = (medicine: Stocked): boolean =>
  !(Number(medicine.medicineCount) < 0) || isStockEntered(medicine)

/** The threshold of a medicine that has none of its own yet. */
export const usualThreshold = (stock: Stock): number =>
  Math.max(0, Math.ceil(Number((0.1 * (Number(stock) || 0)).toFixed(6))))

/** After the user has entered a stock: the first brings one along. Where some was there (`before`), none is his choice. */
export const countedThreshold = (threshold: Stock, stock: Stock, before?: Stock): number =>
  Number(threshold) || (Number(before) > 0 ? 0 : usualThreshold(stock))

/** In hundredths: 0.3 less 0.1 and 0.2 is not quite 0 to a computer. NaN without a number. */
const hundredths = (amount: Stock) => Math.round(parseFloat(String(amount)) * 100)

/** Whether a dose that has `left` this has used the stock up. Of a medicine that nobody counts nothing was there before. */
export const isUsedUpBy = (dose: number, left: Stock): boolean =>
  hundredths(left) <= 0 && hundredths(left) + hundredths(dose) > 0

/** The other reminders that use up the medicine of this one today: those of a second person, or of the evening. */
export function alsoUsing({ id, medicineId }: Remind, reminds: readonly Remind[], today: string): Remind[] {
  if (!medicineId) return []
  return plansOf(medicineId, reminds, today).filter(
    (other) => !sameId(other.id, id) && !isYes(other.isPause) && !(firstDay(other) > today),
  )
}

/** Days of the calendar for each day on which it is taken. */
function paceOf(remind: Remind): number {
  const { type, onDays = 1, offDays = 0, weekdays = [] } = toDosePlan(remind)
  return { daily: 1, cycle: (onDays + offDays) / onDays, weekdays: 7 / weekdays.length }[type]
}

/**
 * For how many days of the calendar the stock does under one reminder and `others` that use it up as well; 0 when it
 * doesn't cover the next dose, undefined when nothing is used up. Days of rest count too: four tablets of which one is
 * taken a week last for four weeks. There only whole doses count, since a part of one covers no day.
 */
export function stockDays(remind: Remind, stock: Stock, others: readonly Remind[] = []): number | undefined {
  // In hundredths: 1.2 at 0.4 a day lasts three days.
  const perDay = ({ dosePerDay }: { dosePerDay: number }) => Math.round(dosePerDay * 100) || 0
  const own = perDay(toDosePlan(remind))
  if (!(own > 0)) return undefined
  const count = Math.round((Number(stock) || 0) * 100)
  const pace = paceOf(remind)
  if (others.length) {
    const all = [remind, ...others]
    const days = count / all.reduce((sum, each) => sum + perDay(toDosePlan(each)) / paceOf(each), 0)
    // A seventh and six sevenths are not quite one to a computer.
    return Math.max(0, all.every((each) => paceOf(each) === 1) ? days : Math.floor(days + 1e-6))
  }
  return Math.max(0, pace === 1 ? count / own : Math.floor(Math.floor(count / own) * pace))
}

/** To a tenth, as the screens about one reminder tell it. */
export function stockDaysText(remind: Remind, stock: Stock, others?: readonly Remind[]): string | undefined {
  const days = stockDays(remind, stock, others)
  return days === undefined ? undefined : String(Math.round(days * 10) / 10)
}

/** Whether the stock does for the next dose, or for a whole day where each take time has its own amount. */
function coversNext(remind: Remind, stock: Stock): boolean {
  const dose = String(remind.dose ?? '')
  return (dose.includes(';') ? toDosePlan(remind).dosePerDay : Number(dose) || 0) <= (Number(stock) || 0)
}

/** How long the stock lasts, in the reminder's menu: "10 (还可服用:3.3天)". */
export function stockText(remind: Remind, stock: Stock, others?: readonly Remind[]): string {
  const days = stockDaysText(remind, stock, others)
  const left = Number(stock) || 0
  return days === undefined ? String(left) : `${left} (还可服用:${coversNext(remind, stock) ? days : 0}天)`
}

/** The same as a toast: "还可服用:3.3天（余10）", with "!!" once the stock is below its threshold. */
export function stockToast(
  remind: Remind,
  stock: Stock,
  threshold?: string | number | null,
  others?: readonly Remind[],
): string {
  const days = stockDaysText(remind, stock, others)
  const left = Number(stock) || 0
  const low = left < (Number(threshold) || 0) ? '!!' : ''
  const lasts = days === undefined ? '' : coversNext(remind, stock) ? `还可服用:${days}天` : '还可服用：0天'
  return `${lasts}（余${left}${low}）`
}
