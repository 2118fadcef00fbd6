import { isYes } from '@/contract/core.ts'
import type { Medicine } from '@/contract/medicine.ts'
import type { Remind } from '@/contract/remind.ts'
import { allTaken } from '@/domain/doseClock.ts'
import type { DayCard } from '@/domain/daySchedule.ts'
import { dayDiff } from '@/domain/days.ts'
import { isStockEntered } from '@/domain/stockTip.ts'

/** Days on which the end of a course is worth a word. */
const lastDays = 3

/** Whole days until a reminder's last one; undefined where none is set, where it rests, or for a dose taken as needed. */
export function courseDaysLeft(
  { remindTimeEnd, isPause, isAsNeed }: Pick<Remind, 'remindTimeEnd' | 'isPause' | 'isAsNeed'>,
  today: string,
): number | undefined {
  const left = remindTimeEnd && !isYes(isPause) && !isYes(isAsNeed) ? dayDiff(remindTimeEnd, today) : NaN
  return Number.isNaN(left) ? undefined : left
}

/** Nothing more is to be taken of it. */
export function isFinished(card: DayCard, today: string): boolean {
  const left = courseDaysLeft(card, today)
  return isYes(card.isCutOff) || (left !== undefined && left <= 0 && card.takeTimeList.length > 0 && allTaken(card))
}

/** Whether the stock no longer holds one dose. A stock of 0 is one that nobody keeps. */
export function isLowStock(
  medicine: Pick<Medicine, 'medicineCount' | 'medicineThreshold'>,
  dose: Remind['dose'],
): boolean {
  const count = Number(medicine.medicineCount)
  const perTake = Number(String(dose).split(';')[0])
  return (count < 0 && isStockEntered(medicine)) || (count > 0 && perTake > 0 && count < perTake)
}

/** What is worth knowing about a medicine that was just taken, as one sentence; empty: nothing. */
export function clockFacts(card: DayCard, today: string, isLow: boolean): string {
  const name = card.medicineName || '这味药'
  if (isFinished(card, today)) return `${name}这一程完成了，真的很棒。`
  const left = courseDaysLeft(card, today)
  const facts = [
    isLow && `${name}余量不够了，有空补一点`,
    left === 0 && `${name}今天是最后一天`,
    left !== undefined && left > 0 && left <= lastDays && `${name}快结束了，还剩 ${left} 天`,
  ].filter(Boolean)
  return facts.length ? `${facts.join('，')}。` : ''
}
