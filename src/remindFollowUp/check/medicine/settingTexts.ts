/*
 * Puts a reminder's times and repeat rule into short display texts. Both time texts share timesOf,
 * which drops empty parts, so a reminder without times gets the words for "not set".
 */
import type { Remind } from '@/contract/remind.ts'
import { repeatOf } from '@/domain/repeat.ts'
import { repeatText } from '@/domain/repeatText.ts'
import { displayTakeTimeString } from '@/shell/time/tzAdapterState.ts'

/** How a reminder is set, in the words of the self-check. */

export const nameOf = ({ medicineName }: Remind): string => medicineName || '未命名用药'

/** As they were set, also abroad. */
const timesOf = ({ takeTime, takeUser }: Remind) => displayTakeTimeString(takeTime, takeUser).split(';').filter(Boolean)

/** "08:00 等3次" */
export function diagTime(remind: Remind): string {
  const times = timesOf(remind)
  return times.length > 1 ? `${times[0]} 等${times.length}次` : (times[0] ?? '未设置时间')
}

export const settingTimes = (remind: Remind): string => timesOf(remind).join('、') || '未设置'

export function settingRepeat(remind: Remind): string {
  const { weekdays } = repeatOf(remind)
  // Chosen weekdays win over the general text: 一 and 三 would give "每周 周一 周三".
  return weekdays.length ? ['每周', ...weekdays.map((name) => `周${name}`)].join(' ') : repeatText(remind, '每天')
}
