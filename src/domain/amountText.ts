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

/** The unit as it is shown: some records say "单位(U)" for "单位". */
export const unitText = (unit: string | null | undefined): string => (unit === '单位(U)' ? '单位' : (unit ?? ''))

/** "1片", or "1; 2片" where each take time has its own amount. */
export const dosesText = ({ dose, unit }: { dose?: string | number; unit?: string }): string =>
  `${String(dose ?? '').replaceAll(';', '; ')}${unitText(unit)}`
