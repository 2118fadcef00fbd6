import { isSuccess, isYes } from '@/contract/core.ts'
import type { Remind } from '@/contract/remind.ts'
import { dayOf } from '@/domain/days.ts'
import { isSameDose, serverTime } from '@/domain/doseClock.ts'
import { postUnseen } from '@/shell/backend/http.ts'
import { buildUpdatePayload } from '@/shell/records/updatePayload.ts'
import { now } from '@/shell/time/now.ts'
import { finishLater } from './unfinishedDose.ts'

/** Who has just taken it is not asked for the minute. */
const justNow = 5 * 60_000

/**
 * Ticks off a dose that was recorded outside any plan. The backend does so by itself, but perhaps hours later, and until
 * then the dose would look as if it were still to be taken.
 */
export async function tickAsNeeded({ id: remindId, remindTime, takeTime, dose }: Remind, takenAt: Date): Promise<void> {
  const body = { remindId, clockDate: dayOf(remindTime), clockTime: takeTime.slice(0, 5) }
  const createTime = serverTime(takenAt)
  const ticked = await postUnseen('/remind/clockIn', { ...body, dose }, { count: 0 })
  if (!isSuccess(ticked?.data)) return finishLater({ ...body, amount: dose, createTime })
  if (now().getTime() - takenAt.getTime() < justNow) return
  // Whoever waits for the next one counts from when it was taken, and not from when it was written down.
  const reply = (await postUnseen('/remindFeedback/getRemindDetails', { remindId }))?.data
  const clock = isSuccess(reply) ? reply.data.clockList?.find((each) => isSameDose(each, body)) : undefined
  if (clock && clock.createTime !== createTime) await postUnseen('/remind/updateClock', { id: clock.id, createTime })
}

/** The backend would tick off by itself, at its next hour, what was taken back: from now on only a hand does. */
export async function leaveOpen(remind: Remind): Promise<void> {
  if (isYes(remind.isAuto)) await postUnseen('/remind/updateRemind', { ...buildUpdatePayload(remind), isAuto: 0 })
}
