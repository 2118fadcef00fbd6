import { isYes } from '@/contract/core.ts'
import type { Remind } from '@/contract/remind.ts'
import { canEditRemind } from '@/domain/remindRights.ts'

/** What can be done with a reminder, by the method that does it. */
export type ActionMethod =
  | 'popupRecord'
  | 'shareReminder'
  | 'editReminder'
  | 'copyReminder'
  | 'checkReminder'
  | 'pauseReminder'
  | 'clostStop'
  | 'logoutReminder'
  | 'deleteReminder'

export interface ReminderAction {
  name: string
  method: ActionMethod
}

type ActedOn = Pick<Remind, 'isShare' | 'isEdit' | 'isPause' | 'isCutOff' | 'nickName'>

/** True, against its name, while the reminder runs on the shown day, so that it can be paused or ended there. */
export const isStopRemind = (remind: ActedOn, day: string, today: string): boolean =>
  day <= today && !isYes(remind.isCutOff)

const action = (name: string, method: ActionMethod, isOffered = true): ReminderAction[] =>
  isOffered ? [{ name, method }] : []

const edit = (runs: boolean, isEnded: boolean) =>
  !runs && isEnded ? action('复制', 'copyReminder') : action('编辑', 'editReminder')

/** The entries of the sheet that a long press opens. */
export function getActions(runs: boolean, remind: ActedOn): ReminderAction[] {
  const [isShared, isEnded] = [isYes(remind.isShare), isYes(remind.isCutOff)]
  if (!canEditRemind(remind)) return action('删除', 'logoutReminder')
  return [
    ...action('记录', 'popupRecord'),
    ...action('分享', 'shareReminder', Boolean(remind.nickName)),
    ...(isShared ? [] : edit(runs, isEnded)),
    ...action(isYes(remind.isPause) ? '继续服用' : '暂停服用', 'pauseReminder', runs && !isShared),
    ...action('结束用药', 'clostStop', runs && !isShared),
    ...action('重启', 'clostStop', !runs && isEnded && !isShared),
    ...action('删除', 'logoutReminder', isShared),
  ]
}

/** The items of the menu behind a card's dots. Sharing has an icon in its head. */
export function menuItems(runs: boolean, remind: ActedOn, detailsName = '详情'): ReminderAction[] {
  const [isShared, isEnded] = [isYes(remind.isShare), isYes(remind.isCutOff)]
  if (!canEditRemind(remind)) return [...action(detailsName, 'checkReminder'), ...action('删除', 'logoutReminder')]
  return [
    ...action('记录', 'popupRecord'),
    ...(isShared ? [] : edit(runs, isEnded)),
    ...action(detailsName, 'checkReminder'),
    ...action(isYes(remind.isPause) ? '继续服用' : '暂停服用', 'pauseReminder', runs && !isShared),
    ...action(runs || !isEnded ? '结束用药' : '重启', 'clostStop', !isShared),
    ...action('删除', 'logoutReminder', isShared),
  ]
}
