import type { Id } from '@/contract/core.ts'
import type { Flag } from '@/contract/qualitative.ts'
import { localStore } from '@/shell/state/storage.ts'

/** The order in which the user has pinned the indicators of a case, kept on this device. */

const key = 'dsv_case_metric_pins_v1_'
type CaseId = Id | null | undefined

/** Until the user has pinned or unpinned one here, the indicators' own marks count. */
export function readPinnedIds(caseId: CaseId, indicators: readonly (Flag | null | undefined)[]): string[] {
  if (!localStore.hasOf(key, caseId ?? '')) return markedIds(indicators)
  const ids: unknown = localStore.readJsonOf(key, caseId ?? '')
  return Array.isArray(ids) ? ids.map(String) : []
}

export function savePinnedIds(caseId: CaseId, ids: readonly Id[] = []): void {
  localStore.writeJsonOf(key, caseId ?? '', ids.map(String))
}

const isMark = (mark: unknown) => mark === 1 || mark === true

function markedIds(indicators: readonly (Flag | null | undefined)[]): string[] {
  const place = ({ pinSort, topSort }: Flag) => {
    const sort = Number(pinSort ?? topSort)
    return Number.isNaN(sort) ? 9999 : sort
  }
  return indicators
    .filter((flag): flag is Flag => flag != null && [flag.isTop, flag.pinned, flag.topFlag].some(isMark))
    .sort((a, b) => place(a) - place(b))
    .map(({ id }) => String(id))
}
