import type { Id } from './core.ts'
import type { CourseBody, TreatmentCourse } from './remind.ts'

/** Treatment courses. A new one is made by "POST /remind/addRemind". */
export interface CourseEndpoints {
  /** Every course that the account sees, with its stages. */
  'GET /remind/getCourseRemindClockList': { data: TreatmentCourse[] }
  /** Refused with 8000 and "没有查看权限" where somebody shares no more than single stages. */
  'GET /remind/getCourseRemindDetail': { query: { parentId: Id }; data: TreatmentCourse }
  /** Changes name and span, and adds the stages to those that there are. */
  'POST /remind/addCourseStage': { body: CourseBody & { parentId: Id }; data: null }
  /** The course stays, also without any stage. */
  'POST /remind/deleteCourseStage': { body: { id: Id }; data: null }
  /** With all its stages. */
  'POST /remind/deleteCourseRemind': { body: { id: Id }; data: null }
}
