import type { Remind, TreatmentCourse } from '@/contract/remind.ts'
import { dosesText } from '@/domain/amountText.ts'
import { isLongTerm } from '@/domain/remindTerms.ts'
import { monthDayLabel } from '@/domain/days.ts'
import { stageDay } from '@/domain/treatmentStage.ts'

/** A treatment course as its card tells it on a day. */
export interface CourseCard {
  /** 0: the course can't be opened */
  id: number
  name: string
  /** counted from 1 */
  stageIndex: number
  stageTotal: number
  stageDoseText: string
  /** "长期有效", or "3月5日结束" */
  endText: string
}

type Span = Partial<Pick<Remind, 'remindTime' | 'remindTimeEnd'>>

/** Without an end a span is its first day. */
function holds({ remindTime, remindTimeEnd }: Span, day: string): boolean {
  const start = stageDay(remindTime)
  return start !== '' && start <= day && day <= (stageDay(remindTimeEnd) || start)
}

/** The stage in force on a day: of several, the one that has begun last. */
function resolveCourseStage(stages: readonly Remind[], day: string) {
  const inOrder = stages
    .map((stage) => ({ stage, start: stageDay(stage.remindTime) }))
    .sort((a, b) => (a.start < b.start ? -1 : Number(a.start > b.start)))
  const latest = inOrder.reduce<(typeof inOrder)[number] | undefined>(
    (best, each) => (holds(each.stage, day) && !(best && best.start >= each.start) ? each : best),
    undefined,
  )
  return latest && { stage: latest.stage, index: inOrder.indexOf(latest) + 1 }
}

/** The courses that run on a day, in the order of the list. */
export function visibleCourseList(courses: readonly TreatmentCourse[], day: string, today = day): CourseCard[] {
  return courses.flatMap((course) => {
    const stages = course.childRemindList ?? []
    const current = holds(course, day) && resolveCourseStage(stages, day)
    if (!current) return []
    const { dose, unit } = current.stage
    const isLong = stages.some(({ remindTimeEnd, createTime, remindTime }) =>
      isLongTerm(stageDay(remindTimeEnd), stageDay(createTime) || stageDay(remindTime)),
    )
    return {
      id: course.id,
      name: course.medicineName,
      stageIndex: current.index,
      stageTotal: stages.length,
      stageDoseText: `每次${dosesText({ dose: String(dose ?? '') || '--', unit })}`,
      endText: isLong
        ? '长期有效'
        : `${monthDayLabel(stageDay(course.remindTimeEnd) || stageDay(course.remindTime), today)}结束`,
    }
  })
}
