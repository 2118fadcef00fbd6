import { $modalOverlay } from '@/shell/popups/modalOverlay.ts'
import { $routPush } from '@/shell/navigation/router.ts'
import { localStore } from '@/shell/state/storage.ts'
import { addRecord } from '@/shell/backend/usage.ts'

/** Asks, and switches to the mode in large print, which stays until the user leaves it. `before` runs once he has agreed. */
export async function enterElderMode(before?: () => void): Promise<void> {
  const question = {
    title: '确认进入 长辈模式？',
    message: '字体放大，仅提供首页打卡功能',
    confirmButtonText: '切换模式',
    cancelButtonText: '返回',
  }
  const isSure = await $modalOverlay.confirm(question)
  if (!isSure) return
  before?.()
  addRecord('长辈模式')
  localStore.set('miniRemind', 'true')
  void $routPush('/elderMode')
}
