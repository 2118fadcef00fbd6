import { isSuccess } from '@/contract/core.ts'
import { isSameDose } from '@/domain/doseClock.ts'
import { isNotThere, postSilently } from '@/shell/backend/http.ts'
import { now } from '@/shell/time/now.ts'
import { localStore } from '@/shell/state/storage.ts'
import type { UnfinishedDose } from '@/shell/state/storage.ts'
import { tellScreens } from '@/shell/state/tellScreens.ts'

/**
 * To change the amount of a dose, it is taken back and clocked in again. If the application ends in between, or the
 * network does, the dose would look open, and its user might take it twice: it is written down first, and made good later.
 */

/** What was sent before the application ended may still be on its way to the backend. */
const lastArrival = 10_000

/** changes that are under way */
let changes = 0

interface Outcome {
  isChanged: boolean
  /** the backend holds the dose: nothing is left to make good */
  isTakenStill: boolean
}

/** Resolves whether the amount is another one now. */
export async function whileUnfinished(
  dose: Omit<UnfinishedDose, 'at'>,
  change: () => Promise<Outcome>,
): Promise<boolean> {
  const at = now().getTime()
  localStore.writeJson('unfinishedDose', { ...dose, at })
  changes++
  try {
    const { isChanged, isTakenStill } = await change()
    // By now another dose may be the one that is being changed.
    if (isTakenStill && localStore.readJson('unfinishedDose')?.at === at) localStore.remove('unfinishedDose')
    return isChanged
  } finally {
    changes--
  }
}

/** The same of a dose that was taken, but whose tick was not answered. */
export function finishLater(dose: Omit<UnfinishedDose, 'at'>): void {
  // The backend ticks this one off by itself in the end, and not the one that waits already.
  if (!localStore.readJson('unfinishedDose')) localStore.writeJson('unfinishedDose', { ...dose, at: now().getTime() })
}

/** Resolves true when a dose was clocked in again, which the screen then reads. Nobody has asked for it: it fails unseen. */
export async function finishDose(): Promise<boolean> {
  const dose = localStore.readJson('unfinishedDose')
  if (!dose || changes) return false
  const early = dose.at + lastArrival - now().getTime()
  if (early > 0) await new Promise((resolve) => window.setTimeout(resolve, Math.min(early, lastArrival)))
  if (changes || localStore.readJson('unfinishedDose')?.at !== dose.at) return false
  changes++
  try {
    return await clockInAgain(dose)
  } catch (error) {
    // Nobody here can make it good any more.
    if (isNotThere(error)) localStore.remove('unfinishedDose')
    return false
  } finally {
    changes--
  }
}

async function clockInAgain({ remindId, clockDate, clockTime, amount, createTime }: UnfinishedDose): Promise<boolean> {
  const body = { remindId, clockDate, clockTime }
  const findClock = async () => {
    const { data: reply } = await postSilently('/remindFeedback/getRemindDetails', { remindId })
    const clocks = isSuccess(reply) ? reply.data.clockList : undefined
    return clocks && (clocks.find((clock) => isSameDose(clock, body)) ?? null)
  }
  let clock = await findClock()
  if (clock === undefined) return false
  if (clock === null) {
    const { data: reply } = await postSilently('/remind/clockIn', { ...body, dose: amount }, {})
    if (!isSuccess(reply)) return false
    clock = await findClock()
  }
  if (clock && clock.createTime !== createTime) await postSilently('/remind/updateClock', { id: clock.id, createTime })
  localStore.remove('unfinishedDose')
  tellScreens('reminders')
  return true
}
