import type { Id } from '@/contract/core.ts'
import { canFollow, timesBeforeMove } from '@/domain/movedTimes.ts'
import { escapeHtml } from '@/domain/text.ts'
import { userInScope } from '@/domain/tzAdapter.ts'
import { $modalOverlay } from '@/shell/popups/modalOverlay.ts'
import { readHistories } from '@/shell/records/takeTimeHistory.ts'
import { ToastError } from '@/shell/toast/toast.ts'
import { deltaText } from './travelMembers.ts'

/**
 * The user's tablet, or the phone of whoever travels with him, may have moved some of these reminders already: a second
 * time would take them to hours at which nobody takes anything. Resolves to their own times by id, as far as he knows of
 * it. Undefined: nothing may be moved.
 */
export async function askMovedBefore(minutes: number, users: string[]): Promise<Record<string, string> | undefined> {
  const reminds = await readHistories()
  if (!reminds) {
    ToastError('调整失败，请检查网络后重试')
    return undefined
  }
  const moved = reminds
    .filter((remind) => canFollow(remind) && userInScope({ users }, remind.takeUser))
    .flatMap((remind) => {
      const own = timesBeforeMove(remind, minutes)
      return own ? [{ ...remind, own }] : []
    })
  const [first] = moved
  if (!first) return {}
  const others = moved.length > 1 ? `等 ${moved.length} 条提醒` : ''
  const answer = await $modalOverlay.choose({
    title: '已经平移过了吗？',
    message: `${escapeHtml(`「${first.medicineName}」${others}`)}之前已经平移过 ${deltaText(minutes)}。<br>是在另一台手机或平板上开启过时区适配吗？选“开启过”，就不会再移一次。`,
    confirmButtonText: '开启过',
    otherButtonText: '没有',
    isUnhurried: true,
  })
  if (!answer) return undefined
  return answer === 'confirm' ? Object.fromEntries(moved.map(({ id, own }): [Id, string] => [id, own])) : {}
}
