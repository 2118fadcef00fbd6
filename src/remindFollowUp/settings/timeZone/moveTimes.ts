import type { Id } from '@/contract/core.ts'
import type { Remind } from '@/contract/remind.ts'
import { $post, $read } from '@/shell/http.ts'
import { savedBy } from '@/shell/phone/storeIds.ts'
import { changeTakeTimes } from '@/shell/takeTimeHistory.ts'
import * as tzAdapterState from '@/shell/tzAdapterState.ts'
import { targetTimes } from './movedTimes.ts'

const quiet = { skipBizToast: true }

/** The whole record is written: the stock as it is now goes with it. */
async function store(remind: Remind, takeTime: string) {
  const medicine = remind.medicineId ? await $read('/medicine/findById', { id: remind.medicineId }, quiet) : undefined
  const { clockList: _doses, remindTakeTimeList: _times, remindPauseRecordList: _pauses, remindFeedbackList: _records, ...fields } = remind
  const { medicineCount = 0, medicineThreshold = 0 } = { ...remind, ...medicine }
  return savedBy($post('/remind/updateRemind', { ...fields, takeTime, oldCaseId: remind.caseId, medicineCount, medicineThreshold }))
}

/** Gives one reminder the times that the adapter wants it to have. Resolves to whether it has them. */
async function moveOne(remindId: Id): Promise<boolean> {
  const remind = await $read('/remind/findRemind', { remindId }, quiet)
  const state = tzAdapterState.getState()
  if (!remind || !state) return false
  const takeTime = targetTimes(state, remind)
  if (takeTime === remind.takeTime) return true
  return (await changeTakeTimes(remind, { takeTime, dose: remind.dose }, () => store(remind, takeTime))) === 'stored'
}

/** One after another. When two in a row fail, the rest would do no better. Resolves to the number of those that are left. */
export async function moveTimes(reminds: readonly Remind[]): Promise<number> {
  let [left, inARow] = [0, 0]
  for (const [place, { id }] of reminds.entries()) {
    inARow = (await moveOne(id)) ? 0 : inARow + 1
    if (inARow) left++
    if (inARow === 2) return left + reminds.length - place - 1
  }
  return left
}
