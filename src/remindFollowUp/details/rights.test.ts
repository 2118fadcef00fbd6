/*
 * Checks what each kind of viewer may do with a reminder, and what is sent when only part of it
 * changes. The table runs `rightsOf` and hands its result to `menuOf`, so a row covers both the
 * rights and the menu that follows from them.
 */
import { expect, test } from 'vitest'
import type { Remind } from '@/contract/remind.ts'
import type { RemindShareUser } from '@/contract/remindShare.ts'
import { menuOf, rightsOf } from './rights.ts'
import { buildUpdatePayload } from '@/shell/records/updatePayload.ts'

const entry = (shareType: 0 | 1 | 2, isEdit = true) => ({ id: 1, shareType, isEdit }) as RemindShareUser
/**
 * Has a case, so a missing "更换关联诊籍" in a row comes from the rights, unless the row sets `cases` to
 * null.
 */
const running = { id: 5, medicineName: '钙', takeTime: '08:00', cases: { id: 3, caseName: '骨折' } } as Remind

// Ending a reminder takes away the plan but not the record. Without an entry the viewer is
// read-only, yet is no member unless `isShare` says so: he gets the full menu except the case, and
// may add records because `isEdit` is absent.
test.each<[string, RemindShareUser | undefined, Partial<Remind>, allowed: string, menu: string]>([
  ['its creator', entry(0), {}, 'plan case record', '编辑 删除 暂停用药 结束用药 更换关联诊籍'],
  [
    'the taker of a paused one',
    entry(1),
    { isPause: 1, cases: null },
    'plan case record',
    '编辑 删除 继续用药 结束用药',
  ],
  ['the creator of an ended one', entry(0), { isCutOff: '1' }, 'case record', '复制 删除 更换关联诊籍'],
  ['a member who may edit', entry(2), {}, 'record', '删除'],
  ['a member who may only look', entry(2, false), {}, '', '删除'],
  ['somebody without an entry', undefined, { isShare: false }, 'record', '编辑 删除 暂停用药 结束用药'],
])('%s', (_, viewer, fields, allowed, menu) => {
  const remind = { ...running, ...fields }
  const rights = rightsOf(viewer, remind)
  const { canEditPlan, isReadOnly, canAddRecord } = rights
  // Joins the granted rights into one text, so an extra right fails a row just as a missing one
  // does.
  expect([canEditPlan && 'plan', !isReadOnly && 'case', canAddRecord && 'record'].filter(Boolean).join(' ')).toBe(
    allowed,
  )
  expect(
    menuOf(remind, rights)
      .map(({ text }) => text)
      .join(' '),
  ).toBe(menu)
})

test('a change of remark or case leaves take days, ids and state of the reminder as they are stored', () => {
  const body = buildUpdatePayload({
    ...running,
    executeFrequency: '1',
    remindTimeEndTime: '21:30:00',
    localhostId: '7',
    isPause: 1,
  })
  // The exact count makes a newly added or dropped field show up here, even one that the checks
  // below do not name.
  expect(Object.keys(body)).toHaveLength(24)
  expect(body).toMatchObject({ id: 5, caseId: '3', unit: '', remindTimeTime: '00:00', remindTimeEndTime: '21:30' })
  for (const field of ['executeFrequency', 'localhostId', 'isPause', 'medicineId'])
    expect(body).not.toHaveProperty(field)
  // Days of taking are sent when they are 3, but left out above where they are the text "1".
  expect(buildUpdatePayload({ ...running, executeFrequency: 3 }).executeFrequency).toBe(3)
})
