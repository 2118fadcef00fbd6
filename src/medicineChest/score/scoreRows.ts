import type { ChestScore } from '@/contract/medicine.ts'

/** The tasks that raise the score of the chest. */

type CommonMedicine = ChestScore['commonMedicineList'][number]

/** "（1/2）": how many of the two medicines that count in a category are there. */
export function progressText({
  medicineCount,
  categotrScore,
}: Pick<CommonMedicine, 'medicineCount' | 'categotrScore'>): string {
  if (medicineCount === 0) return '（0/2）'
  if (categotrScore === 10) return '（2/2）'
  if (categotrScore === 7.5 || (categotrScore === 5 && medicineCount === 1)) return '（1/2）'
  return (categotrScore === 5 && medicineCount === 2) || categotrScore === 2.5 || categotrScore === 0 ? '（0/2）' : ''
}

export interface CommonRow extends CommonMedicine {
  progress: string
  isDone: boolean
}

/** What is done stands last. */
export function commonRows(list: readonly CommonMedicine[]): CommonRow[] {
  const rows = list.map((entry) => ({
    ...entry,
    progress: progressText(entry),
    isDone: progressText(entry) === '（2/2）',
  }))
  return [...rows.filter(({ isDone }) => !isDone), ...rows.filter(({ isDone }) => isDone)]
}

/** How far a task has come whose full score is 10 points: 7 of them are 1.4 of 2 steps. */
export const stepsOf = (points: number | undefined, steps: number): number =>
  Math.round((steps * (Number(points) || 0) * 100) / 10) / 100

export type Band = 'red' | 'orange' | 'green'
export const bandOf = (score: number): Band => (score > 66.6 ? 'green' : score > 33.3 ? 'orange' : 'red')
