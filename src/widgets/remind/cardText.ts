import { isYes, sameId } from '@/contract/core.ts'
import type { Id } from '@/contract/core.ts'
import type { Remind } from '@/contract/remind.ts'
import { unitText } from '@/domain/amountText.ts'
import type { DayCard, ShownCard } from '@/domain/daySchedule.ts'
import { dayDiff, dayOf, dayOfDate } from '@/domain/days.ts'
import type { SlotStatus } from '@/domain/doseWindow.ts'
import { isOthers, others, personOf } from '@/domain/takerOf.ts'

/** What a card says about its reminder, for the account that looks at it. */

export interface MemberChip {
  name: string
  /** somebody else takes it */
  isOther: boolean
}

/** A card that another account shares says so before the name that it was given there: it must not pass for one's own. */
export function memberChip(card: Remind, loginUser: Id): MemberChip | undefined {
  const name = personOf(card, loginUser)
  if (isOthers(card, loginUser)) return { name: name === others ? '他人共享' : `他人共享 · ${name}`, isOther: true }
  return card.nickName ? { name, isOther: name !== '本人' } : undefined
}

/** That nothing is due any more, or for now. */
export function stateWord(card: ShownCard): string {
  if (card.isGone) return card.newTimes ? `改为 ${card.newTimes}` : '已取消'
  if (isYes(card.isCutOff)) return '已完成'
  if (card.isPauseToday !== '1') return ''
  return isYes(card.isAsNeed) ? '未服用' : '停服中'
}

export const stateText = (card: ShownCard): string => (stateWord(card) ? `(${stateWord(card)})` : '')

/** A medicine for those who listen: their own and their mother's must not sound alike. */
export function heardName(card: DayCard, loginUser: Id): string {
  const chip = memberChip(card, loginUser)
  return chip?.isOther ? `${card.medicineName}，${chip.name}` : card.medicineName
}

/** What a screen reader calls a dose: that it is late has more than its colour. */
export const doseName = (name: string, status?: SlotStatus): string => (status === 'late' ? `${name}，已过时间` : name)

/** "1片/次", or "1; 2片" where each take time has its own amount. */
export const doseText = (card: DayCard): string =>
  `${card.doseValue}${unitText(card.unit)}${card.doseValue.includes(';') ? '' : '/次'}`

/** Empty where there is nothing to say. */
export function remarkText({ remark = '', createBy }: DayCard, loginUser: Id, isPhone: boolean): string {
  const isFromOther = isPhone && createBy != null && !sameId(createBy, loginUser)
  return [isFromOther && '来自亲友', remark].filter(Boolean).join(' ')
}

/** Tells in the last days of a running reminder that it ends. */
export function expireBadgeText(card: DayCard, now: Date): string {
  const end = dayOf(card.remindTimeEnd)
  if (!end || [card.isPause, card.isCutOff, card.isAsNeed].some(isYes)) return ''
  const days = dayDiff(end, dayOfDate(now)) + 1
  if (days === 1) return '今天结束'
  return days > 1 && days <= 4 ? `${days}天内结束` : ''
}

/** Nothing is left to do on the card's day: it is paused, or every dose is taken. An ended one never counts. */
export function isDayDone(card: DayCard): boolean {
  if (card.isPauseToday === '1') return true
  const { takeTimeList } = card
  return (
    !isYes(card.isPause) &&
    !isYes(card.isCutOff) &&
    takeTimeList.length > 0 &&
    takeTimeList.every((slot) => slot.isSelect)
  )
}
