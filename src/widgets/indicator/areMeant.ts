import { escapeHtml } from '@/domain/text.ts'
import { $modalOverlay } from '@/shell/popups/modalOverlay.ts'
import { impossibleValues } from './impossibleValues.ts'
import type { TypedValue } from './impossibleValues.ts'

/** Asks before numbers are stored that no body has: a slip would stay the newest value. Resolves to whether to store them. */
export async function areMeant(type: string | undefined, rows: readonly TypedValue[]): Promise<boolean> {
  const odd = impossibleValues(type, rows)
  if (!odd.length) return true
  return $modalOverlay.confirm({
    message: `${escapeHtml(odd.join('、'))}，这不像是测出来的数值。确定没有填错吗？`,
    confirmButtonText: '没有填错',
    cancelButtonText: '返回修改',
  })
}
