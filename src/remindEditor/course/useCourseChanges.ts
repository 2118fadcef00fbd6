/*
 * Renames a stored course, deletes its stages or the whole of it, and brings its dates back in
 * line with its stages. The dates of a course are sent along with it, so each update works out the
 * span anew from the stages that are to remain. Deletions ask first, share one flag that keeps a
 * second one from starting, and then clear the phone. When the answer to a deletion is in doubt,
 * the backend is read to see whether it happened.
 */
import { ref } from 'vue'
import { isSuccess, isYes, sameId } from '@/contract/core.ts'
import type { Id } from '@/contract/core.ts'
import type { Remind } from '@/contract/remind.ts'
import type { TreatmentStageRow } from '@/domain/treatmentStage.ts'
import { $get, $post, BizError, postInDoubt } from '@/shell/backend/http.ts'
import { $modalOverlay } from '@/shell/popups/modalOverlay.ts'
import { removeEntries } from '@/shell/phoneEntries/entries.ts'
import { isInOtherPhone, remindHolder } from '@/shell/phoneEntries/wantedEntries.ts'
import { isCarriedOut } from '@/shell/backend/isCarriedOut.ts'
import { tellScreens } from '@/shell/state/tellScreens.ts'
import { ToastError, ToastSuccess } from '@/shell/toast/toast.ts'
import { removeStage, resetTreatmentDraft } from '@/widgets/course/treatmentDraft.ts'
import { leftInOtherPhone } from '../save/texts.ts'
import { buildCourseParentParams, spanOf, spanText } from './courseRules.ts'
import type { Span } from './courseRules.ts'
import type { Course } from './useCourse.ts'

const agreed = (question: string, warning: string): Promise<boolean> =>
  $modalOverlay.confirm(`<p>${question}</p><p>${warning}</p>`, '提示')

/** Changes to a course that don't wait for its completion: its name, and what is deleted. */
export function useCourseChanges({ courseId, draft, parentDetail, stored, fetchCourseDetail }: Course) {
  const deleting = ref(false)
  // Set once the course is deleted, so that a later synchronisation doesn't send an update for it.
  let isDeleted = false

  /** The stages that wait to be completed are not sent: the phone would not remind of them. */
  const update = (name: string, spans: Span[]) =>
    $post('/remind/addCourseStage', { ...buildCourseParentParams({ ...draft, name }, { spans }), parentId: courseId })

  /** Resolves to whether the new name stands. Stages that are stored meanwhile take it along. */
  async function rename(name: string): Promise<boolean> {
    draft.name = name
    if (!courseId) return true
    // Without stored stages the course's own span is sent. An empty list would move its start to
    // the draft's first day and take away its end. This needs the detail to have been read.
    const spans = stored.value.length ? stored.value : [parentDetail.value!]
    // A lost connection becomes undefined and is handled like a refusal, with the general message.
    const response = await update(name, spans).catch(() => undefined)
    if (!isSuccess(response?.data)) {
      draft.name = parentDetail.value?.medicineName ?? ''
      ToastError(response?.data.msg || '修改失败，请重试')
      return false
    }
    // A new object, because a shallowRef does not notice a changed field.
    parentDetail.value = { ...parentDetail.value!, medicineName: name }
    tellScreens('reminders')
    return true
  }

  async function deleteStage({ id, remindId }: TreatmentStageRow): Promise<void> {
    if (deleting.value || !(await agreed('是否确认删除该条提醒?', '删除后，该条提醒全部记录将被删除'))) return
    // A row without a reminder id exists in the draft only, so there is nothing to delete in the
    // backend or the phone.
    if (remindId === null) {
      removeStage(draft, id)
      return ToastSuccess('已删除')
    }
    deleting.value = true
    await deleteStored(remindId).finally(() => (deleting.value = false))
  }

  async function deleteStored(id: Id): Promise<void> {
    // Looked up before the deletion: a reading replaces the stored list, and the phone entries can
    // be found only through the reminder.
    const remind = stored.value.find((stage) => sameId(stage.id, id))
    // If this reading fails, the old detail stays, the stage is still in it, and the deletion does
    // not count as done.
    const isGone = async () => {
      await fetchCourseDetail()
      return !stored.value.some((stage) => sameId(stage.id, id))
    }
    if (!remind || !(await isCarriedOut(postInDoubt('/remind/deleteCourseStage', { id }), isGone))) return
    tellScreens('reminders')
    ToastSuccess('删除成功')
    await followDeletion([remind])
    // The list may still contain the deleted stage, as it is reread only when in doubt. Sending
    // the rest shortens the course: of 01-01 to 01-10 and 01-11 to 01-20, deleting the second
    // leaves an end on 01-10.
    const rest = stored.value.filter((stage) => !sameId(stage.id, id))
    const response = await update(draft.name, rest).catch(() => undefined)
    // The stage is deleted in either case; a refused update of the course is reported, a lost
    // answer is not.
    if (response && !isSuccess(response.data)) ToastError(response.data.msg || '同步父疗程失败')
    await fetchCourseDetail()
  }

  /** Resolves to whether the course is gone. */
  async function deleteCourse(): Promise<boolean> {
    if (deleting.value || !(await agreed('是否确认删除该疗程?', '删除后，该疗程下全部提醒记录将被删除'))) return false
    deleting.value = true
    // Only the code 1004 proves that the course is gone. Any other failure, such as a lost
    // connection, counts as still there.
    const isGone = () =>
      $get('/remind/getCourseRemindDetail', { parentId: courseId }, { skipBizToast: true }).then(
        () => false,
        (error) => error instanceof BizError && String(error.bizCode) === '1004',
      )
    isDeleted = await isCarriedOut(
      postInDoubt('/remind/deleteCourseRemind', { id: courseId }),
      isGone,
      '删除失败',
    ).finally(() => (deleting.value = false))
    if (!isDeleted) return false
    tellScreens('reminders', 'chest')
    resetTreatmentDraft(draft)
    ToastSuccess('删除成功')
    // The stages come from the detail that was read and not from the draft, so they are still
    // known after its reset.
    await followDeletion(stored.value)
    return true
  }

  /** The course follows its stages, which may have been changed one by one. Nobody waits for it. */
  function syncParentIfTimeMismatch(): void {
    const { value: course } = parentDetail
    // Without stored stages there is nothing to follow, and a shared course is left as it is.
    if (!course || isDeleted || isYes(course.isShare) || !stored.value.length) return
    const span = spanOf(stored.value, '')
    // Compared in one form, so that 8:00 and 08:00:00 are no difference and cause no update.
    if (spanText(span) === spanText(course)) return
    update(draft.name, [span])
      .then(({ data }) => isSuccess(data) && tellScreens('reminders'))
      .catch(() => {})
  }

  return { deleting, rename, deleteStage, deleteCourse, syncParentIfTimeMismatch }
}

/** What the phones go on reminding of by themselves. */
async function followDeletion(reminds: Remind[]): Promise<void> {
  // Not waited for. Entries that another phone holds are the reason for the notice that follows.
  void removeEntries(reminds.map(remindHolder), { mayRestart: true })
  if (reminds.some((remind) => isInOtherPhone(remindHolder(remind)))) await $modalOverlay.alert(leftInOtherPhone)
}
