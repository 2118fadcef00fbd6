import { shallowReactive } from 'vue'
import type { Id, YesNo } from '@/contract/core.ts'
import type { CourseBody, RemindBody } from '@/contract/remind.ts'
import { onOtherPerson } from '@/shell/state/enterAccount.ts'

/**
 * Treatment courses that are being put together, over several screens, before anything is saved: a new one, and the
 * stages that are still to be added to stored ones. They live in memory for the run of the application, each course has
 * its own, and only the screens clear them. Templates may read them: they follow every change.
 */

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
  /** the login under which it was begun */
  login?: string | null
  /** Stages that were sent and not answered. `plain` tells whether they were changed since. */
  unanswered?: { body: CourseBody; plain: string; since: number }
}

const emptyDraft = (): CourseDraft =>
  shallowReactive({
    name: '',
    takeUser: { id: '', nickName: '' },
    baseDate: '',
    stages: shallowReactive<StageDraft[]>([]),
    unanswered: undefined,
  })

const drafts = new Map<string, CourseDraft>()
onOtherPerson(() => drafts.clear())

/** What is drafted for a stored course; without an id, the new one. */
export function treatmentDraft(courseId: Id = ''): CourseDraft {
  const key = String(courseId)
  const draft = drafts.get(key) ?? emptyDraft()
  drafts.set(key, draft)
  return draft
}

/** Empties a draft. Who shows it follows. */
export const resetTreatmentDraft = (draft: CourseDraft): void => void Object.assign(draft, emptyDraft())

const placeOf = ({ stages }: CourseDraft, id: string) => stages.findIndex(({ localId }) => localId === id)

export const findStage = (draft: CourseDraft, localId: string): StageDraft | undefined =>
  draft.stages[placeOf(draft, localId)]

/** Puts a stage in the place of another one; where there is none, the stage is added. */
export function putStage(draft: CourseDraft, stage: Omit<StageDraft, 'localId'>, localId = ''): void {
  const place = placeOf(draft, localId)
  if (place >= 0) draft.stages[place] = { ...stage, localId }
  else draft.stages.push({ ...stage, localId: `s_${Date.now()}_${++count}` })
}
let count = 0

export function removeStage(draft: CourseDraft, localId: string): void {
  const place = placeOf(draft, localId)
  if (place >= 0) draft.stages.splice(place, 1)
}
