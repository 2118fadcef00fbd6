import { minuteOfDay } from './days.ts'
import { doseAt } from './doseAt.ts'

/**
 * The digits and signs of any keyboard as plain ones: where decimals have a comma, an iPhone's digits offer nothing else,
 * and a Chinese keyboard gives "１。５". A typed comma becomes the point at once: where three digits follow one, as in
 * "1,200", the text was pasted, and has thousands.
 */
export const plainDigits = (text: string): string =>
  text
    .replace(/[，-～]/g, (wide) => String.fromCharCode(wide.charCodeAt(0) - '０'.charCodeAt(0) + '0'.charCodeAt(0)))
    .replace(/(^|[^\d.,])([1-9]\d{0,2}(?:,\d{3})+)(?![\d,])/g, (thousands) => thousands.replaceAll(',', ''))
    .replace(/[,。｡]/g, '.')

/**
 * What a field shows after the first key over a chosen number: "/2" is half of what stood there, while a point begins a
 * new one, as "0." says.
 */
export function typedOver(chosen: string, text: string): string {
  const plain = plainDigits(text)
  if (plain.startsWith('/')) return chosen + plain
  return plain.startsWith('.') ? `0${plain}` : text
}

/**
 * A typed amount: digits and one point, nothing else. `decimals` cuts what follows the point.
 * "1.2.35" gives "1.235", or "1.23" with two decimals. "1/2" is half a one, "1 1/2" and "1片半" one and a half. "1-2" and
 * "1片，3次" are no amount, while one letter in the middle is a slip.
 */
export function cleanAmount(text: string, decimals = Number.POSITIVE_INFINITY): string {
  const plain = plainDigits(text)
    .replace(/(\d)[a-z](?=\d)/gi, '$1')
    .replace(/(\d)\s*[片粒颗个]?\s*[半½]/, '$1.5')
  const numbers = plain.match(/\d[\d.\s]*/g) ?? []
  const [, ones = 0, part, whole] = /^\D*(?:(\d+)\s+)?(\d+)\s*\/\s*([1-9]\d*)\D*$/.exec(plain) ?? []
  if (part && whole) return String(Math.round((Number(ones) + Number(part) / Number(whole)) * 100) / 100)
  if (numbers.length > 1) return ''
  const [integer = '', ...rest] = plain.replace(/[^0-9.]/g, '').split('.')
  return rest.length ? `${integer}.${rest.join('').slice(0, decimals)}` : integer
}

/**
 * What counts while a text may yet become another amount: "1/" on the way to "1/2", "1-" to "1-2", "1 " to "1 1/2". Without
 * the sign the next digit would make 12 of it. "2 8" counts as it reads: on a number pad the space lies beside the digits.
 */
export function amountSoFar(text: string): string | undefined {
  const plain = plainDigits(text)
  const [, ones, part] = /^\s*(\d+)\s+([1-9])$/.exec(plain) ?? []
  if (ones && part) return ones + part
  return /^\s*(\d[\d.]*)(?:\s+[1-9]\/1?|\s*(?:\/1?|[-~])|\s)$/.exec(plain)?.[1]
}

/** "0", "00" and "0.00"; neither the empty text nor "0.", which a point alone becomes: ".5" begins with it. */
export const isZeroAmount = (text: string): boolean => /\d$/.test(text) && Number(text) === 0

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
