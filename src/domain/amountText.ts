import { minuteOfDay } from './days.ts'
import { doseAt } from './takeTimes.ts'

/**
 * The digits and decimal marks of any keyboard as plain ones: where decimals have a comma, an iPhone's digits offer
 * nothing else, and a Chinese keyboard gives "１。５".
 */
export const plainDigits = (text: string): string =>
  text
    .replace(/[,，。．｡]/g, '.')
    .replace(/[０-９]/g, (digit) => String.fromCharCode(digit.charCodeAt(0) - '０'.charCodeAt(0) + '0'.charCodeAt(0)))

/**
 * A typed amount: digits and one point, nothing else. `decimals` cuts what follows the point.
 * "1.2.35" gives "1.235", or "1.23" with two decimals.
 */
export function cleanAmount(text: string, decimals = Number.POSITIVE_INFINITY): string {
  const [whole = '', ...rest] = plainDigits(text)
    .replace(/[^0-9.]/g, '')
    .split('.')
  return rest.length ? `${whole}.${rest.join('').slice(0, decimals)}` : whole
}

/** "0", "00", "0." and "0.00"; neither the empty text nor a point alone. */
export const isZeroAmount = (text: string): boolean => /\d/.test(text) && Number(text) === 0

/** The unit as it is shown: some records say "单位(U)" for "单位". */
export const unitText = (unit: string | null | undefined): string => (unit === '单位(U)' ? '单位' : (unit ?? ''))

/** "1片", or "1; 2片" where each take time has its own amount. */
export const dosesText = ({ dose, unit }: { dose?: string | number; unit?: string }): string =>
  `${String(dose ?? '').replaceAll(';', '; ')}${unitText(unit)}`

type Doses = { takeTime?: string; dose?: string | number; unit?: string }

/**
 * "每次1片". Amounts that differ stand beside their times, "08:00 1片、20:00 2片": "1/2片" would be half a tablet. The take
 * times are those of the phone's clock.
 */
export function dayDosesText({ takeTime = '', dose, unit }: Doses): string {
  const text = String(dose ?? '')
  const doses = takeTime
    .split(';')
    .map((time, place) => ({ time: time.trim(), amount: doseAt(text, place).trim() }))
    .filter(({ time }) => time)
    .sort((a, b) => minuteOfDay(a.time) - minuteOfDay(b.time) || 0)
  const [amount = text.includes(';') ? '' : text, ...others] = new Set(doses.map((each) => each.amount))
  if (others.length) return doses.map((each) => `${each.time} ${each.amount || '？'}${unitText(unit)}`).join('、')
  return amount && `每次${amount}${unitText(unit)}`
}
