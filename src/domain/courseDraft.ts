import type { Id, YesNo } from '@/contract/core.ts'
import type { CourseBody, RemindBody } from '@/contract/remind.ts'

/** A treatment course that is being put together: nothing of it is saved yet. */

/** A stage that is not saved yet. */
export interface StageDraft {
  localId: string
  /** what will be created */
  remind: RemindBody
  /** the phone itself is to remind of it, and not the server */
  isLocal: boolean
}

/** Who takes the medicines of a course. */
export interface CoursePerson {
  id: Id
  nickName: string
  avatar?: string
  isOneself?: YesNo
}

export interface CourseDraft {
  name: string
  takeUser: CoursePerson
  /** the day on which the course starts, and each stage unless it says otherwise */
  baseDate: string
  /** in the order in which they were added */
  stages: StageDraft[]
  /** Stages that were sent and not answered. `plain` tells whether they were changed since. */
  unanswered?: { body: CourseBody; plain: string; since: number }
}
