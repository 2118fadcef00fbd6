/*
 * Formats the finished check items as numbered plain text under a head with time, account and
 * device.
 */
import { getSpecificDate } from '@/domain/dates.ts'
import type { CheckItem, Status } from './checkItems.ts'

/**
 * A status without a word here, such as 'run', is reported as 未检查.
 */
const words: Partial<Record<Status, string>> = { ok: '正常', fail: '异常', warn: '需注意', info: '—' }

export interface CheckReport {
  /** when the checks were made */
  at: Date
  accountNumber: string
  device: string
  items: readonly CheckItem[]
}

/** The result of the full check as text, for customer service. */
export function reportText({ at, accountNumber, device, items }: CheckReport): string {
  const lines = items.map(({ key, title, status, detail }, place) => {
    const label = key === 'background' ? '后台运行' : title
    // Places count from 1, and an empty detail leaves no empty brackets behind.
    return `${place + 1}. ${label}：${words[status] ?? '未检查'}${detail && `（${detail}）`}`
  })
  return [
    '【Dosiva·提醒体检报告】',
    `检查时间：${getSpecificDate(at, 'time')}`,
    `Dosiva号：${accountNumber || '未知'}`,
    `设备：${device || '未知'}`,
    ...lines,
  ].join('\n')
}
