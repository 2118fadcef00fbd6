import type { LocationQuery } from 'vue-router'
import type { Id } from '@/contract/core.ts'
import { localStore } from '@/shell/state/storage.ts'

/** What this device remembers of a case: the view in which it opens, and the template last seen for it. */
type CaseView = 'course' | 'detail'
type PrefKey = 'caseDefaultView' | 'caseSkinModel'

function read(key: PrefKey): Record<string, unknown> {
  const stored: unknown = localStore.readJson(key)
  return typeof stored === 'object' && !Array.isArray(stored) ? (stored as Record<string, unknown>) : {}
}

const save = (key: PrefKey, caseId: Id, value: unknown) => localStore.writeJson(key, { ...read(key), [caseId]: value })

/** The value as a number, unless there is none or it holds no number. */
function asNumber(value: unknown): number | undefined {
  if (value == null || value === '') return undefined
  const number = Number(value)
  return Number.isNaN(number) ? undefined : number
}

export const readCaseView = (caseId: Id): CaseView =>
  read('caseDefaultView')[caseId] === 'course' ? 'course' : 'detail'

export const saveCaseView = (caseId: Id, view: CaseView | (string & {})): void =>
  save('caseDefaultView', caseId, view === 'course' ? 'course' : 'detail')

export const readCaseModel = <Fallback>(caseId: Id, fallback: Fallback): number | Fallback =>
  asNumber(read('caseSkinModel')[caseId]) ?? fallback

export const saveCaseModel = (caseId: Id, modelId: Id): void => save('caseSkinModel', caseId, Number(modelId))

/** The template that a route names, else the one last seen for its case. */
export function caseModelFromRoute<Fallback>(
  { query }: { query: LocationQuery },
  fallback: Fallback,
): number | Fallback {
  const caseId = String(query.caseId || query.id || '')
  return asNumber(query.modelId) ?? readCaseModel(caseId, fallback)
}

export const caseOpenRoute = (caseId: Id): { path: string; query: { id: Id } } => ({
  path: readCaseView(caseId) === 'course' ? '/caseCourse' : '/medicalRecordDetails',
  query: { id: caseId },
})
