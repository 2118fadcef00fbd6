import type { Id } from '@/contract/core.ts'

/** Whether a member has an account of his own: records write its absence in several ways. */
export const isLinked = ({ userId }: { userId?: Id | null }): boolean =>
  !['', '0', 'undefined', 'null'].includes(String(userId ?? ''))
