import { effectScope, shallowReactive, watch } from 'vue'
import type { Id } from '@/contract/core.ts'
import type { CourseDraft, StageDraft } from '@/domain/courseDraft.ts'
import { onOtherPerson } from '@/shell/state/enterAccount.ts'
import { localStore } from '@/shell/state/storage.ts'

/**
 * Treatment courses that are being put together, over several screens, before anything is saved: a new one, and the
 * stages that are still to be added to stored ones. Each course has its own, and only the screens clear them. They live as
 * long as the application runs; one that was sent and never answered outlives it, else it would be made twice. Templates may
 * read them: they follow every change.
 */

const emptyDraft = ({ stages = [], ...known }: Partial<CourseDraft> = {}): CourseDraft =>
  shallowReactive({
    name: '',
    takeUser: { id: '', nickName: '' },
    baseDate: '',
    unanswered: undefined,
    ...known,
    stages: shallowReactive<StageDraft[]>(stages),
  })

const drafts = new Map<string, CourseDraft>()
onOtherPerson(() => drafts.clear())

/** What is drafted for a stored course; without an id, the new one. */
export function treatmentDraft(courseId: Id = ''): CourseDraft {
  const key = String(courseId)
  const known = drafts.get(key)
  if (known) return known
  const sent = localStore.readJson('courseDrafts')?.[key]
  const draft = emptyDraft(sent?.unanswered && sent)
  drafts.set(key, draft)
  // No screen may take its end along.
  effectScope(true).run(() =>
    watch(
      () => JSON.stringify(draft),
      // One that belonged to another person is written no more.
      () => drafts.get(key) === draft && keep(key, draft),
      { flush: 'sync' },
    ),
  )
  return draft
}

function keep(key: string, draft: CourseDraft): void {
  const { [key]: _before, ...others } = localStore.readJson('courseDrafts') ?? {}
  const kept = draft.unanswered ? { ...others, [key]: draft } : others
  if (Object.keys(kept).length) localStore.writeJson('courseDrafts', kept)
  else localStore.remove('courseDrafts')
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
