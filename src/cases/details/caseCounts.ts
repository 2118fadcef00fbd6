/** How much of one thing a case holds. */
export interface CaseCount {
  label: '药方' | '诊单' | '指标' | '记录'
  unit: string
  number: number
}

/**
 * All four arguments are plain numbers, so a swapped pair still compiles: (1, 2, 0, 3) means 1项,
 * 2张, 0个, 3条.
 */
export const caseCounts = (medicines: number, photos: number, indicators: number, records: number): CaseCount[] => [
  { label: '药方', unit: '项', number: medicines },
  { label: '诊单', unit: '张', number: photos },
  { label: '指标', unit: '个', number: indicators },
  { label: '记录', unit: '条', number: records },
]
