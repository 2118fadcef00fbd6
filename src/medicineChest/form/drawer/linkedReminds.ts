import { isYes, sameId } from '@/contract/core.ts'
import type { Id } from '@/contract/core.ts'
import type { Remind } from '@/contract/remind.ts'
import { dayDosesText } from '@/domain/amountText.ts'
import { isPlan, isToCome } from '@/domain/plans.ts'
import { frequencyText } from '@/domain/repeatText.ts'

/** A reminder for the medicine in the drawer, as its row reads. */
export interface LinkedRemind {
  id: number
  status: '服用中' | '待开始' | '已暂停' | '已停服'
  /** "每日2次 · 每次1片" */
  plan: string
  /** "早餐后 · 妈妈", or empty */
  whose: string
}

/**
 * The reminders for a medicine, ended ones too, but no doses that were taken as needed. Those that run come first. Their
 * take times are those of the phone's clock.
 */
export function linkedReminds(medicineId: Id, reminds: readonly Remind[], today: string): LinkedRemind[] {
  const rows = reminds
    .filter((remind) => sameId(remind.medicineId, medicineId) && !isYes(remind.isAsNeed))
    .map((remind) => ({
      id: remind.id,
      status: statusOf(remind, today),
      plan: planText(remind),
      whose: whoseText(remind),
    }))
  const isRunning = ({ status }: LinkedRemind) => status === '服用中'
  return [...rows.filter(isRunning), ...rows.filter((row) => !isRunning(row))]
}

function statusOf(remind: Remind, today: string): LinkedRemind['status'] {
  if (!isPlan(remind, today)) return '已停服'
  if (isYes(remind.isPause)) return '已暂停'
  return isToCome(remind, today) ? '待开始' : '服用中'
}

const planText = (remind: Remind): string => [frequencyText(remind), dayDosesText(remind)].filter(Boolean).join(' · ')

const whoseText = ({ takeTimeName, nickName }: Remind): string =>
  [takeTimeName, nickName === '本人' ? '' : nickName].filter(Boolean).join(' · ')
