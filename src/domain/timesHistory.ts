import type { Remind, RemindTakeTime } from '@/contract/remind.ts'
import { dayNumber, secondNumber } from './days.ts'

const isMidnight = ({ createTime }: RemindTakeTime) => createTime.endsWith(' 00:00:00')

/**
 * The take times that a reminder has had, one after the other. A new reminder dates its first ones to the start of its first
 * day: where that was still to come when they were changed, they come last in the list, and never held.
 */
export function historyOf({ remindTakeTimeList }: Pick<Remind, 'remindTakeTimeList'>): RemindTakeTime[] {
  const entries = (remindTakeTimeList ?? []).filter(({ takeTime }) => takeTime)
  // The only one holds for every day.
  if (entries.length < 2) return entries
  const history = entries
    .filter(({ createTime }) => !Number.isNaN(dayNumber(createTime)))
    .sort((a, b) => secondNumber(a.createTime) - secondNumber(b.createTime))
  const [first, ...others] = history.filter(isMidnight)
  return first && first !== history[0] && !others.length ? history.filter((entry) => entry !== first) : history
}

/** The take times that a reminder has had, one after the other, without entries that changed none of them. */
export const timesHad = (remind: Remind): RemindTakeTime[] =>
  historyOf(remind).filter(({ takeTime }, at, entries) => takeTime !== entries[at - 1]?.takeTime)
