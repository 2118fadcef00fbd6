import type { Remind } from '@/contract/remind.ts'
import { repeatOf, type RepeatFields } from './repeat.ts'

/** "每周一、周三". Some lines word the interval their own way. */
export function repeatText(
  remind: RepeatFields,
  everyDay: string,
  interval = (rest: number) => (rest === 1 ? '每隔一天' : `每隔${rest}天`),
): string {
  const { takeDays, restDays, weekdays } = repeatOf(remind)
  if (takeDays > 1) return `服${takeDays}天停${restDays}天`
  if (restDays) return interval(restDays)
  return weekdays.length ? `每${weekdays.map((name) => `周${name}`).join('、')}` : everyDay
}

/** "每日2次" or "隔2天1次": how often, in the lines that tell the dose as well. */
export function frequencyText(remind: RepeatFields & Pick<Remind, 'takeTime'>): string {
  const times = (remind.takeTime ?? '').split(';').filter((time) => time.trim()).length || 1
  return repeatText(remind, `每日${times}次`, (rest) => `隔${rest}天1次`)
}
