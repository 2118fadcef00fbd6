import { ToastSuccess } from '@/shell/toast/toast.ts'
import * as tzAdapterState from '@/shell/time/tzAdapterState.ts'
import { putStage, treatmentDraft } from '@/widgets/course/treatmentDraft.ts'
import type { ReminderEditor } from '../editor/useReminderEditor.ts'
import type { StageEntry } from '../entry/readEntry.ts'
import { toRemindBody } from '../form/remindBody.ts'
import { isCounted } from '../form/remindForm.ts'

/** Puts the form among the stages of its course. Nothing is stored, and nothing goes into the phone, before the whole course is. */
export async function keepStage(
  { form, ways, medicine }: ReminderEditor,
  { courseId, localId }: StageEntry,
): Promise<true> {
  const toStored = (time: string) => tzAdapterState.stored(time, form.reminderData.takeUser)
  // The medicine's own id and date would pass for those of the stage.
  const {
    id: _id,
    createTime: _createTime,
    ...remind
  } = toRemindBody(form, { toStored, keepsThreshold: medicine.isChosenMedicine })
  // By the time the course is saved, doses may have been taken, and another stage may have counted the same medicine.
  if (!isCounted(remind.medicineCount, form.medicine.medicineCount)) remind.medicineCount = 0
  const isLocal = ways.rows.isLocalRemindDevice && ways.rows.isOfflineRemindActive && form.isOneselfRelation
  putStage(treatmentDraft(courseId), { remind, isLocal }, localId)
  ToastSuccess(localId ? '已更新疗程阶段' : '已加入疗程阶段')
  return true
}
