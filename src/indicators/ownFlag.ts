import { sameId } from '@/contract/core.ts'
import type { Flag } from '@/contract/qualitative.ts'
import { isBlank } from '@/domain/indicators.ts'
import { accountId } from '@/shell/loginState.ts'

/** Somebody else's indicator, seen in a shared case: it can be read, and takes new values where the case allows it, no more. */
export const isOwnFlag = ({ createBy }: Partial<Flag>): boolean => isBlank(createBy) || createBy === 'admin' || sameId(createBy, accountId())
