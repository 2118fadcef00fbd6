import { dayDiff } from './days.ts'

/** How long a medicine can still be used. Its expiry date is the first day on which it can't. */
export type ExpiryClass = '已过期' | '一个月内' | '一个月+' | '三个月+' | '半年+' | '一年+' | '两年+'

/** whole days until the start of the expiry date, from which on a class holds; longest first */
const classes: [days: number, name: ExpiryClass][] = [
  [708, '两年+'],
  [354, '一年+'],
  [180, '半年+'],
  [90, '三个月+'],
  [30, '一个月+'],
  [0, '一个月内'],
]

/** Undefined for a medicine without an expiry date. */
export function expiryClass(expirationDate: string | null | undefined, today: string): ExpiryClass | undefined {
  // Of today, a part is over.
  const days = dayDiff(expirationDate ?? '', today) - 1
  if (Number.isNaN(days)) return undefined
  return classes.find(([from]) => days >= from)?.[1] ?? '已过期'
}

/** "expired"; "near": within 90 days, the user should think of a new pack. */
export function expiryState(name: ExpiryClass | undefined): 'expired' | 'near' | undefined {
  if (name === '已过期') return 'expired'
  return name === '一个月内' || name === '一个月+' ? 'near' : undefined
}
