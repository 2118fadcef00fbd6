import { unitText } from '@/domain/amountText.ts'

/** The units that a dose of a case can be recorded in. */
export const medUnits = ['片', '粒', '毫升', '袋'] as const

/** The unit of a dose as a case tells it: "毫升(ml)" is 毫升. */
export function medUnitOf(unit: string | undefined): string {
  const text = unitText(unit).trim()
  if (text.toLowerCase() === 'ml') return '毫升'
  return (['粒', '毫升', '袋', '片'] as const).find((known) => text.includes(known)) ?? (text || '片')
}
