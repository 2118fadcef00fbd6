import { isSuccess, isYes } from '@/contract/core.ts'
import type { Remind } from '@/contract/remind.ts'
import { mayChange, serverTime } from '@/domain/doseClock.ts'
import { dayOf } from '@/domain/days.ts'
import { $post } from '@/shell/backend/http.ts'
import { now } from '@/shell/time/now.ts'
import { removeEntries } from '@/shell/phoneEntries/entries.ts'
import { remindHolder } from '@/shell/phoneEntries/wantedEntries.ts'

/** reminders for which this run has asked already */
const asked = new Set<number>()

/** Notes the end of every reminder that is past its last day, once; the phone then forgets it. Nobody waits for it. */
export function recordStops(reminds: readonly Remind[], today: string): void {
  for (const remind of reminds) {
    const end = dayOf(remind.remindTimeEnd)
    const isOver = Boolean(end) && end < today && !isYes(remind.isCutOff) && !isYes(remind.isShare) && mayChange(remind)
    if (!isOver || asked.has(remind.id)) continue
    asked.add(remind.id)
    void recordStop(remind)
  }
}

async function recordStop(remind: Remind): Promise<void> {
  const response = await $post('/remindFeedback/addRemindFeedback', {
    remindId: remind.id,
    effectDesc: `已停服,${remind.id}`,
    effectStatus: '1',
    takePeriodStart: remind.createTime,
    takePeriodEnd: serverTime(now()),
    recordStatus: '0',
  }).catch(() => undefined)
  if (isSuccess(response?.data)) await removeEntries([remindHolder(remind)], { mayRestart: true })
  // Another try at the next opening.
  else asked.delete(remind.id)
}
