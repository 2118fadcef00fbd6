/*
 * Runs records with different name fields filled through `personName` and compares the text shown.
 */
import { expect, test } from 'vitest'
import { personName } from './personName.ts'

// A `userName` of "未知" counts as no name and also suppresses the brackets; it is shown only when
// nothing else is known.
test.each([
  [{ nickName: '妈妈' }, '妈妈'],
  [{ nickName: '妈妈', userNickName: '小芳', userName: '13800138000' }, '小芳(妈妈)'],
  [{ nickName: '妈妈', userName: '小芳' }, '小芳(妈妈)'],
  [{ nickName: '小芳', userName: '小芳' }, '小芳'],
  [{ nickName: '妈妈', userNickName: '小芳', userName: '未知' }, '小芳'],
  [{ userName: '未知' }, '未知'],
])('%o is called %s', (person, name) => expect(personName(person)).toBe(name))
