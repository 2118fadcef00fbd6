import { escapeHtml } from '@/domain/text.ts'
import { note, ownEntries } from './entryNotes.ts'

const endedPlans = () => ownEntries('remind').filter(({ isUntold }) => isUntold)

/**
 * Somebody else had made the plans, and has deleted them, or is no longer linked with this phone's user: what he goes by
 * must not fall silent without a word. Where that would disturb, it waits for the next reading of the reminders.
 */
export async function tellEnded(): Promise<void> {
  const names = new Set(endedPlans().map(({ marks }) => escapeHtml(String(marks?.medicineName ?? ''))))
  if (!names.size) return
  const { $modalOverlay } = await import('../popups/modalOverlay.ts')
  const isRead = await $modalOverlay.askInPassing({
    title: '有用药提醒停止了',
    message: `家人设置的提醒已被删除，或不再与你共享。这台手机不会再提醒：<br><b>${[...names].join('、')}</b><br>如果还要服用，请重新添加。`,
    confirmButtonText: '知道了',
    showCancelButton: false,
    isUnhurried: true,
  })
  if (isRead) for (const held of endedPlans()) note({ ...held, isUntold: undefined })
}
