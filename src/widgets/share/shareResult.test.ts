/*
 * Checks the sentence made from the reply's two lists, and the empty text for data without usable
 * lists.
 */
import { expect, test } from 'vitest'
import { shareResult } from './shareResult.ts'

/**
 * Ids of mixed types must still match, and an empty `name` must give way to `userName`.
 */
const choices = [
  { userId: '7', isPush: true, name: '妈妈' },
  { userId: 8, isPush: false, name: '', userName: '手机用户8' },
]

test.each([
  [{ successUserIds: [7, '8'], skippedUserIds: [] }, '已共享给 妈妈、手机用户8~'],
  [{ successUserIds: [7], skippedUserIds: [8] }, '已共享给 妈妈；手机用户8 已可以看到自己的用药，无需共享~'],
  [{ skippedUserIds: [9] }, '成员 已可以看到自己的用药，无需共享~'],
  [{ successUserIds: [], skippedUserIds: [] }, ''],
  ['code', ''],
  [null, ''],
])('%j reads "%s"', (data, text) => {
  expect(shareResult(data, choices)).toBe(text)
})
