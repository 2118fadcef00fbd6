import { isSuccess } from '@/contract/core.ts'
import { $post } from '@/shell/http.ts'
import type { ShownCard } from '@/domain/daySchedule.ts'

/** Tells the backend which reminders, made for this user by another account, he has seen. */
export function useAcknowledge(cards: () => ShownCard[]) {
  const done = new Set<number>()

  async function getSaveList(): Promise<void> {
    const seen = cards().filter(({ id, userId, isCreateStatus }) => userId && String(isCreateStatus) === '0' && !done.has(id))
    if (!seen.length) return
    const reply = await $post('/remind/writeBack', seen.map(({ id }) => ({ id, isCreateStatus: '1' })))
    if (isSuccess(reply.data)) for (const { id } of seen) done.add(id)
  }

  // A failure costs nothing: the next showing tells it again.
  return { getSaveList: () => void getSaveList().catch(() => {}) }
}
