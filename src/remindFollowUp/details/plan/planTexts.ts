import { isYes } from '@/contract/core.ts'
import type { Remind } from '@/contract/remind.ts'
import { dayDosesText } from '@/domain/amountText.ts'
import { dayNumber, dayOf } from '@/domain/days.ts'
import { isToCome } from '@/domain/plans.ts'
import { remindWays } from '@/domain/remindPhone.ts'
import { frequencyText, repeatText } from '@/domain/repeatText.ts'

/** How a reminder tells its state and its plan in words. Records hold lists as texts and days of rest as text or number. */

export interface Status {
  text: string
  look: 'is-good' | 'is-warning' | 'ended'
}

/** A single dose that was noted down: nobody is to take it daily. */
const asNeeded = '按需用药'

/** The last day of a plan still belongs to it. */
export function remindStatus(remind: Remind, today: string): Status {
  const { isPause, isCutOff, isAsNeed, remindTimeEnd } = remind
  if (isYes(isAsNeed)) return { text: asNeeded, look: 'ended' }
  if (isYes(isPause)) return { text: '已暂停', look: 'is-warning' }
  if (isYes(isCutOff)) return { text: '已停服', look: 'ended' }
  if (dayNumber(remindTimeEnd) < dayNumber(today)) return { text: '已结束', look: 'ended' }
  if (isToCome(remind, today)) return { text: '待开始', look: 'ended' }
  return { text: '正在服用', look: 'is-good' }
}

export function cyclePlanText(remind: Remind): string {
  if (!remind.takeTime && !remind.remindTime && !remind.createTime) return ''
  return isYes(remind.isAsNeed) ? '' : repeatText(remind, '每天')
}

/** "3月5日–6月1日", with its year where that is not clear. */
export function courseRangeText({ remindTime, createTime, remindTimeEnd }: Remind, today: string): string {
  const start = dayOf(remindTime) || dayOf(createTime)
  if (!start) return ''
  const end = dayOf(remindTimeEnd)
  const yearOf = (day: string) => day.slice(0, 4)
  const crossesYears = Boolean(end) && yearOf(end) !== yearOf(start)
  const write = (day: string, withYear: boolean) => {
    const [year = '', month, date] = day.split('-')
    return `${withYear ? `${year.slice(2)}年` : ''}${Number(month)}月${Number(date)}日`
  }
  const from = write(start, crossesYears || yearOf(start) !== yearOf(today))
  return end ? `${from}–${write(end, crossesYears)}` : `${from}起`
}

/**
 * How much is taken how often, and below it when, and whether that is so at present. `takeTime` are the take times by the
 * phone's clock; without any, both are empty.
 */
export function planParts(remind: Remind, takeTime = remind.takeTime): { main: string; sub: string } {
  if (!takeTime?.replace(/[;\s]/g, '')) return { main: '', sub: '' }
  const doses = dayDosesText({ ...remind, takeTime })
  if (isYes(remind.isAsNeed)) return { main: [asNeeded, doses].filter(Boolean).join(' · '), sub: '' }
  const { takeTimeName, isPause, isCutOff, remindTimeEnd } = remind
  const state = isYes(isPause) ? '已暂停' : isYes(isCutOff) ? '已停服' : remindTimeEnd ? '' : '长期服用'
  return {
    main: [frequencyText(remind), doses].filter(Boolean).join(' · '),
    sub: [takeTimeName, state].filter(Boolean).join(' · '),
  }
}

/** By the record alone: whoever reads this may hold another phone than the one that reminds. */
export function remindWayText({ remindWay, localhostId, isSmart }: Remind): string {
  const names = { 1: '闹钟', 2: '日历', 3: localhostId && !isYes(isSmart) ? '本地提醒' : 'App 推送' }
  const ways = String(remindWay ?? '').split(/[, ]+/)
  const chosen = remindWays.filter((way) => ways.includes(way)).map((way) => names[way])
  return chosen.join('、') || '不设提醒'
}
