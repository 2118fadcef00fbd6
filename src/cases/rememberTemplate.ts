import { computed, watch } from 'vue'
import type { ComputedRef } from 'vue'
import type { RouteLocationNormalizedLoaded } from 'vue-router'
import { caseTemplateOf } from '@/widgets/case/caseTemplates.ts'
import type { CaseTemplate } from '@/widgets/case/caseTemplates.ts'
import { caseModelFromRoute, saveCaseModel } from '@/widgets/case/caseViewPrefs.ts'
import type { ShownCase } from './useCase.ts'

/** The template of a screen that another one may have opened in the case's colours; the device remembers it for the case. */
export function rememberTemplate(
  { query }: RouteLocationNormalizedLoaded,
  record: ShownCase,
): ComputedRef<CaseTemplate> {
  const caseId = String(query.caseId || query.id || '')
  const given = caseModelFromRoute({ query }, undefined)
  const keep = (modelId: number | undefined) => {
    if (caseId && modelId !== undefined) saveCaseModel(caseId, modelId)
  }
  keep(given)
  watch(
    () => record.data?.modelId,
    (modelId) => keep(given ?? modelId),
  )
  return computed(() => caseTemplateOf(given ?? record.data?.modelId))
}
