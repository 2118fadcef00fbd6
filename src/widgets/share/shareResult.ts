import { sameId } from '@/contract/core.ts'
import type { Id } from '@/contract/core.ts'
import type { ShareChoice } from '@/shell/state/storage.ts'

const listOf = (data: unknown, key: 'successUserIds' | 'skippedUserIds'): Id[] => {
  const list = (data as Record<string, unknown> | null | undefined)?.[key]
  return Array.isArray(list) ? list : []
}

/**
 * Whom a reminder was shared with, and who sees it anyway since it is his own medication. `data` is the reply's.
 * Empty when the share reached nobody.
 */
export function shareResult(data: unknown, choices: readonly ShareChoice[]): string {
  const namesOf = (ids: Id[]) =>
    ids
      .map((id) => choices.find(({ userId }) => sameId(userId, id)))
      .map((choice) => choice?.name || choice?.nickName || choice?.userName || '成员')
      .join('、')
  const shared = namesOf(listOf(data, 'successUserIds'))
  const skipped = namesOf(listOf(data, 'skippedUserIds'))
  const skippedText = skipped && `${skipped} 已可以看到自己的用药，无需共享~`
  if (!shared) return skippedText
  return `已共享给 ${shared}${skippedText ? `；${skippedText}` : '~'}`
}
