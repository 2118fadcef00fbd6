/*
 * Chooses between three starts by whether the entry has a stage and whether the course's draft
 * knows that stage's localId.
 */
import { today } from '@/shell/time/now.ts'
import { ToastError } from '@/shell/toast/toast.ts'
import * as tzAdapterState from '@/shell/time/tzAdapterState.ts'
import { findStage, treatmentDraft } from '@/widgets/course/treatmentDraft.ts'
import { recordForm } from '../form/recordForm.ts'
import { newRemindForm } from '../form/remindForm.ts'
import type { RemindForm } from '../form/remindForm.ts'
import type { Entry } from './readEntry.ts'

/** What a visit begins with: a fresh form, or a stage as it was left. */
export function initialForm({ stage }: Entry): RemindForm {
  if (!stage) return newRemindForm(today.value)
  const known = findStage(treatmentDraft(stage.courseId), stage.localId)
  if (known) {
    const { remind, isLocal } = known
    // The person's id goes along with the stored times, and recordForm gets them already converted
    // for display.
    const takeTime = tzAdapterState.displayTakeTimeString(remind.takeTime, remind.takeUser)
    return recordForm(remind, { kind: 'stage', today: today.value, takeTime, isLocal })
  }
  // An empty localId means a stage is being added, so finding none is normal; an id without a
  // match is reported and still gives an empty stage form.
  if (stage.localId) ToastError('阶段数据不存在')
  return newRemindForm(today.value, 'stage')
}
