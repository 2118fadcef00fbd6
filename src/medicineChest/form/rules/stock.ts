/** Amounts count in hundredths: 0.1 and 0.2 are 0.3. What is no number counts as 0. */
const toHundredths = (amount: string | number | null | undefined): number =>
  Math.round((Number.parseFloat(String(amount)) || 0) * 100)

export const addAmounts = (...amounts: (string | number | null | undefined)[]): string =>
  String(amounts.reduce<number>((sum, amount) => sum + toHundredths(amount), 0) / 100)

export const subtractAmounts = (from: string | number, amount: string | number): string =>
  String((toHundredths(from) - toHundredths(amount)) / 100)

/** Which share of a stock a threshold is, for the slider: 0 to 100. */
export function percentOf(threshold: string, stock: string): number {
  const percent = Math.round((toHundredths(threshold) / toHundredths(stock)) * 100)
  return toHundredths(stock) > 0 ? Math.min(Math.max(percent, 0), 100) : 0
}

/** The threshold at a share of the stock. */
export const thresholdAt = (percent: number, stock: string): string =>
  String(Math.ceil((toHundredths(stock) * percent) / 10_000))
