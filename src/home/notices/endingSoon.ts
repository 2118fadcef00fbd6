import { isYes } from '@/contract/core.ts'
import type { Remind } from '@/contract/remind.ts'
import { dayDiff, dayOf } from '@/domain/days.ts'

type Ending = Pick<Remind, 'medicineName' | 'remindTimeEnd' | 'isPause' | 'isCutOff' | 'isAsNeed'>

/** The running reminders whose last day is today or one of the next three. A dose that was only noted down is none. */
export function endingSoon<One extends Ending>(reminds: readonly One[], today: string): One[] {
  return reminds.filter(({ remindTimeEnd, isPause, isCutOff, isAsNeed }) => {
    const end = dayOf(remindTimeEnd)
    const left = end ? dayDiff(end, today) : -1
    return left >= 0 && left <= 3 && ![isPause, isCutOff, isAsNeed].some(isYes)
  })
}

const longestName = 10
const cut = (name: string) => (name.length > longestName ? `${name.slice(0, longestName)}…` : name)

/** What is said of them: the first two names, and how many there are. */
export function endingWords(ending: readonly Ending[]): { names: string; tail: string } {
  const names = new Set(ending.map(({ medicineName }) => cut(medicineName?.trim() ?? '')).filter(Boolean))
  return {
    names: [...names].slice(0, 2).join('、'),
    tail: `等${ending.length > 1 ? `${ending.length}个` : ''}用药提醒将在三天内结束用药，请知晓`,
  }
}
