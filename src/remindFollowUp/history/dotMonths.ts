import type { Adherence, AdherenceMark } from '@/domain/adherence.ts'
import { dayMark } from '@/domain/adherence.ts'
import { addMonths, daysInMonth } from '@/domain/days.ts'

export interface DotMonth {
  /** 1 to 12 */
  label: number
  /** its first day */
  start: string
  /** one mark for each day */
  days: AdherenceMark[]
}

/** The first day of the month two months before. */
export const dotsBegin = (today: string): string => addMonths(`${today.slice(0, 7)}-01`, -2)

/** How the doses of each day were taken, in the present month and the two before it. `rules` tell it of each reminder. */
export function dotMonths(rules: readonly ((day: string) => Adherence | undefined)[], today: string): DotMonth[] {
  return [0, 1, 2].map((month) => {
    const start = addMonths(dotsBegin(today), month)
    const [year = 0, label = 0] = start.split('-').map(Number)
    const days = Array.from({ length: daysInMonth(year, label - 1) }, (_, at): AdherenceMark => {
      const day = `${start.slice(0, 8)}${String(at + 1).padStart(2, '0')}`
      return day > today
        ? 'none'
        : dayMark(
            rules.map((on) => on(day)),
            day === today,
          )
    })
    return { label, start, days }
  })
}
