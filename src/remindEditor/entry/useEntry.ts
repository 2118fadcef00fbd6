import { isSuccess } from '@/contract/core.ts'
import type { Id } from '@/contract/core.ts'
import type { Remind } from '@/contract/remind.ts'
import { $get } from '@/shell/http.ts'
import { accountId } from '@/shell/loginState.ts'
import { settleReminds } from '@/shell/remindCreation.ts'
import { sessionFlags } from '@/shell/storage.ts'
import * as tzAdapterState from '@/shell/tzAdapterState.ts'
import type { CasesEditor } from '../editor/useCases.ts'
import type { MedicineEditor } from '../editor/useMedicine.ts'
import type { PlanEditor } from '../editor/usePlan.ts'
import type { RemindWaysEditor } from '../editor/useRemindWays.ts'
import type { TakeTimesEditor } from '../editor/useTakeTimes.ts'
import type { TakeUsersEditor } from '../editor/useTakeUsers.ts'
import { fillFromPlan } from '../form/prefill.ts'
import type { RemindForm } from '../form/remindForm.ts'
import { readTakeTimes } from '../form/takeTimes.ts'
import type { Entry } from './readEntry.ts'

interface Parts {
  ways: RemindWaysEditor
  plan: PlanEditor
  times: TakeTimesEditor
  takeUsers: TakeUsersEditor
  cases: CasesEditor
  medicine: MedicineEditor
}

/** Fills a fresh form from what the screen was opened with, and reads the lists that it chooses from. */
export function useEntry(form: RemindForm, { ways, plan, times, takeUsers, cases, medicine }: Parts) {
  let owner: Id | null = null

  async function begin(entry: Entry) {
    owner = accountId()
    times.readIsApp()
    form.reminderData.medicineName = entry.medicineName
    form.reminderData.frequency = entry.frequency
    if (entry.time) plan.setStart(entry.time)

    void settleReminds()
    void ways.getInitPushStatus()
    void medicine.loadChests()
    void cases.getCaseList()
    await Promise.all([takeUsers.getCurrentUser(), prefill(entry).then(takeUsers.reTakeUserList)])
    if (entry.caseId) await cases.linkCase(entry.caseId)
  }

  /** Resolves to the id of the person who takes the medicine. */
  async function prefill({ source, takeUser }: Pick<Entry, 'source' | 'takeUser'>): Promise<Id> {
    if (source && 'remindId' in source) {
      const remind = await findRemind(source.remindId)
      if (remind) return remind.takeUser
    } else if (source && 'medicineId' in source) {
      void medicine.findById(source.medicineId)
    } else if (source) {
      fillFromPlan(form, source.plan)
      ways.afterStartChange()
      if (source.plan.takeUser) return source.plan.takeUser
    }
    const isForChild = sessionFlags.get('selfRemindGuideAudience') === 'child'
    return takeUser || (isForChild ? (sessionFlags.get('onboardChildId') ?? '') : '')
  }

  /** An ended reminder begins anew today. How much is taken, on which days and until when has to be said again. */
  async function findRemind(remindId: Id): Promise<Remind | undefined> {
    const reply = await $get('/remind/findRemind', { remindId }).catch(() => undefined)
    const remind = isSuccess(reply) ? reply.data : undefined
    if (!remind) return undefined
    plan.setStart(form.today)
    const taken = readTakeTimes(tzAdapterState.displayTakeTimeString(remind.takeTime, remind.takeUser))
    if (taken.length) form.takeTimeList = taken
    if (remind.cases) cases.chooseCase(remind.cases)
    form.reminderData.medicineName = remind.medicineName
    if (remind.medicineId) void medicine.findById(remind.medicineId)
    return remind
  }

  /**
   * The user comes back from a screen that he opened from here: his form stays, and what he may have changed is read.
   * A case that he has made there is linked, and a medicine that he has chosen there taken over.
   */
  async function resume({ caseId, source }: Pick<Entry, 'caseId' | 'source'>) {
    if (owner !== accountId()) {
      owner = accountId()
      form.reminderData.medicineId = ''
      form.medicine = {}
      cases.clearCase()
    }
    void ways.getInitPushStatus()
    void medicine.loadChests()
    if (source) void prefill({ source, takeUser: '' })
    else void medicine.refreshChosen()
    void cases.getCaseList()
    await takeUsers.refreshTakeUserList()
    if (caseId) await cases.linkCase(caseId)
  }

  return { begin, resume }
}
