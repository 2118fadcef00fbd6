/*
 * Checks which actions the long-press sheet and the card's menu offer for a reminder's different
 * states, and in which order, by joining their labels into one string.
 */
import { expect, it } from 'vitest'
import type { Remind } from '@/contract/remind.ts'
import { getActions, isStopRemind, menuItems } from './reminderActions.ts'

const [today, tomorrow] = ['2025-03-05', '2025-03-06']

it.each<{ of: string; remind: Partial<Remind>; day?: string; sheet: string; menu: string }>([
  {
    of: 'a running reminder',
    remind: {},
    sheet: '记录 分享 编辑 暂停服用 结束用药',
    menu: '记录 编辑 详情 暂停服用 结束用药',
  },
  {
    of: 'a running one on a day to come',
    remind: {},
    day: tomorrow,
    sheet: '记录 分享 编辑',
    menu: '记录 编辑 详情 结束用药',
  },
  {
    of: 'a paused one',
    remind: { isPause: '1' },
    sheet: '记录 分享 编辑 继续服用 结束用药',
    menu: '记录 编辑 详情 继续服用 结束用药',
  },
  { of: 'an ended one', remind: { isCutOff: 1 }, sheet: '记录 分享 复制 重启', menu: '记录 复制 详情 重启' },
  {
    of: 'one shared to edit',
    remind: { isShare: true, isEdit: true },
    sheet: '记录 分享 删除',
    menu: '记录 详情 删除',
  },
  { of: 'one shared to look at', remind: { isShare: true, isEdit: false }, sheet: '删除', menu: '详情 删除' },
])('what can be done with $of', ({ remind, day = today, sheet, menu }) => {
  // The sheet offers 分享 only where a `nickName` is set.
  const record = { nickName: '本人', ...remind } as Remind
  // Days compare as strings: '2025-03-06' <= '2025-03-05' is false, so tomorrow nothing runs. The
  // sheet then drops 暂停服用 and 结束用药, while the menu keeps 结束用药 because the reminder has not ended.
  const runs = isStopRemind(record, day, today)
  const names = (actions: { name: string }[]) => actions.map(({ name }) => name).join(' ')
  expect([names(getActions(runs, record)), names(menuItems(runs, record))]).toEqual([sheet, menu])
})
