export interface StockUse {
  /** one amount, or one for each take time joined by ";" */
  dose: string | number
  /** take times a day */
  times: number
  stock: string | number | null | undefined
  threshold?: string | number | null
}

/** What is left, and for how many days: null when it does not cover the next dose, "" when nothing is used up. */
function lasting({ dose, times, stock }: StockUse): { left: number; days: string | null } {
  const doses = String(dose ?? '').split(';').map((part) => Number(part) || 0)
  const sum = doses.reduce((total, part) => total + part, 0)
  const left = Number(stock) || 0
  if (sum > left) return { left, days: null }
  const days = Math.round((left / (doses.length > 1 ? sum : sum * times)) * 10) / 10
  return { left, days: days === Number.POSITIVE_INFINITY ? '' : String(days > 0 ? days : 0) }
}

/** How long the stock lasts, in the reminder's menu: "10 (还可服用:3.3天)". */
export function stockText(use: StockUse): string {
  const { left, days } = lasting(use)
  return days === '' ? String(left) : `${left} (还可服用:${days ?? 0}天)`
}

/** The same as a toast: "还可服用:3.3天（余10）", with "!!" once the stock is below its threshold. */
export function stockToast(use: StockUse): string {
  const { left, days } = lasting(use)
  const low = left < (Number(use.threshold) || 0) ? '!!' : ''
  return `${days === null ? '还可服用：0天' : days && `还可服用:${days}天`}（余${left}${low}）`
}

/** For how many days the stock does, to a tenth; undefined when nothing is used up. */
export function stockDays({ dose, times, stock }: StockUse): number | undefined {
  const doses = String(dose ?? '').split(';').map((part) => Number(part) || 0)
  const daily = doses.length > 1 ? doses.reduce((total, part) => total + part, 0) : doses[0]! * times
  return daily > 0 ? Math.max(0, Math.round(((Number(stock) || 0) / daily) * 10) / 10) : undefined
}
