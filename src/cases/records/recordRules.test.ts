/*
 * Checks the rules for records and rights of a case on plain objects, with no screen or backend.
 * The two builders fill in a few fields and cast the rest, so a rule that begins to read another
 * field needs it added there.
 */
import { expect, test } from 'vitest'
import type { CaseDetail, CaseRecord } from '@/contract/case.ts'
import { caseRights } from '@/domain/caseRights.ts'
import { formatDayLabel, shownRecords, stoppedRemindId } from './recordRules.ts'

const member = (userId: number, userRuler: 1 | 2 | 3) => ({ userId, userRuler }) as CaseDetail['userList'][number]
const record = (id: number, fields: Partial<CaseRecord>) =>
  ({ id, caseContent: '', recordTime: '', createTime: '2026-03-05 08:00:00', createBy: 2, ...fields }) as CaseRecord

test('records stand newest first, counted from the day on which the case was made', () => {
  const detail = { createTime: '2026-03-05 23:50:00', userList: [member(1, 1), member(2, 2)] }
  const shown = shownRecords(
    [
      record(1, { recordTime: '2026-3-3 9:05:00' }),
      record(2, { createBy: '', caseContent: '<p><br></p><p>a</p><p><br></p>' }),
      record(3, { recordTime: '2026-03-06 00:10:00' }),
    ],
    detail,
  )
  // Calendar days count, not hours: record 3 follows the case by twenty minutes and is already
  // Day2. Record 1 lies two days before, so -2 + 1 = -1 is its day, and 1 - (-1) gives the 2 in
  // its label.
  expect(shown.map(({ id, dayLabel }) => [id, dayLabel])).toEqual([
    [3, 'Day2'],
    [2, 'Day1'],
    [1, '诊籍前2天'],
  ])
  // Only the first empty paragraph is cut out, and the empty author becomes the first member.
  expect(shown[1]).toMatchObject({ createBy: 1, caseContent: '<p>a</p><p><br></p>', recordTime: '2026-03-05 08:00:00' })
  expect(formatDayLabel(0)).toBe('诊籍前1天')
  expect(shownRecords([record(1, {})], { ...detail, createTime: '' })[0]!.dayLabel).toBe('')
})

test.each([
  ['已停服,17', '17'],
  ['已停服,17,2026-03-05', '17'],
  ['<p>医生说已停服,17</p>', undefined],
  ['已停服', undefined],
])('%s marks the end of %s', (content, id) => expect(stoppedRemindId(content)).toBe(id))

// Expected are, in this order: owner, menu, metric, and changing a record that user 3 wrote.
test.each([
  ['the owner', 1, false, [true, true, true, true]],
  ['a member', 2, false, [false, true, false, false]],
  ['the author', 3, false, [false, true, false, true]],
  ['the person whom it is about', 2, true, [false, true, true, false]],
  ['a member without the menu', 4, false, [false, false, false, false]],
  ['somebody without a part in it', 9, false, [false, true, false, false]],
])('%s has his rights', (_, account, isCaseUser, expected) => {
  const rights = caseRights({ userList: [member(1, 1), member(2, 2), member(3, 2), member(4, 3)], isCaseUser }, account)
  expect([rights.isOwner, rights.hasMenu, rights.canEditMetric, rights.canChangeRecord({ createBy: 3 })]).toEqual(
    expected,
  )
})

test("an old case without members is its maker's, and nobody else's", () => {
  const old = { userList: [], isCaseUser: false, createBy: 1 }
  expect([1, 2, null].map((account) => caseRights(old, account).isOwner)).toEqual([true, false, false])
})
