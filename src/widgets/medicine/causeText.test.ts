/*
 * Checks that cause lines come and go without touching what the user typed.
 */
import { expect, it } from 'vitest'
import { withCause, withoutCause } from './causeText.ts'

it('a chosen cause gets a line, and loses it when it is chosen no more', () => {
  const both = withCause(withCause('', '其他'), '未更新')
  expect(both).toBe('其他：\n未更新：\n')
  expect(withoutCause(both, '其他')).toBe('未更新：\n')
})

it.each([
  ['第三行写错了\n其他：\n', '第三行写错了\n'],
  ['其他：剂量不对\n应为两片', '剂量不对\n应为两片'],
  ['和其他：无关', '和其他：无关'],
])('what was typed stays: "%s"', (text, rest) => expect(withoutCause(text, '其他')).toBe(rest))

it('puts the line after what was typed, and leaves it out where it does not fit', () => {
  expect(withCause('第三行写错了', '其他')).toBe('第三行写错了\n其他：\n')
  // 138 characters, a line break and the 4 of "其他：" with its own break make 143, over the limit of
  // 140.
  const full = '字'.repeat(138)
  expect(withCause(full, '其他')).toBe(full)
})
