import { watch } from 'vue'
import { isSuccess } from '@/contract/core.ts'
import { $post } from '@/shell/backend/http.ts'
import { acknowledged } from '@/widgets/remind/newByOthers.ts'
import type { DayReminders } from './useDayReminders.ts'

/** Tells the backend which reminders, made for this user by another account, he has seen. */
export function useAcknowledge({ builds, remindList }: Pick<DayReminders, 'builds' | 'remindList'>) {
  const done = new Set<number>()

  async function acknowledge(): Promise<void> {
    const seen = remindList.value.filter(
      ({ id, userId, isCreateStatus }) => userId && String(isCreateStatus) === '0' && !done.has(id),
    )
    if (!seen.length) return
    acknowledged.value = new Set([...acknowledged.value, ...seen.map(({ id }) => id)])
    const { data } = await $post(
      '/remind/writeBack',
      seen.map(({ id }) => ({ id, isCreateStatus: '1' })),
    )
    if (isSuccess(data)) for (const { id } of seen) done.add(id)
  }

  /** Reads no list: it sends what was seen. What fails is told again with the next day that is shown. */
  const getSaveList = () => void acknowledge().catch(() => {})
  watch(builds, getSaveList)
  return { getSaveList }
}
