import { sameId } from '@/contract/core.ts'
import type { Id } from '@/contract/core.ts'
import type { Flag } from '@/contract/qualitative.ts'
import { indicatorName, unitsOf } from '@/domain/indicators.ts'
import { escapeHtml } from '@/domain/text.ts'
import { $modalOverlay } from '@/shell/popups/modalOverlay.ts'

/**
 * Indicators of one template share its units, and stored values are not converted: 62 kg would read as 62 斤. Asks whoever
 * has such values, here or in another indicator. `flagId` is the one that is changed.
 */
export async function mayChangeUnits(flags: readonly Flag[], templateId: Id, flagId?: Id): Promise<boolean> {
  const tracked = flags.filter(({ qualitative }) => sameId(qualitative?.id, templateId))
  const others = tracked.filter(({ id }) => !sameId(id, flagId))
  const hasValues = tracked.some(({ qualitative }) =>
    qualitative.fieldList.some((field) => unitsOf([field]) && field.fieldValList?.length),
  )
  if (!others.length && !hasValues) return true
  const names = others.map((flag) => `“${escapeHtml(indicatorName(flag))}”`).join('、')
  const shared = names && `${names}用的是同一个单位，也会一起改变，`
  return $modalOverlay.confirm(`${shared}已有的数值不会换算${shared ? '' : '，只会改用新的单位显示'}。是否继续？`)
}
