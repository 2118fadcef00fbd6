/*
 * Checks the rules of the case form without a screen or a backend: when a name counts as taken,
 * how a template names a case, and which indicator kinds it offers.
 */
import { expect, test } from 'vitest'
import type { Case } from '@/contract/case.ts'
import { caseTemplateOf } from '@/widgets/case/caseTemplates.ts'
import { checkCaseName, templateName, templatesWithKinds } from './caseForm.ts'

const stored = (id: number, caseName: string, caseUser: number | '', nickName: string) =>
  ({ id, caseName, caseUser, nickName }) as Case
/**
 * The trailing space tests the trimming, and the empty caseUser stands for an old case that is
 * matched by nickName.
 */
const cases = [stored(1, '感冒 ', 7, '小宝'), stored(2, '湿疹', '', '小宝')]

test.each([
  ['another case of the same person', ' 感冒', { caseUser: '7', nickName: '宝宝' }, undefined, true],
  ['a case of somebody else', '感冒', { caseUser: 8, nickName: '小宝' }, undefined, false],
  ['the case itself', '感冒', { caseUser: 7, nickName: '小宝' }, 1, false],
  ['an old case that knows its person by name', '湿疹', { caseUser: 7, nickName: '小宝' }, undefined, true],
  ['an old case of a nameless person', '湿疹', { caseUser: 7, nickName: '' }, undefined, false],
])('%s', (_, name, subject, id, isTaken) => expect(checkCaseName(name, subject, cases, id)).toBe(isTaken))

test('a template names a case by its day, and has the kinds that the backend gives it', () => {
  // Month 3 is padded to '03', so the day reads '0315'.
  expect(templateName(caseTemplateOf(1), '2026-3-15 9:05:00')).toBe('儿童发烧-0315')
  // Just model 1 is given: the child template takes its heartRate, while maternity has no entry
  // and keeps weight.
  const [child, maternity] = templatesWithKinds([{ id: 1, tagList: [{ type: 'heartRate' }] }])
  expect([child!.flagTemplates, maternity!.flagTemplates]).toEqual([['heartRate'], ['weight']])
})
