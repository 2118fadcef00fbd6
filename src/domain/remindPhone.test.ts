import { expect, test } from 'vitest'
import type { Remind } from '@/contract/remind.ts'
import { remindsHere } from './remindPhone.ts'

// The account is 1, the mother's 2, a friend's 3.
test.each<[string, Partial<Remind>, boolean]>([
  ["one's own", { isOneself: '1', userId: 1, createBy: 1 }, true],
  ["one's own that the mother has made", { isOneself: '1', userId: 1, createBy: 2 }, true],
  ["the mother's, who has an account", { isOneself: '0', userId: 2, createBy: 1 }, false],
  ["the child's, who has none", { isOneself: '0', userId: '', createBy: 1 }, true],
  ["the child's, made by a visitor whose number was lost", { isOneself: '0', userId: '0' }, true],
  ["a friend's, shared with the account", { isOneself: '1', isShare: true, userId: 3, createBy: 3 }, false],
  ["a friend's child's, shared with the account", { isOneself: '0', isShare: true, userId: '', createBy: 3 }, false],
])('whether this phone reminds of %s', (_, remind, isHere) => expect(remindsHere(remind, '1')).toBe(isHere))
