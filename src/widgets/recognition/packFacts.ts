import type { RecognitionResult } from '@/contract/remote.ts'
import { addMonths } from '@/domain/days.ts'

/** What a recognised pack tells in words of its own. */

const noUnit = ['', '无', 'null']
const usualMonths = 6

/** The unit that it is counted in; empty without one. */
export const unitOf = ({ unit }: Pick<RecognitionResult, 'unit'>): string =>
  noUnit.includes(unit ?? '') ? '' : String(unit)

/** The last day of a shelf life that begins today: "24个月" from "2026-03-05" gives "2028-03-05". */
export const expiryOf = ({ validity }: Pick<RecognitionResult, 'validity'>, today: string): string =>
  addMonths(today, Number(/\d+/.exec(String(validity ?? ''))?.[0] ?? usualMonths))
