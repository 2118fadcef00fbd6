import { isYes, sameId } from '@/contract/core.ts'
import type { Remind } from '@/contract/remind.ts'
import { dayDiff, dayOf } from '@/domain/days.ts'
import { firstOf } from '@/domain/text.ts'

type State = 'isPause' | 'isCutOff' | 'isAsNeed'
type Ending = Pick<Remind, 'medicineName' | 'takeUser' | 'remindTime' | 'remindTimeEnd' | State>

/** A dose that was only noted down is no plan. */
const isRunning = ({ isPause, isCutOff, isAsNeed }: Ending) => ![isPause, isCutOff, isAsNeed].some(isYes)

/** Whether the same person goes on with the medicine by the next day, as from one stage of a course to the next. */
function goesOn({ medicineName, takeUser, remindTimeEnd }: Ending, reminds: readonly Ending[]): boolean {
  const end = dayOf(remindTimeEnd)
  return reminds.some((other) => {
    const isSame = other.medicineName === medicineName && sameId(other.takeUser, takeUser) && isRunning(other)
    return isSame && dayDiff(dayOf(other.remindTime), end) === 1
  })
}

/** The running reminders whose last day is today or one of the next three, and after which nobody goes on. */
export function endingSoon<One extends Ending>(reminds: readonly One[], today: string): One[] {
  return reminds.filter((remind) => {
    const end = dayOf(remind.remindTimeEnd)
    const left = end ? dayDiff(end, today) : -1
    return left >= 0 && left <= 3 && isRunning(remind) && !goesOn(remind, reminds)
  })
}

const longestName = 10
const cut = (name: string) => (name.length > longestName ? `${firstOf(name, longestName)}…` : name)

/** What is said of them: the first two names, and how many there are. */
export function endingWords(ending: readonly Ending[]): { names: string; tail: string } {
  const names = new Set(ending.map(({ medicineName }) => cut(medicineName?.trim() ?? '')).filter(Boolean))
  return {
    names: [...names].slice(0, 2).join('、'),
    tail: `等${ending.length > 1 ? `${ending.length}个` : ''}用药提醒将在三天内结束用药，请知晓`,
  }
}
