import { computed, reactive, ref, shallowRef, watch } from 'vue'
import { sameId } from '@/contract/core.ts'
import type { Id } from '@/contract/core.ts'
import { logCase } from '@/shell/records/activityLog.ts'
import { $read, postInDoubt } from '@/shell/backend/http.ts'
import { isCarriedOut } from '@/shell/backend/isCarriedOut.ts'
import { tellScreens } from '@/shell/state/tellScreens.ts'
import { ToastSuccess } from '@/shell/toast/toast.ts'
import { buildMetricCards } from '@/widgets/case/metricCards.ts'
import type { MetricCard } from '@/widgets/case/metricCards.ts'
import { readPinnedIds, savePinnedIds } from '@/widgets/case/pinnedOrderStore.ts'
import type { ShownCase } from '../useCase.ts'

/** What somebody without the right to change the indicators of a case is told. */
export const noMetricRight = '非本人诊籍无权限添加指标'

/** The indicators that are bound to a case, as cards in the order that the user has given them on this device. */
export function useCaseMetrics(caseId: Id, record: ShownCase) {
  const flags = computed(() => (record.data?.flagList ?? []).filter(Boolean))
  const pinIds = shallowRef<string[]>([])
  // Another screen of the case may have changed them since.
  watch(flags, (all) => (pinIds.value = readPinnedIds(caseId, all)), { immediate: true })
  const cards = computed(() => buildMetricCards(flags.value, pinIds.value))

  function savePins(ids: string[]): void {
    savePinnedIds(caseId, ids)
    pinIds.value = ids
  }

  function togglePin({ id, pinned }: MetricCard): void {
    const others = pinIds.value.filter((other) => !sameId(other, id))
    savePins(pinned ? others : [String(id), ...others])
  }

  /** Up by -1, down by 1. */
  function movePin({ id }: MetricCard, step: -1 | 1): void {
    const from = pinIds.value.indexOf(String(id))
    const to = from + step
    if (from < 0 || to < 0 || to >= pinIds.value.length) return
    const ids = pinIds.value.filter((_, at) => at !== from)
    ids.splice(to, 0, String(id))
    savePins(ids)
  }

  const isUnbinding = ref(false)

  /** Takes an indicator out of the case; it stays among the user's own. True once that is stored. */
  async function unbind({ id, name }: MetricCard): Promise<boolean> {
    if (isUnbinding.value) return false
    isUnbinding.value = true
    const isGone = async () => {
      const stored = await $read('/case/caseDetail', { id: caseId })
      return Boolean(stored) && !stored!.flagList.some((flag) => sameId(flag?.id, id))
    }
    const isDone = await isCarriedOut(postInDoubt('/case/deleteFlag', [{ caseId, flagId: id }]), isGone, '解除绑定失败')
    isUnbinding.value = false
    if (!isDone) return false
    record.show((shown) => ({ ...shown, flagList: shown.flagList.filter((flag) => !sameId(flag?.id, id)) }))
    if (pinIds.value.includes(String(id))) savePins(pinIds.value.filter((other) => !sameId(other, id)))
    ToastSuccess('解除绑定成功')
    logCase(caseId, 'indicatorUnbound', { text: name })
    tellScreens('cases')
    return true
  }

  return reactive({ cards, togglePin, movePin, unbind, isUnbinding })
}
export type CaseMetrics = ReturnType<typeof useCaseMetrics>
