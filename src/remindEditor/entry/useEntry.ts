import { sameId } from '@/contract/core.ts'
import type { Id } from '@/contract/core.ts'
import type { Remind } from '@/contract/remind.ts'
import { $read } from '@/shell/backend/http.ts'
import { accountId } from '@/shell/user/loginState.ts'
import { sessionFlags } from '@/shell/state/storage.ts'
import * as tzAdapterState from '@/shell/time/tzAdapterState.ts'
import { treatmentDraft } from '@/widgets/course/treatmentDraft.ts'
import type { ReminderEditor } from '../editor/useReminderEditor.ts'
import { readFrequency } from '../form/frequency.ts'
import { fillFromPlan } from '../form/prefill.ts'
import { readTakeTimes } from '../form/takeTimes.ts'
import type { Entry, StageEntry } from './readEntry.ts'

/** Fills a fresh form from what the screen was opened with, and reads the lists that it chooses from. */
export function useEntry({ form, changes, ways, plan, times, takeUsers, cases, chests, medicine }: ReminderEditor) {
  let owner: Id | null = null

  async function begin(entry: Entry) {
    owner = accountId()
    times.readIsApp()
    if (entry.medicineName) form.reminderData.medicineName = entry.medicineName
    if (entry.frequency) form.reminderData.frequency = entry.frequency
    if (entry.stage) takePerson(entry.stage)
    // What a stage was about when it was put together has gone on since.
    void medicine.refreshChosen()
    if (entry.time) plan.setStart(entry.time)

    void ways.getInitPushStatus()
    void chests.load()
    void cases.getCaseList()
    await Promise.all([takeUsers.getCurrentUser(), prefill(entry).then(takeUsers.reTakeUserList)])
    if (entry.caseId) await linkCase(entry.caseId)
  }

  /** The course knows its person, also while the members can't be read. */
  function takePerson({ courseId }: StageEntry) {
    const { takeUser } = treatmentDraft(courseId)
    if (takeUser.id) takeUsers.setTakeUser(takeUser)
  }

  /** Links the case, and chooses the person it is about where he is among the members. A stage stays with its own. */
  async function linkCase(id: Id) {
    const found = await $read('/case/caseDetail', { id })
    if (!found || (form.kind === 'stage' && found.nickName !== form.takeUserName)) return
    const member = takeUsers.userListData.find(({ nickName }) => nickName === found.nickName)
    changes.fillIn(() => {
      if (member) takeUsers.setTakeUser(member)
      cases.chooseCase(found)
    })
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

  async function findRemind(remindId: Id): Promise<Remind | undefined> {
    const remind = await $read('/remind/findRemind', { remindId })
    if (!remind) return undefined
    changes.fillIn(() => beginAnew(remind))
    if (remind.medicineId) void medicine.findById(remind.medicineId)
    return remind
  }

  /** An ended reminder begins anew today, on the same days. How much is taken and until when has to be said again. */
  function beginAnew(remind: Remind): void {
    const { repeatTime, ...cycle } = readFrequency(remind)
    Object.assign(form.reminderData, cycle)
    form.repeatTime = repeatTime
    plan.setStart(form.today)
    ways.afterStartChange()
    const taken = readTakeTimes(tzAdapterState.displayTakeTimeString(remind.takeTime, remind.takeUser))
    if (taken.length) form.takeTimeList = taken
    if (remind.cases) cases.chooseCase(remind.cases)
    form.reminderData.medicineName = remind.medicineName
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
    void chests.load()
    const isKnown = source && 'medicineId' in source && sameId(source.medicineId, form.reminderData.medicineId)
    if (source && !isKnown) void prefill({ source, takeUser: '' })
    else void medicine.refreshChosen()
    void cases.getCaseList()
    await takeUsers.refreshTakeUserList()
    if (caseId) await linkCase(caseId)
  }

  return { begin, resume }
}
