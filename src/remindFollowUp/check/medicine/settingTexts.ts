import type { Remind } from '@/contract/remind.ts'
import { repeatTime } from '@/domain/recurrence.ts'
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

const whole = (value: unknown) => Number.parseInt(String(value ?? ''), 10) || 0

export function settingRepeat({ executeFrequency, repeatFrequency, repeatWeekFrequency }: Remind): string {
  const [take, rest] = [whole(executeFrequency), whole(repeatFrequency)]
  if (take > 0) return `服${take}天停${rest}天`
  if (rest > 0) return rest === 1 ? '每隔一天' : `每隔${rest}天`
  if (!repeatWeekFrequency || repeatWeekFrequency === '[]') return '每天'
  const days = repeatTime.filter(({ value }) => repeatWeekFrequency.includes(value)).map(({ value }) => `周${value}`)
  return ['每周', ...days].join(' ')
}
