import type { Remind } from '@/contract/remind.ts'
import { replaceEntries } from '@/shell/phoneEntries/entries.ts'
import { currentPhoneModel } from '@/shell/phone/phoneModel.ts'
import { refreshWidgetCard } from '@/shell/phone/shellCalls.ts'
import { remindEntries } from '@/shell/phoneEntries/wantedEntries.ts'
import { tellScreens } from '@/shell/state/tellScreens.ts'

/** What became of local reminders that were to be made again, and what to say of it where it went wrong. */
export interface Registration {
  outcome: 'done' | 'noPermission' | 'incomplete' | 'refused' | 'unknown'
  words: string
}

const refused: Registration = { outcome: 'refused', words: '修复失败，请稍后重试' }
const unknown: Registration = { outcome: 'unknown', words: '修复完成，但状态回写失败，请稍后重试' }

/** Makes the local reminders of these medicines again. What the phone can't take is left to the server: nobody is forgotten. */
export async function registerAgain(reminds: Remind[]): Promise<Registration> {
  const { saved, places } = await replaceEntries(reminds.map((remind) => remindEntries(remind, { only: 'local' })))
  if (saved !== 'stored') return saved === 'unknown' ? unknown : refused
  tellScreens('reminders')
  refreshWidgetCard()
  // Where nothing was wanted the server was meant to remind.
  const left = places.flatMap(({ local }) => (local && local !== 'made' ? [local] : []))
  if (!left.length) return { outcome: 'done', words: '' }
  if (left.includes('noPermission')) return { outcome: 'noPermission', words: '暂无应用通知权限，请先开启权限' }
  // A phone holds 30 local reminders, with iOS 60.
  const reason = left.includes('failed')
    ? `应用提醒最多只能创建${currentPhoneModel() === 'IOS' ? 60 : 30}条`
    : '手机没有回应'
  return { outcome: 'incomplete', words: `${reason}，${left.length}种药已改由服务器推送` }
}
