import { isYes } from '@/contract/core.ts'
import type { Remind } from '@/contract/remind.ts'
import { remindWaysOf } from '@/domain/remindPhone.ts'
import { $modalOverlay } from '@/shell/popups/modalOverlay.ts'
import { isInOtherPhone, remindHolder } from '@/shell/phoneEntries/wantedEntries.ts'

/**
 * Tells what the phones go on with by themselves, once these reminders were paused, ended or deleted. Those that run again
 * need their alarms: of them it only tells that another phone is still silent.
 */
export async function tellLeftovers(reminds: readonly Remind[], areRunning = false): Promise<void> {
  const notices = [
    !areRunning &&
      reminds.some((remind) => remindWaysOf(remind).includes('1')) &&
      '删除闹钟需要自行去系统闹钟设置中删除',
    reminds.some((remind) => !isYes(remind.isShare) && isInOtherPhone(remindHolder(remind))) &&
      '这条提醒在服用者的手机里。对方下次打开应用后才会更新，<b>在那之前手机仍按原来的设置提醒</b>。',
  ]
  for (const notice of notices) if (notice) await $modalOverlay.alert(notice)
}
