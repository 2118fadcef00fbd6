import { shallowRef } from 'vue'
import { sameId } from '@/contract/core.ts'
import type { Remind } from '@/contract/remind.ts'
import { onOtherPerson } from '@/shell/state/enterAccount.ts'
import { accountId } from '@/shell/user/loginState.ts'

/** Plans of which the backend has been told that the user has seen them: from then on it no longer calls them new. */
export const acknowledged = shallowRef<ReadonlySet<number>>(new Set())
onOtherPerson(() => (acknowledged.value = new Set()))

/**
 * Another account has made this plan for the user, and he has not seen it before this run. Whoever may add plans need not be
 * the one whom he takes him for: their cards say so.
 */
export const isNewByOther = ({ id, userId, createBy, isCreateStatus }: Remind): boolean =>
  (acknowledged.value.has(id) || (Boolean(userId) && String(isCreateStatus) === '0')) && !sameId(createBy, accountId())
