import type { LocationQuery, LocationQueryValue } from 'vue-router'
import type { Remind } from '@/contract/remind.ts'
import { dayOf } from '@/domain/days.ts'

/** What another screen hands over with the route. Everything may be missing. */
export interface Entry {
  /** first day */
  time: string
  takeUser: string
  /** what the form is filled from; only the first that is given counts */
  source: { remindId: string } | { medicineId: string } | { plan: Partial<Remind> } | undefined
  medicineName: string
  /** indicator that the reminder belongs to */
  frequency: string
  caseId: string
  /** opened for one case: neither another case nor another person belongs there */
  isCaseLocked: boolean
  /** the reminder is a stage of a treatment course that is being put together */
  stage?: StageEntry
}

export interface StageEntry {
  /** the stored course that it is added to; empty: a new one */
  courseId: string
  /** the stage that is changed; empty: another one is added */
  localId: string
}

const text = (value: LocationQueryValue | LocationQueryValue[] | undefined) => String([value].flat()[0] ?? '')

/** A list is taken as its text, as records keep it; any other field that isn't plain is left out. */
const plain = (value: unknown) =>
  Array.isArray(value) ? JSON.stringify(value) : typeof value === 'object' ? '' : value

function readPlan(params: string): Partial<Remind> {
  try {
    const plan: unknown = JSON.parse(params)
    if (typeof plan !== 'object' || plan === null || Array.isArray(plan)) return {}
    return Object.fromEntries(Object.entries(plan).map(([name, value]) => [name, plain(value)]))
  } catch {
    return {}
  }
}

function sourceOf({ remindId, id, params }: LocationQuery): Entry['source'] {
  if (text(remindId)) return { remindId: text(remindId) }
  if (text(id)) return { medicineId: text(id) }
  return text(params) ? { plan: readPlan(text(params)) } : undefined
}

export function readEntry(query: LocationQuery): Entry {
  const {
    time,
    takeUser,
    reminderName,
    remindTitle,
    qualitativeId,
    flagId,
    caseId,
    type,
    from,
    parentId,
    editLocalId,
    nfc,
  } = query
  return {
    // A tag holds the day on which it was written, and is touched on any other.
    time: text(nfc) === 'addReminder' ? '' : dayOf(text(time)),
    takeUser: text(takeUser),
    source: sourceOf(query),
    medicineName: text(remindTitle) || text(reminderName),
    frequency: text(qualitativeId) + text(flagId),
    caseId: text(caseId),
    isCaseLocked: text(type) === 'caseDetails',
    ...(text(from) === 'treatment' && { stage: { courseId: text(parentId), localId: text(editLocalId) } }),
  }
}
