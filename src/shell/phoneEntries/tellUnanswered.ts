import { escapeHtml } from '@/domain/text.ts'
import { $modalOverlay } from '../popups/modalOverlay.ts'
import { localStore } from '../state/storage.ts'
import { followAccount } from './followRecords.ts'
import { whenAnswered } from './phoneRequests.ts'

/**
 * The last run ended while the calendar was being written to: nobody knows the ids of what it has made then, and no
 * application can look. Only its user can take it out, who may have changed the dose. `titles`: as the calendar shows them.
 */
export async function tellUnanswered(titles: string[]): Promise<void> {
  const write = (calendar?: string[]) =>
    localStore.writeJson('askedOfPhone', { ...localStore.readJson('askedOfPhone'), calendar })
  // First the calendar gets what it is to have. Whoever tidies it up before would find each dose there twice later.
  await followAccount()
  await whenAnswered('calendar', async () => write(titles))
  const names = [...new Set(titles)].map(escapeHtml).join('、')
  await $modalOverlay.alert({
    message: `应用上次关闭时正在写入手机日历，日历里可能多出一份提醒：${names}。<br>请打开日历看一下，<b>把重复的、和应用里不一样的都删掉</b>。`,
    isUnhurried: true,
  })
  write()
}
