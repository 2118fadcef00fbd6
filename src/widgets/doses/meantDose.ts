import { daySchedule } from '@/domain/daySchedule.ts'
import { addDays, dayOfDate, monthDayLabel } from '@/domain/days.ts'
import { makeupSlots } from '@/domain/doseClock.ts'
import { isNight, mayMeanNext } from '@/domain/doseWindow.ts'
import { personOf } from '@/domain/takerOf.ts'
import { escapeHtml } from '@/domain/text.ts'
import { $read } from '@/shell/backend/http.ts'
import { $modalOverlay } from '@/shell/popups/modalOverlay.ts'
import { now } from '@/shell/time/now.ts'
import * as tzAdapterState from '@/shell/time/tzAdapterState.ts'
import { accountId } from '@/shell/user/loginState.ts'
import type { DoseRow } from './doseDay.ts'
import { takerNow } from './takerNow.ts'

/**
 * What was tapped: the dose's own time; a button that names the dose; one that takes whatever is next. A question that
 * comes too often is tapped away unread: who taps the time itself is asked only where another day may be meant.
 */
export type Aim = 'time' | 'dose' | 'next'

export interface Meant {
  rows: readonly DoseRow[]
  day: string
  /** the user has answered a question about it */
  isAsked?: boolean
}

/**
 * Which doses a tap on these means, that are far ahead today: perhaps yesterday's, which were forgotten, or the user has
 * not looked which ones they are. Or they were due last night, and the user means those of the coming one. Undefined: none
 * of them.
 */
export async function findMeant(rows: readonly DoseRow[], today: string, aim: Aim): Promise<Meant | undefined> {
  const asTapped = { rows, day: today, isAsked: true }
  const [{ card, slot }] = rows as [DoseRow]
  const title = rows.length > 1 ? undefined : card.medicineName

  // Where it is another day than here, nobody is to wonder which one is meant.
  const place = today === dayOfDate(now()) ? '' : `${escapeHtml(personOf(card, accountId() ?? ''))}那里`
  if (mayMeanNext(slot.newTime, today, takerNow(card, today))) {
    const isSure = await $modalOverlay.confirm({
      title,
      message: `这是${place}今天凌晨 ${slot.newTime} 的药，不是今晚的。今晚的请过了零点再打卡。要给凌晨的补打卡吗？`,
      confirmButtonText: '凌晨吃了',
      cancelButtonText: '再想想',
      isUnhurried: true,
    })
    return isSure ? asTapped : undefined
  }
  const yesterday = addDays(today, -1)
  const isAfterMidnight = isNight(takerNow(card, today))
  // After midnight the next one is that of the evening, whatever is next on the new day.
  const open = await openOn(yesterday, rows, isAfterMidnight && aim === 'next')
  if (open?.length) {
    const why = isAfterMidnight
      ? `已经过了零点，今天是${monthDayLabel(today)}`
      : `昨天 ${open[0]!.slot.newTime} 的药还没打卡，今天的还没到时间`
    const answer = await $modalOverlay.choose({
      title,
      message: `${place}${why}。这次打卡是哪一次的药？`,
      confirmButtonText: `昨天 ${open[0]!.slot.newTime}`,
      otherButtonText: `今天 ${slot.newTime}`,
      isUnhurried: true,
    })
    if (answer === 'confirm') return { rows: open, day: yesterday, isAsked: true }
    return answer && asTapped
  }
  // Without an answer nobody knows about yesterday.
  if (aim === 'time' && open) return { rows, day: today }
  const isSure = await $modalOverlay.confirm({
    title,
    message: `这是${place}今天（${monthDayLabel(today)}）${slot.newTime} 的药，还没到时间。现在就吃吗？`,
    confirmButtonText: '现在吃',
    cancelButtonText: '再想想',
    isUnhurried: true,
  })
  return isSure ? asTapped : undefined
}

/**
 * The doses of another day that were missed and could be meant: the same ones, or the last of their reminders. Undefined
 * when they can't be read.
 */
async function openOn(day: string, rows: readonly DoseRow[], isLast: boolean): Promise<DoseRow[] | undefined> {
  const reminds = await $read(
    '/remind/getRemindClockList',
    { clockBeginDate: day, clockEndDate: day },
    { isUnseen: true },
  )
  if (!reminds) return undefined
  const missed = makeupSlots(daySchedule(reminds, day, tzAdapterState.getState()).cards)
  return rows.flatMap(({ card, slot, amount }) => {
    const own = missed.filter((other) => other.card.id === card.id)
    const same = isLast ? own.at(-1) : own.find((other) => other.slot.storedTime === slot.storedTime)
    return same ? { ...same, amount } : []
  })
}
