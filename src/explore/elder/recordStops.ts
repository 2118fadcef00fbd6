import { isSuccess, isYes } from '@/contract/core.ts'
import type { Remind } from '@/contract/remind.ts'
import { dayOf, dayOfDate, minuteOfDay } from '@/domain/days.ts'
import { canEditRemind } from '@/domain/remindRights.ts'
import { postUnseen } from '@/shell/backend/http.ts'
import { removeEntries } from '@/shell/phoneEntries/entries.ts'
import { remindHolder } from '@/shell/phoneEntries/wantedEntries.ts'
import { serverNow } from '@/shell/time/serverClock.ts'
import { isDoseWaiting } from '@/widgets/doses/useDoseRecords.ts'

/** reminders that this run has recorded, or is about to */
const asked = new Set<number>()
let earlier: Promise<unknown> = Promise.resolve()

const isOver = (remind: Remind, today: string): boolean => {
  const end = dayOf(remind.remindTimeEnd)
  // On a phone whose date is ahead, plans that still run would be ended for good, on every phone.
  const isPast = Boolean(end) && end < today && end < dayOfDate(serverNow())
  return isPast && !isYes(remind.isCutOff) && !isYes(remind.isShare) && canEditRemind(remind)
}

/**
 * Notes the end of every reminder that is past its last day, once; the phone then forgets it. Nobody waits for it, and
 * there may be hundreds: one follows the other, and each lets a dose that is being ticked off pass.
 */
export function recordStops(reminds: readonly Remind[], today: string): void {
  for (const remind of reminds) {
    if (!isOver(remind, today) || asked.has(remind.id)) continue
    asked.add(remind.id)
    earlier = earlier.then(async () => {
      await letDosesPass()
      // Another try at the next opening.
      if (!(await recordStop(remind, today).catch(() => false))) asked.delete(remind.id)
    })
  }
}

async function letDosesPass(): Promise<void> {
  while (isDoseWaiting()) await new Promise((resolve) => setTimeout(resolve, 200))
}

/** The last moment of the plan: what was due after the end that is recorded vanishes from its day. */
function endOf({ remindTimeEnd, remindTimeEndTime }: Remind): string {
  const time = Number.isNaN(minuteOfDay(remindTimeEndTime)) ? '23:59' : remindTimeEndTime!.split(':', 2).join(':')
  return `${dayOf(remindTimeEnd)} ${time}:00`
}

async function recordStop(known: Remind, today: string): Promise<boolean> {
  // Its turn may come late: a plan that was prolonged meanwhile would fall silent.
  const details = (await postUnseen('/remindFeedback/getRemindDetails', { remindId: known.id }))?.data
  if (!isSuccess(details)) return false
  const remind = { ...known, ...details.data.remind }
  if (!isOver(remind, today)) return false
  await letDosesPass()
  const response = await postUnseen('/remindFeedback/addRemindFeedback', {
    remindId: remind.id,
    effectDesc: `已停服,${remind.id}`,
    effectStatus: '1',
    takePeriodStart: remind.createTime,
    takePeriodEnd: endOf(remind),
    recordStatus: '0',
  })
  if (!isSuccess(response?.data)) return false
  await removeEntries([remindHolder(remind)], { mayRestart: true })
  return true
}
