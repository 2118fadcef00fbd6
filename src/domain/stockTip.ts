import type { Remind } from '@/contract/remind.ts'
import { toDosePlan } from './runOut.ts'

type Stock = string | number | null | undefined

/** Whoever enters a stock gets a threshold with it. Where nobody has, each dose takes the count further below 0. */
export const isStockEntered = ({ medicineThreshold }: { medicineThreshold?: Stock }): boolean =>
  medicineThreshold === undefined || Number(medicineThreshold) > 0

/**
 * For how many days of the calendar the stock does under one reminder; 0 when it doesn't cover the next dose, undefined
 * when nothing is used up. Days of rest count too: four tablets of which one is taken a week last for four weeks. There
 * only whole doses count, since a part of one covers no day.
 */
export function stockDays(remind: Remind, stock: Stock): number | undefined {
  const { dosePerDay, type, onDays = 1, offDays = 0, weekdays = [] } = toDosePlan(remind)
  if (!(dosePerDay > 0)) return undefined
  // In hundredths: 1.2 at 0.4 a day lasts three days.
  const taken = Math.round((Number(stock) || 0) * 100) / Math.round(dosePerDay * 100)
  const pace = { daily: 1, cycle: (onDays + offDays) / onDays, weekdays: 7 / weekdays.length }[type]
  return Math.max(0, pace === 1 ? taken : Math.floor(Math.floor(taken) * pace))
}

/** To a tenth, as the screens about one reminder tell it. */
export function stockDaysText(remind: Remind, stock: Stock): string | undefined {
  const days = stockDays(remind, stock)
  return days === undefined ? undefined : String(Math.round(days * 10) / 10)
}

/** Whether the stock does for the next dose, or for a whole day where each take time has its own amount. */
function coversNext(remind: Remind, stock: Stock): boolean {
  const dose = String(remind.dose ?? '')
  return (dose.includes(';') ? toDosePlan(remind).dosePerDay : Number(dose) || 0) <= (Number(stock) || 0)
}

/** How long the stock lasts, in the reminder's menu: "10 (还可服用:3.3天)". */
export function stockText(remind: Remind, stock: Stock): string {
  const days = stockDaysText(remind, stock)
  const left = Number(stock) || 0
  return days === undefined ? String(left) : `${left} (还可服用:${coversNext(remind, stock) ? days : 0}天)`
}

/** The same as a toast: "还可服用:3.3天（余10）", with "!!" once the stock is below its threshold. */
export function stockToast(remind: Remind, stock: Stock, threshold?: string | number | null): string {
  const days = stockDaysText(remind, stock)
  const left = Number(stock) || 0
  const low = left < (Number(threshold) || 0) ? '!!' : ''
  const lasts = days === undefined ? '' : coversNext(remind, stock) ? `还可服用:${days}天` : '还可服用：0天'
  return `${lasts}（余${left}${low}）`
}
