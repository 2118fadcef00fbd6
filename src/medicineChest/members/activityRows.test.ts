/*
 * Checks how a shared log turns into lines of text, and which accounts have to be looked up first.
 * Both tests read one fixed log whose dated entries stand oldest first, so the expected lines
 * prove the sorting too. The wording comes from the real chest lines, not from a stub.
 */
import { expect, test } from 'vitest'
import type { ActivityText } from '@/contract/sharing.ts'
import { chestActivityLines } from '@/domain/activityLines.ts'
import { activityRows, strangers } from './activityRows.ts'

const entry = (operatorName: number, minute: number, text: ActivityText) => ({
  operatorName,
  operatorType: JSON.stringify(text),
  createTime: `2026-03-05 08:0${minute}:00`,
})
/**
 * Type 99 has no wording and the last entry is broken JSON without a date; each still yields one
 * empty line.
 */
const log = [
  entry(1, 1, { type: 3, text: '叶酸片' }),
  entry(2, 2, { type: 8, text: '甲;乙', categoryName: '抗过敏分类', pushBy: '小芳', userNumerId: 'ab12' }),
  entry(2, 3, { type: 2, pushBy: '小芳', userNumerId: 'ab12' }),
  entry(1, 4, { type: 99 }),
  { operatorName: 1, operatorType: '{', createTime: '' },
]
const people = [{ userId: 1, nickName: '妈妈', userNickName: '李秀兰' }]
const texts = (...others: { userId: number; userName: string }[]) =>
  activityRows(log, [...people, ...others], chestActivityLines).map(({ text }) => text)

test('the newest comes first, one line for each medicine, and who left keeps his lines', () => {
  // Account 2 is in no list at first, so the name is the entry's own pushBy; once listed, the
  // listed name wins.
  const lines = (name: string) => [
    '',
    `${name} 退出了共享药箱`,
    `${name} 移动药品 甲至抗过敏分类`,
    `${name} 移动药品 乙至抗过敏分类`,
    '妈妈 增加了药品 叶酸片',
    '',
  ]
  expect(texts()).toEqual(lines('小芳'))
  expect(texts({ userId: 2, userName: '芳芳' })).toEqual(lines('芳芳'))
})

test('each stranger is looked up once', () => {
  expect(strangers(log, people)).toEqual([['2', 'ab12']])
})
