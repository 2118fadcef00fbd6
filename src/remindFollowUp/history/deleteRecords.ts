import { isSuccess, isYes } from '@/contract/core.ts'
import type { Remind } from '@/contract/remind.ts'
import { $post } from '@/shell/backend/http.ts'
import type { PostResponse } from '@/shell/backend/http.ts'
import { $modalOverlay } from '@/shell/popups/modalOverlay.ts'
import { removeEntries } from '@/shell/phoneEntries/entries.ts'
import { remindHolder } from '@/shell/phoneEntries/wantedEntries.ts'
import { tellScreens } from '@/shell/state/tellScreens.ts'
import { ToastSuccess } from '@/shell/toast/toast.ts'
import { tellLeftovers } from '@/widgets/doses/tellLeftovers.ts'

/** Any other failure has been told centrally. */
async function isDone(request: Promise<PostResponse<unknown>>): Promise<boolean> {
  const reply = (await request.catch(() => undefined))?.data
  if (reply && !isSuccess(reply)) ToastSuccess(reply.msg || '删除失败，请重试')
  return isSuccess(reply)
}

export const agreesToDelete = (): Promise<boolean> =>
  $modalOverlay.confirm('<p>是否确认删除该提醒?</p><p>删除后，该提醒全部记录将被删除</p>')

/**
 * Deletes reminders. One that somebody else shares goes on for him: the user leaves it. Resolves to those of which the backend
 * says that they are gone; without an answer others may be as well.
 */
export async function deleteRecords(reminds: readonly Remind[]): Promise<Remind[]> {
  const own = reminds.filter(({ isShare }) => !isYes(isShare))
  if (
    own.length &&
    !(await isDone(
      $post(
        '/remind/batchDeleteRemind',
        own.map(({ id }) => ({ id })),
      ),
    ))
  )
    return []
  const gone = [...own]
  for (const remind of reminds) {
    if (own.includes(remind)) continue
    if (!(await isDone($post('/remind/share/user/exit', { remindId: remind.id })))) break
    gone.push(remind)
  }
  return gone
}

/** The phone must not ring for what was deleted. */
export function forgetRecords(gone: readonly Remind[]): void {
  if (!gone.length) return
  tellScreens('reminders', 'chest')
  void removeEntries(gone.filter(({ isShare }) => !isYes(isShare)).map(remindHolder), { mayRestart: true })
  void tellLeftovers(gone)
}
