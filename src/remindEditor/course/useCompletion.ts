/*
 * Stores the drafted stages of a course as reminders and has their entries made in the phone. A
 * run first turns away an empty draft and asks about overlapping stages, then builds one course
 * body. An earlier save whose answer never came is settled before anything new is sent, so that
 * the same stages are not created twice. What was sent is remembered in the draft until its
 * outcome is known. Success clears the draft and ends with the notices that the user has to read;
 * a failure leaves the drafted stages in place.
 */
import { ref } from 'vue'
import type { CourseBody } from '@/contract/remind.ts'
import { escapeHtml } from '@/domain/text.ts'
import type { TreatmentStageRow } from '@/domain/treatmentStage.ts'
import { $modalOverlay } from '@/shell/popups/modalOverlay.ts'
import { removeEntries } from '@/shell/phoneEntries/entries.ts'
import type { Places } from '@/shell/phoneEntries/entries.ts'
import { remindHolder } from '@/shell/phoneEntries/wantedEntries.ts'
import { failureText, wantsToRepeat } from '@/shell/records/remindAttempts.ts'
import { createCourse, findCreated } from '@/shell/records/remindCreation.ts'
import type { Creation } from '@/shell/records/remindCreation.ts'
import { tellScreens } from '@/shell/state/tellScreens.ts'
import { ToastError, ToastSuccess } from '@/shell/toast/toast.ts'
import { resetTreatmentDraft } from '@/widgets/course/treatmentDraft.ts'
import { changedMeanwhile, lostStages } from '../save/texts.ts'
import { buildCourseParentParams, overlapOf } from './courseRules.ts'
import type { Course } from './useCourse.ts'

/** "完成": makes reminders of the stages that are still drafts, together with their entries in the phone. */
export function useCompletion({ courseId, draft, parentDetail, stages: rows }: Course) {
  const completing = ref(false)

  /** Resolves to whether they are stored. */
  async function onComplete(): Promise<boolean> {
    if (completing.value) return false
    if (!draft.stages.length) {
      ToastError('请至少添加一个阶段')
      return false
    }
    // The rows hold the stored stages too, so a drafted one is also compared with what the course
    // already has.
    const overlap = overlapOf(rows.value)
    if (overlap && !(await wantsOverlap(overlap))) return false
    completing.value = true
    // The array itself is kept, not a copy: comparing it with the draft's array after the save
    // tells whether the draft has got other stages in the meantime, which must not be cleared.
    const { stages } = draft
    // False means a failure that has already been shown. An empty list is truthy and counts as
    // success with nothing to read.
    const notices = await store().finally(() => (completing.value = false))
    if (!notices) return false
    ToastSuccess(courseId ? '阶段已添加' : '疗程已创建')
    tellScreens('reminders', 'chest')
    // Its user may have left, and begun another one.
    if (draft.stages === stages) resetStages()
    for (const notice of notices) await $modalOverlay.alert(notice, '请留意')
    return true
  }

  function bodyOfDraft(): CourseBody {
    // Copies, because the body may stay in the draft as the unanswered one: a field set later on a
    // drafted stage must not change what counts as sent.
    const stages = draft.stages.map(({ remind }) => ({ ...remind }))
    const { value: course } = parentDetail
    if (!course) return buildCourseParentParams(draft, { stages, spans: stages })
    const { remindTime, remindTimeEnd } = course
    // The span that the course has already takes part, so adding stages can only widen it. A
    // course from 01-01 to 01-10 that gets a stage from 01-11 to 01-20 runs from 01-01 to 01-20.
    const present = remindTime
      ? [
          {
            remindTime,
            remindTimeEnd: remindTimeEnd || remindTime,
            remindTimeTime: '00:00:00',
            remindTimeEndTime: '23:59:59',
          },
        ]
      : []
    return buildCourseParentParams(draft, { parentId: course.id, stages, spans: [...present, ...stages] })
  }

  /** Resolves to what the user has to read once they are stored. */
  async function store(): Promise<string[] | false> {
    const body = bodyOfDraft()
    // The body as text shows whether the draft was changed since the attempt that got no answer.
    const plain = JSON.stringify(body)
    // Read before the unanswered attempt is forgotten, since its phone entries are removed only
    // after the new save has succeeded.
    const unstored = draft.unanswered?.body.childRemindList ?? []
    if (draft.unanswered) {
      const { body: earlier, since, plain: sent } = draft.unanswered
      const found = await findCreated(earlier, since)
      // The earlier attempt did arrive, so nothing is sent again. If the draft differs from it by
      // now, the user is told, as those changes are not part of what was stored.
      if (found.outcome === 'created') return sent === plain ? [] : [changedMeanwhile]
      // Declining to repeat keeps the unanswered attempt in the draft, and the next run looks for
      // it again.
      if (found.outcome === 'unknown' && !(await wantsToRepeat())) return fail(found)
      draft.unanswered = undefined
    }

    const since = Date.now()
    // Drafts stand behind the stored stages in the rows: with two stored and one drafted,
    // slice(-1) gives the third. A length of 0 would give all rows, which the check for an empty
    // draft rules out.
    const names = rows.value
      .slice(-draft.stages.length)
      .map(({ stageNo, medicineName }) => `第${stageNo}阶段 ${escapeHtml(medicineName)}`)
    const { places, ...creation } = await createCourse(
      body,
      draft.stages.map(({ isLocal }) => isLocal),
      // The application may end before the answer is there.
      () => (draft.unanswered = { body, plain, since }),
    )
    // A known outcome, good or bad, settles the attempt. Only an unknown one stays for the next
    // run.
    if (creation.outcome !== 'unknown') draft.unanswered = undefined
    if (creation.outcome !== 'created') return fail(creation)
    // The phone would ring twice: for this save, and for the one before, of which nobody knew.
    void removeEntries(unstored.map((stage) => remindHolder({ ...stage, id: undefined })))
    // Names and places are matched by index, so both have to keep the order of the drafted stages.
    const silent = names.filter((_, index) => isSilent(places[index]))
    return silent.length ? [silentStages(silent, places)] : []
  }

  function resetStages(): void {
    // Taken before the reset and put back after it, so that the next stage of an existing course
    // starts with the same name, user and first day.
    const { name, takeUser, baseDate } = draft
    resetTreatmentDraft(draft)
    if (courseId) Object.assign(draft, { name, takeUser, baseDate })
  }

  function fail(creation: Creation): false {
    if (creation.outcome === 'unknown') ToastError(lostStages, 5000, 'toast-width')
    else if (creation.outcome === 'refused' && creation.msg) ToastError(failureText(creation))
    else ToastError(courseId ? '保存失败，请重试' : '创建失败，请重试')
    return false
  }

  return { completing, onComplete }
}

const wantsOverlap = ([first, second]: [TreatmentStageRow, TreatmentStageRow]): Promise<boolean> => {
  const stages = `第${first.stageNo}阶段和第${second.stageNo}阶段`
  const message = `${stages}都是「${escapeHtml(second.medicineName)}」，日期有重叠：重叠的日子里<b>两个阶段都会提醒</b>。`
  return $modalOverlay.confirm({ message, confirmButtonText: '仍然保存', cancelButtonText: '返回修改' })
}

/**
 * A place that is not mentioned counts as made, and so does a stage without any places.
 */
const isSilent = ({ calendar = 'made', local = 'made' }: Places = {}) => calendar !== 'made' || local !== 'made'

/**
 * The parts are joined as markup, so the names have to arrive escaped. A missing permission is
 * named once, however many stages it concerns.
 */
function silentStages(names: string[], places: Places[]): string {
  const isRefused = (place: keyof Places) => places.some((each) => each[place] === 'noPermission')
  const reasons = [
    isRefused('calendar') && '暂无日历权限，请前往设置开启权限！',
    isRefused('local') && '暂无应用通知权限，请前往设置开启权限！',
  ].filter(Boolean)
  return [`以下阶段已保存，但手机没有建立好提醒，<b>到点可能不会响</b>：`, ...names, ...reasons].join('<br>')
}
