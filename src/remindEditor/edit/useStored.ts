import { isYes, sameId } from '@/contract/core.ts'
import type { Remind } from '@/contract/remind.ts'
import { framePainted } from '@/shell/screen/framePainted.ts'
import { $read } from '@/shell/backend/http.ts'
import { beginHistory } from '@/shell/records/takeTimeHistory.ts'
import type { ReminderEditor } from '../editor/useReminderEditor.ts'
import { waysForRecord } from '../form/remindWays.ts'
import { readStock } from './readStock.ts'

/** Reads what belongs to a stored reminder beside its own record. The form stands without it. */
export function useStored({ form, changes, ways, times, cases }: ReminderEditor, remind: Remind) {
  async function readSurroundings(): Promise<void> {
    times.readIsApp()
    cases.caseName = remind.cases?.caseName ?? ''
    // Even to ask takes a slow phone a while: the form shows first.
    await framePainted()
    void cases.getCaseList()
    void readPerson()
    void readMedicine()
    void beginHistory(remind)
  }

  /** The person stays the one for whom the reminder was made. */
  async function readPerson(): Promise<void> {
    const members = await $read('/remind/takeUserList')
    const member = members?.find(({ id }) => sameId(id, remind.takeUser))
    if (!member) return
    form.takeUserName = member.nickName || form.takeUserName
    if (form.isOneselfRelation === isYes(member.isOneself)) return
    form.isOneselfRelation = isYes(member.isOneself)
    form.reminderMode = waysForRecord(ways.conditions)
  }

  async function readMedicine(): Promise<void> {
    const medicine = remind.medicineId ? await $read('/medicine/findById', { id: remind.medicineId }) : undefined
    if (medicine) changes.fillIn(() => readStock(form, medicine))
  }

  return { readSurroundings, readMedicine }
}
