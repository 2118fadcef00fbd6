/*
 * Checks the plain functions behind the "@" and "#" suggestions, without opening an editor: which
 * trigger is open before the cursor, whether the typed text starts a search, and which entries a
 * list gives.
 */
import { expect, test } from 'vitest'
import { caseEntries, embedded, isSearch, medicineEntries, remindEntries, triggerBefore } from './mentionSearch.ts'

test.each([
  ['吃了@阿司', { char: '@', at: 2, search: '阿司' }],
  ['@钙片 和#血', { char: '#', at: 5, search: '血' }],
  ['@#', { char: '#', at: 1, search: '' }],
  ['没有', undefined],
  ['@阿司 ', undefined],
  ['@\u00A0', undefined],
  [`@${embedded}和`, undefined],
])('before the cursor stands %j', (text, trigger) => {
  expect(triggerBefore(text, ['@', '#'])).toEqual(trigger)
})

test('an editor without cases leaves "#" alone', () => {
  expect(triggerBefore('@阿#', ['@'])?.search).toBe('阿#')
  expect([isSearch('阿#'), isSearch('阿a'), isSearch('阿'), isSearch('')]).toEqual([false, false, true, true])
})

/**
 * 3 is shared without the right to edit, so only the medicine list has it; 5 has no name to match.
 */
const reminds = [
  { id: 1, medicineName: '钙片', nickName: '本人' },
  { id: 2, medicineName: '钙片', nickName: '妈妈' },
  { id: 3, medicineName: '钙片', isShare: '1', isEdit: '0' },
  { id: 4, medicineName: '碳酸钙片', isShare: 1, isEdit: true },
  { id: 5 },
  { id: 6, medicineName: '布洛芬' },
] as const
const names = (entries: { name: string }[]) => entries.map(({ name }) => name)

test('reminders are offered by name, with the person, and only to those who may change them', () => {
  expect(names(remindEntries(reminds, '钙'))).toEqual(['钙片', '钙片(妈妈)', '碳酸钙片'])
  expect(names(medicineEntries(reminds, '钙'))).toHaveLength(4)
})

test('cases are offered that belong to somebody', () => {
  // 8 has no person, so even the empty search leaves it out.
  const cases = [
    { id: 7, caseName: '感冒', nickName: '孩子' },
    { id: 8, caseName: '感冒', nickName: '' },
    { id: 9, caseName: '高血压', nickName: '本人' },
  ]
  expect(caseEntries(cases, '感')).toEqual([{ id: '7', name: '感冒(孩子)', denotationChar: '#' }])
  expect(names(caseEntries(cases, ''))).toEqual(['感冒(孩子)', '高血压'])
})
