import { isYes } from '@/contract/core.ts'
import type { Remind } from '@/contract/remind.ts'
import { dayNumber, dayOf } from '@/domain/days.ts'
import { lastDay } from '@/domain/dueDays.ts'

/** What the list of all reminders says about one. */

/** The day since which nothing is taken any more: ended, paused, or over. Undefined while it is. */
export function stoppedSince(remind: Remind, today: string): string | undefined {
  const { isCutOff, isPause, remindTimeEnd } = remind
  if (isYes(isCutOff)) return lastDay(remind) ?? ''
  const pause = isYes(isPause)
    ? (remind.remindPauseRecordList?.at(-1) as { startTime?: string; createTime: string } | undefined)
    : undefined
  if (pause) return dayOf(pause.startTime || pause.createTime)
  return dayNumber(remindTimeEnd) < dayNumber(today) ? dayOf(remindTimeEnd) : undefined
}

export const beganOn = ({ remindTime, createTime }: Remind): string => dayOf(remindTime) || dayOf(createTime)

export const dotted = (day: string): string => day.replaceAll('-', '.')

export interface RecordGroup {
  /** "2025年3月" */
  title: string
  reminds: Remind[]
}

/** The reminders under the months in which they began, in the order in which these come up. */
export function groupedRecords(reminds: readonly Remind[]): RecordGroup[] {
  const groups = new Map<string, Remind[]>()
  for (const remind of reminds) {
    const [year, month] = beganOn(remind).split('-')
    const title = year ? `${year}年${Number(month)}月` : '未知时间'
    const group = groups.get(title)
    if (group) group.push(remind)
    else groups.set(title, [remind])
  }
  return [...groups].map(([title, members]) => ({ title, reminds: members }))
}
