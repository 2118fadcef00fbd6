import { sameId } from '@/contract/core.ts'
import type { Id } from '@/contract/core.ts'
import type { Flag } from '@/contract/qualitative.ts'
import { indicatorName } from '@/domain/indicators.ts'
import { $modalOverlay } from '@/shell/popups/modalOverlay.ts'

/**
 * Indicators of one template share its units: another unit for one would stand beside the values of all. Asks whoever has
 * others of it. `flagId` is the indicator that is changed.
 */
export async function mayChangeUnits(flags: readonly Flag[], templateId: Id, flagId?: Id): Promise<boolean> {
  const others = flags.filter(({ id, qualitative }) => sameId(qualitative?.id, templateId) && !sameId(id, flagId))
  if (!others.length) return true
  const names = others.map((flag) => `“${indicatorName(flag)}”`).join('、')
  const message = `${names}用的是同一个单位，也会一起改变，已有的数值不会换算。是否继续？`
  return $modalOverlay.confirm(message)
}
