import { isYes } from '@/contract/core.ts'
import type { Remind } from '@/contract/remind.ts'

/** Whether this account may change a reminder: its own, or one shared with the right to edit. */
export const canEditRemind = (remind: Partial<Pick<Remind, 'isShare' | 'isEdit'>>): boolean =>
  !isYes(remind.isShare) || isYes(remind.isEdit)
