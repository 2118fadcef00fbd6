import type { Remind } from '@/contract/remind.ts'

type Repeat = Partial<Pick<Remind, 'executeFrequency' | 'repeatFrequency' | 'repeatWeekFrequency'>>

const isSet = (count: Remind['repeatFrequency']) => Number(count) > 0

/** "每周一、周三": a cycle comes before an interval, and that before weekdays. Some lines word the interval their own way. */
export function repeatText(
  { executeFrequency, repeatFrequency, repeatWeekFrequency }: Repeat,
  everyDay: string,
  interval = (rest: number) => (rest === 1 ? '每隔一天' : `每隔${rest}天`),
): string {
  if (isSet(executeFrequency)) return `服${executeFrequency}天停${repeatFrequency || 0}天`
  if (isSet(repeatFrequency)) return interval(Number(repeatFrequency))
  const weekdays = repeatWeekFrequency?.match(/[一二三四五六日]/g)?.map((name) => `周${name}`)
  return weekdays ? `每${weekdays.join('、')}` : everyDay
}

/** "每日2次" or "隔2天1次": how often, in the lines that tell the dose as well. */
export function frequencyText(remind: Repeat & Pick<Remind, 'takeTime'>): string {
  const times = (remind.takeTime ?? '').split(';').filter((time) => time.trim()).length || 1
  return repeatText(remind, `每日${times}次`, (rest) => `隔${rest}天1次`)
}
