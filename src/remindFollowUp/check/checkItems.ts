export type Status = 'wait' | 'run' | 'ok' | 'fail' | 'warn' | 'info'

/** What a check has found, and how it is said. */
export interface Verdict {
  status: Status
  detail: string
  /** the phone holds reminders of which no record knows */
  hasLeftovers?: boolean
  /** reminders and the phone's clock are in different zones */
  isOtherZone?: boolean
}

export type CheckKey = 'permission' | 'push' | 'data' | 'register' | 'carry' | 'calendar' | 'background'

export interface CheckItem extends Verdict {
  key: CheckKey
  title: string
  /** shown until there is a detail */
  hint: string
}

const texts: Record<CheckKey, [title: string, hint: string]> = {
  permission: ['系统通知权限', '手机允许Dosiva发通知的总开关，关了就收不到任何提醒'],
  push: ['应用提醒推送', 'Dosiva内的用药推送开关，关闭后到点不会提醒你'],
  data: ['提醒数据', '核对你设置的提醒是否完整有效，比如有没有漏设时间'],
  register: ['本地提醒注册', '只核对已经在用本地提醒的药有没有登记进手机。走服务器推送的不在这里登记'],
  carry: ['残留本地编号', '编号还在时服务器不会推送。换到安卓，或智能提醒、按疗程、隔天服用，这台手机就会收不到'],
  calendar: ['日历写入', '开启「日历提醒」后，会把服药和复诊自动写进手机日历'],
  background: ['后台运行限制', '手机省电策略可能清理Dosiva后台，被清理后就收不到提醒'],
}

export const newItems = (): CheckItem[] =>
  Object.entries(texts).map(([key, [title, hint]]) => ({
    key: key as CheckKey,
    title,
    hint,
    status: 'wait',
    detail: '',
  }))
