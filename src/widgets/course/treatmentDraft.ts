import { shallowReactive } from 'vue'
import { isYes } from '@/contract/core.ts'
import type { Id } from '@/contract/core.ts'
import type { RemindBody } from '@/contract/remind.ts'
import type { TakeUser } from '@/contract/takeUser.ts'
import { dayOfDate } from '@/domain/days.ts'
import { stageDay, toStageRow as rowOf } from '@/domain/treatmentStage.ts'
import type { StageFields, TreatmentStageRow } from '@/domain/treatmentStage.ts'
import { onOtherPerson } from '@/shell/enterAccount.ts'
import { now } from '@/shell/now.ts'

export { monthDayLabel } from '@/domain/treatmentStage.ts'

/**
 * The treatment course that is being put together, over three screens, before anything is saved. It lives in memory
 * for the run of the application, and only the screens clear it. Templates may read it: they follow its changes.
 */

/** A stage that is not saved yet: what the editor will create, and what it needs to show the stage again. */
export interface TreatmentStageDraft extends RemindBody {
  _localId: string
  /** to be mirrored into the phone's calendar */
  _needCalendar?: boolean
  /** to be mirrored as local reminders */
  _needLocalRemind?: boolean
  /** take times as the editor shows them, in the device's time */
  _takeTimeList?: string[]
  /** codes of the selected weekdays, for alarms and for local reminders */
  _weekIdentityIds?: Id[]
  _weekRemindIds?: Id[]
  _isCriticalReminder?: boolean
  /** the frequency in words */
  _repeatName?: string
}
type NewStage = Omit<TreatmentStageDraft, '_localId'>

const emptyDraft = () => ({
  name: '',
  takeUser: { id: '' as Id, nickName: '', avatar: '', isOneself: '' },
  baseDate: '',
  /** in the order in which they were added */
  childReminds: shallowReactive<TreatmentStageDraft[]>([]),
  /** saved course that waits for the stages of the list */
  pendingParent: '',
})

const draft = shallowReactive(emptyDraft())

/** Today on this device, "YYYY-MM-DD". */
export const draftToday = (): string => dayOfDate(now())

export const getPlanName = (): string => draft.name
export function setPlanName(name?: string | null): void {
  draft.name = (name ?? '').trim().slice(0, 20)
}

/** `isOneself` is "1" for the user's own record. */
export const getPlanTakeUser = () => ({ ...draft.takeUser })
export function setPlanTakeUser(person?: Partial<TakeUser> | null): void {
  const { id, nickName, avatar, isOneself } = person ?? {}
  draft.takeUser = {
    id: id ?? '',
    nickName: nickName ?? '',
    avatar: avatar ?? '',
    isOneself: (isOneself ?? '') === '' ? '' : String(Number(isYes(isOneself))),
  }
}

/** The day on which the course starts. */
export const getPlanBaseDate = (): string => draft.baseDate
export function setPlanBaseDate(date?: string | null): void {
  draft.baseDate = stageDay(date)
}

const placeOf = (localId?: string | null): number =>
  localId ? draft.childReminds.findIndex(({ _localId }) => _localId === localId) : -1

/** The draft's own list. */
export const getChildReminds = (): TreatmentStageDraft[] => draft.childReminds

export const findChildRemind = (localId?: string | null): TreatmentStageDraft | null =>
  draft.childReminds[placeOf(localId)] ?? null

export function addChildRemind(stage: NewStage): TreatmentStageDraft[] {
  let localId: string
  do localId = `s_${Date.now()}_${Math.floor(Math.random() * 10_000)}`
  while (placeOf(localId) >= 0)
  draft.childReminds.push({ ...stage, _localId: localId })
  return draft.childReminds
}

/** Puts a stage in the place of another one; where that is gone, the stage is added. */
export function putChildRemind(localId: string | null | undefined, stage: NewStage): TreatmentStageDraft[] {
  const place = placeOf(localId)
  if (place < 0) return addChildRemind(stage)
  draft.childReminds[place] = { ...stage, _localId: localId! }
  return draft.childReminds
}

/** Overwrites some fields of a stage. */
export function patchChildRemind(
  localId: string | null | undefined,
  fields: Partial<NewStage>,
): TreatmentStageDraft | null {
  const place = placeOf(localId)
  const stage = draft.childReminds[place]
  return stage ? (draft.childReminds[place] = { ...stage, ...fields }) : null
}

export function removeChildRemind(localId?: string | null): TreatmentStageDraft[] {
  const place = placeOf(localId)
  if (place >= 0) draft.childReminds.splice(place, 1)
  return draft.childReminds
}

/** Whoever holds the list keeps its stages: the draft goes on with a new one. */
export function clearChildReminds(): void {
  draft.childReminds = emptyDraft().childReminds
}

export function lockPendingParent(courseId?: Id | null): void {
  draft.pendingParent = String(courseId ?? '')
}
export const getPendingParent = (): string => draft.pendingParent
export const unlockPendingParent = (): void => lockPendingParent()

export function resetTreatmentDraft(): void {
  Object.assign(draft, emptyDraft())
}
onOtherPerson(resetTreatmentDraft)

/** A stage, drafted or saved, as the course screen lists it. */
export const toStageRow = (stage: StageFields, index: number): TreatmentStageRow => rowOf(stage, index, draftToday())
