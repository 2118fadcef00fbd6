import { isYes } from '@/contract/core.ts'
import type { PhoneModel } from '@/contract/native.ts'
import type { Remind } from '@/contract/remind.ts'
import { dayDiff, minuteOfDay } from '@/domain/days.ts'
import { canBeLocal, isReminding, localIdList, remindWaysOf } from '@/domain/remindPhone.ts'
import { repeatOf } from '@/domain/repeat.ts'

/** What a traveller should know before the take times of these reminders are moved. */

/** No journey is longer, in days: until then the last evening of a plan matters. */
const longestJourney = 90

const namesOf = (reminds: readonly Remind[]) => {
  const names = [...new Set(reminds.map(({ medicineName }) => `「${medicineName}」`))]
  return names.slice(0, 3).join('、') + (names.length > 3 ? `等 ${names.length} 种药` : '')
}

/**
 * Reminders that come on the wrong day: the server keeps their days, but pushes a dose whose moved time lies beyond midnight
 * a day early or late. Where they come every day, that shows on the last one alone.
 */
export function pushedOnOtherDays(
  reminds: readonly Remind[],
  timesOf: (remind: Remind) => string,
  minutes: number,
  today: string,
): Remind[] {
  const isPushed = (remind: Remind) => {
    const ways = remindWaysOf(remind)
    const isByPush = ways.includes('3') && !ways.includes('2') && !localIdList(remind.localhostId).length
    return isByPush && isReminding(remind, today)
  }
  const hasDaysOff = (remind: Remind) => {
    const { restDays, weekdays } = repeatOf(remind)
    return restDays > 0 || weekdays.length > 0
  }
  const endsSoon = ({ remindTimeEnd = '' }: Remind) => dayDiff(remindTimeEnd, today) <= longestJourney
  const isBeyond = (time: string) => Math.floor((minuteOfDay(time) + minutes) / 1440) !== 0
  return reminds.filter(
    (remind) =>
      isPushed(remind) &&
      (hasDaysOff(remind) || endsSoon(remind)) &&
      timesOf(remind).split(';').filter(Boolean).some(isBeyond),
  )
}

/** The phone's own entries keep the day, where the plan allows them: a calendar knows no days of rest after several of taking. */
export function otherDaysTexts(reminds: readonly Remind[], shell: PhoneModel | null): string[] {
  const isEntered = (remind: Remind) => !isYes(remind.isSmart) && repeatOf(remind).takeDays === 1
  const able = reminds.filter(isEntered)
  const others = reminds.filter((remind) => !isEntered(remind))
  const ways = shell !== 'Android' && able.every(canBeLocal) ? '日历提醒或本地提醒' : '日历提醒'
  return [
    ...(able.length ? [`${namesOf(able)}的推送会差一天，建议改用${ways}。`] : []),
    ...(others.length ? [`${namesOf(others)}的推送会差一天，请自己留意日期。`] : []),
  ]
}
