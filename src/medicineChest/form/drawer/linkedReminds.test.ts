/*
 * Checks how reminders become rows for one medicine: the wording of the plan, the status and the
 * order. `rowsOf` fills each partial reminder up from `daily`, so a case names only what differs.
 */
import { expect, test } from 'vitest'
import type { Remind } from '@/contract/remind.ts'
import { linkedReminds } from './linkedReminds.ts'

/**
 * Fixed, so that an end on 2026-03-04 is over by one day.
 */
const today = '2026-03-05'
const daily = {
  medicineId: 7,
  takeTime: '08:00;20:00',
  dose: '1',
  unit: '片',
  nickName: '本人',
  remindTimeEnd: '2037-03-05',
}
/**
 * The id is passed as text although the reminders hold a number. Ids count from 1 by position, so
 * the expected order 4, 1, 2, 3 refers to the arguments.
 */
const rowsOf = (...reminds: Partial<Remind>[]) =>
  linkedReminds(
    '7',
    reminds.map((remind, index) => ({ id: index + 1, ...daily, ...remind }) as Remind),
    today,
  )

test.each<[Partial<Remind>, string]>([
  [{}, '每日2次 · 每次1片'],
  [{ takeTime: '', dose: '' }, '每日1次'],
  [{ repeatWeekFrequency: '["一","三"]' }, '每周一、周三 · 每次1片'],
  [{ repeatWeekFrequency: '[]' }, '每日2次 · 每次1片'],
  [{ repeatWeekFrequency: 'x' }, '每日2次 · 每次1片'],
  [{ executeFrequency: 5, repeatFrequency: 2 }, '服5天停2天 · 每次1片'],
  [{ repeatFrequency: 2 }, '隔2天1次 · 每次1片'],
  [{ dose: '1;2', unit: '粒' }, '每日2次 · 08:00 1粒、20:00 2粒'],
])('%j reads "%s"', (remind, plan) => {
  expect(rowsOf(remind)[0]?.plan).toBe(plan)
})

test('those that run come first, then paused, ended and over ones; other medicines and single doses are left out', () => {
  const rows = rowsOf(
    { isPause: 1 },
    { isCutOff: 1 },
    { remindTimeEnd: '2026-03-04' },
    { nickName: '妈妈', takeTimeName: '饭后' },
    { medicineId: 8 },
    { isAsNeed: 1 },
  )
  expect(rows.map(({ id, status, whose }) => [id, status, whose])).toEqual([
    [4, '服用中', '饭后 · 妈妈'],
    [1, '已暂停', ''],
    [2, '已停服', ''],
    [3, '已停服', ''],
  ])
})
