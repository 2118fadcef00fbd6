/*
 * Joins the stored course with what is drafted for it, and derives one list of rows and a summary
 * from both. A successful reading replaces the stored detail and sets the draft's name, user and
 * first day from it; the computed values follow, also when the day changes. A failed reading keeps
 * the detail that was there before, unless the backend says that the course is gone. Completion
 * and the other changes work on the object returned here, so they share its draft and detail.
 */
import { computed, shallowRef } from 'vue'
import { isSuccess } from '@/contract/core.ts'
import type { Remind, TreatmentCourse } from '@/contract/remind.ts'
import { dayOf } from '@/domain/days.ts'
import { toStageRow } from '@/domain/treatmentStage.ts'
import { $get, BizError, isNotThere } from '@/shell/backend/http.ts'
import type { Failure } from '@/shell/backend/useReading.ts'
import { today } from '@/shell/time/now.ts'
import { displayTakeTimeString } from '@/shell/time/tzAdapterState.ts'
import { ToastError } from '@/shell/toast/toast.ts'
import { HttpError } from '@/shell/backend/transport.ts'
import { treatmentDraft } from '@/widgets/course/treatmentDraft.ts'
import { summaryOf } from './courseRules.ts'

/**
 * One treatment course with its stages: those that are stored, and behind them those that are still to be. Without an id
 * it is the new one, and nothing of it is stored.
 */
export function useCourse(courseId: string) {
  const draft = treatmentDraft(courseId)
  const parentDetail = shallowRef<TreatmentCourse>()
  const hasFailed = shallowRef<Failure>(false)

  // Copied first, because sort works in place and would reorder the reply itself. A stage number
  // that is missing or can't be read counts as 0 and comes first.
  const stored = computed<Remind[]>(() =>
    [...(parentDetail.value?.childRemindList ?? [])].sort(
      (a, b) => (Number(a.stageNo) || 0) - (Number(b.stageNo) || 0),
    ),
  )
  // The index runs on from the stored stages into the drafted ones, and completion relies on the
  // drafts being last. The take time is turned into its display form on a copy only.
  const stages = computed(() => {
    const pending = draft.stages.map(({ remind, localId }) => ({ ...remind, _localId: localId }))
    return [...stored.value, ...pending].map((stage, index) => {
      const takeTime = displayTakeTimeString(stage.takeTime, stage.takeUser)
      return toStageRow({ ...stage, takeTime }, index, today.value)
    })
  })
  const summary = computed(() => summaryOf(stages.value, parentDetail.value, today.value))

  /** What is drafted for it begins with what is stored. */
  function applyCourseDetail(course: TreatmentCourse): void {
    // Each successful reading overwrites the name, user and first day of the draft, but not its
    // stages.
    const { medicineName, takeUser, nickName = '', isOneself, remindTime } = course
    parentDetail.value = course
    Object.assign(draft, {
      name: medicineName,
      takeUser: { id: takeUser, nickName, isOneself },
      baseDate: dayOf(remindTime) || today.value,
    })
  }

  async function fetchCourseDetail(): Promise<void> {
    hasFailed.value = false
    try {
      const reply = await $get('/remind/getCourseRemindDetail', { parentId: courseId }, { saysGone: true })
      if (isSuccess(reply) && reply.data) return applyCourseDetail(reply.data)
      tellFailure({ code: reply.code, msg: reply.msg })
    } catch (error) {
      // A course that is gone must not stay on screen, so its detail is dropped too. The return
      // keeps 'gone' from being overwritten by the last line.
      if (isNotThere(error)) {
        parentDetail.value = undefined
        hasFailed.value = 'gone'
        return
      }
      tellFailure(reasonOf(error))
    }
    // After a failed refresh the older detail is still usable, so the failure counts only where
    // nothing has been read yet.
    hasFailed.value = !parentDetail.value
  }

  /** In the words that the support asks for. */
  function tellFailure({ status, code, msg }: Reason): void {
    const text = `疗程详情失败 parentId=${courseId || '空'} status=${status ?? '-'} code=${code ?? '-'} msg=${msg || '无'}`
    console.error(text)
    ToastError(text, 8000, 'toast-width')
  }

  return { courseId, draft, parentDetail, hasFailed, stored, stages, summary, fetchCourseDetail }
}
export type Course = ReturnType<typeof useCourse>

interface Reason {
  status?: number
  code?: string | number
  msg?: string
}

/**
 * Three sources: a refusal by the backend has its own code and message, an HTTP error has a status
 * and perhaps a body with either, and anything else leaves just its message. The empty object lets
 * the destructuring work without a response.
 */
function reasonOf(error: unknown): Reason {
  if (error instanceof BizError) return { code: error.bizCode, msg: error.bizMsg }
  const { status, data } = (error instanceof HttpError && error.response) || {}
  const body = (data ?? {}) as { code?: string | number; msg?: string; message?: string }
  return { status, code: body.code, msg: body.msg || body.message || (error as Error).message }
}
