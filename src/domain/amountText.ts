/**
 * A typed amount: digits and one point, nothing else. `decimals` cuts what follows the point.
 * "1.2.35" gives "1.235", or "1.23" with two decimals.
 */
export function cleanAmount(text: string, decimals = Number.POSITIVE_INFINITY): string {
  const [whole = '', ...rest] = text.replace(/[^0-9.]/g, '').split('.')
  return rest.length ? `${whole}.${rest.join('').slice(0, decimals)}` : whole
}

/** "0", "00", "0." and "0.00"; neither the empty text nor a point alone. */
export const isZeroAmount = (text: string): boolean => /\d/.test(text) && Number(text) === 0
