import type { Id } from '@/contract/core.ts'
import type { Remind } from '@/contract/remind.ts'
import { movedAt, outOfStep, targetTimes, withSnapshots } from '@/domain/movedTimes.ts'
import { dayOfDate } from '@/domain/days.ts'
import { switchedOff } from '@/domain/tzAdapter.ts'
import type { Stay } from '@/domain/tzAdapter.ts'
import { $post, $read } from '../backend/http.ts'
import { accountId } from '../user/loginState.ts'
import { refreshWidgetCard } from '../phone/shellCalls.ts'
import { savedBy } from '../phoneEntries/storeIds.ts'
import { changeTakeTimes, readHistories, waitForUnseen } from './takeTimeHistory.ts'
import { tellScreens } from '../state/tellScreens.ts'
import { now } from '../time/now.ts'
import { serverNow } from '../time/serverClock.ts'
import * as tzAdapterState from '../time/tzAdapterState.ts'

/** Moves stored take times for a traveller, and back. The application may end in the middle: the next start goes on. */

const quiet = { skipBizToast: true }

/** The whole record is written: the stock as it is now goes with it. */
async function store(remind: Remind, takeTime: string) {
  const medicine = remind.medicineId ? await $read('/medicine/findById', { id: remind.medicineId }, quiet) : undefined
  const {
    clockList: _doses,
    remindTakeTimeList: _times,
    remindPauseRecordList: _pauses,
    remindFeedbackList: _records,
    ...fields
  } = remind
  const { medicineCount = 0, medicineThreshold = 0 } = { ...remind, ...medicine }
  return savedBy(
    $post('/remind/updateRemind', { ...fields, takeTime, oldCaseId: remind.caseId, medicineCount, medicineThreshold }),
  )
}

/** Gives one reminder the times that the adapter wants it to have. Resolves to whether it has them. */
async function moveOne(remindId: Id): Promise<boolean> {
  await waitForUnseen(remindId)
  const remind = await $read('/remind/findRemind', { remindId }, quiet)
  const state = tzAdapterState.getState()
  if (!remind || !state) return false
  const takeTime = targetTimes(state, remind)
  if (takeTime === remind.takeTime) return true
  return (await changeTakeTimes(remind, { takeTime, dose: remind.dose }, () => store(remind, takeTime))) === 'stored'
}

/** Keeps the times as they were set, before anything is moved: an answer may be lost. */
export function keepTimes(reminds: readonly Remind[]): void {
  const state = tzAdapterState.getState()
  if (state?.on) tzAdapterState.saveState(withSnapshots(state, reminds, accountId(), tzAdapterState.getDeltaMin()))
}

const homeSince = (applyTime: number): Stay => ({
  applyTime,
  applyDate: dayOfDate(new Date(applyTime)),
  zone: tzAdapterState.getDeltaMin(),
})

/** From when on doses go by the moved times. `begun`: when this phone has begun to move some. */
async function dateMove(begun?: number): Promise<void> {
  const reminds = await readHistories()
  if (reminds) keepTimes(reminds)
  const state = tzAdapterState.getState()
  if (!reminds || !state?.on || state.home) return
  const applyTime = movedAt(state, reminds, state.isRestoring ? begun : undefined)
  if (!applyTime) return
  if (state.isRestoring) return tzAdapterState.saveState({ ...state, home: homeSince(applyTime) })
  // Another phone may have done it some days ago.
  const applyDate = [state.applyDate, dayOfDate(new Date(applyTime))].sort()[0]
  tzAdapterState.saveState({ ...state, applyTime, applyDate })
}

/**
 * Gives these reminders the times that the adapter wants them to have, one after another. When two in a row fail, the rest
 * would do no better. Resolves to the number of those that are left.
 */
export async function moveTimes(reminds: readonly Remind[]): Promise<number> {
  keepTimes(reminds)
  tzAdapterState.saveState({ ...tzAdapterState.getState()!, isMoving: true })
  const behind = outOfStep(tzAdapterState.getState()!, reminds)
  const begun = behind.length ? serverNow().getTime() : undefined
  let [left, inARow] = [0, 0]
  for (const [place, { id }] of behind.entries()) {
    inARow = (await moveOne(id)) ? 0 : inARow + 1
    if (inARow) left++
    if (inARow === 2) {
      left += behind.length - place - 1
      break
    }
  }
  await dateMove(begun)
  tellScreens('reminders')
  refreshWidgetCard()
  return left
}

/** Every reminder has its times. */
export function endMove(): void {
  const { isMoving: _isMoving, ...state } = tzAdapterState.getState()!
  const home = state.home ?? homeSince(serverNow().getTime())
  tzAdapterState.saveState(state.isRestoring ? switchedOff(state, home) : state)
}

/** What the last run did not live to move. */
export async function goOnMoving(): Promise<void> {
  const reminds = await $read('/remind/getRemindList1', { clockDate: dayOfDate(now()) }, quiet)
  // Another account may have come meanwhile.
  if (reminds && tzAdapterState.getState()?.isMoving && !(await moveTimes(reminds))) endMove()
}
