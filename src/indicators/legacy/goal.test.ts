/*
 * Checks the reckoning and wording of a goal without opening a screen. Small builders cast partial
 * records to the full types, so a case carries just what it needs. The rows of the form, the
 * passed time and the verdict on the present values are then compared with plain results, and the
 * day is passed in where it matters.
 */
import { expect, test } from 'vitest'
import type { Flag, FlagRecord, QualitativeField } from '@/contract/qualitative.ts'
import { findFault, reachText, trackedRows } from './goalForm.ts'
import type { Goal } from './goalForm.ts'
import { goalChart, goalValues, isAtGoal, passedPercent } from './goalProgress.ts'

const value = (fieldVal: string, valCreateTime: string) =>
  ({ fieldVal, valCreateTime, createTime: valCreateTime, tagId: '' }) as FlagRecord
const field = (fieldName: string, ...fieldValList: FlagRecord[]) => ({ fieldName, fieldValList }) as QualitativeField
const tracked = (target: string, ...fieldList: QualitativeField[]) => ({ target, qualitative: { fieldList } }) as Flag

// The wording turns at 36500: 36499 still reads as days, anything from there up as long term. Text
// that isn't all digits comes back as it was.
test.each([
  ['', ''],
  [60, '60天'],
  ['36499', '36499天'],
  [36_500, '长期有效'],
  ['40000', '长期有效'],
  ['春节前', '春节前'],
])('a reach time of %j reads %j', (reachTime, text) => expect(reachText(reachTime)).toBe(text))

test('each field has its piece of the target; one without a value has none', () => {
  const flag = tracked(
    '120/80/5',
    field('高压', value('131', '2026-03-01 08:00:00')),
    field('低压', value('84', '2026-03-01 08:00:00')),
    field('心率'),
  )
  // Pieces go by place, but the third field has no value, so its "5" is dropped.
  expect(trackedRows(flag)).toMatchObject([
    { target: '120', fieldVal: '131' },
    { target: '80', fieldVal: '84' },
    { target: '', fieldVal: '' },
  ])
})

const row = { fieldName: '步数', target: '8000', fieldVal: '5000' }
const goal = { template: { id: 0, name: '走路' }, rows: [row], reachTime: 30, reachReward: '' }
// Name, reach time and rows are checked in this order; a case with two faults shows which is told
// first.
test.each<[Partial<Goal>, string | undefined]>([
  [{}, undefined],
  [{ template: { id: 0, name: '' }, reachTime: '' }, '请点击按钮添加身体指标！'],
  [{ reachTime: '', rows: [] }, '请输入达成时间！'],
  [{ rows: [row, { ...row, fieldVal: '-' }] }, '有未输入项！'],
])('a new goal with %o: %s', (change, problem) => expect(findFault({ ...goal, ...change })).toBe(problem))

// Whole days count: 1 to 11 March is 10 of 30, floored to 33, even from 23:59. On the first day 0
// counts as 1, hence 3.
test.each([
  ['2026-03-01 23:59:00', 30, '2026-03-11', 33],
  ['2026-03-01 08:00:00', 30, '2026-04-10', 133],
  ['2026-03-01 08:00:00', 36_500, '2026-03-11', 0],
  ['2026-03-01 08:00:00', 30, '2026-03-01', 3],
  ['2026-03-01 08:00:00', 0, '2026-03-11', undefined],
  ['2026-03-01 08:00:00', '', '2026-03-11', undefined],
])('of a goal from %s for %s days, on %s %s %% of the time has passed', (createTime, reachTime, today, percent) => {
  expect(passedPercent({ createTime, reachTime }, createTime, today)).toBe(percent)
})

test('first and present values go by the time of measuring, and days are named at both ends of the chart', () => {
  const [late, early] = ['2026-03-05 08:00:00', '2026-03-01 08:00:00']
  // The blank early reading is passed over, so 84 is both first and present value; the chart keeps
  // it as null.
  const flag = tracked(
    '',
    field('高压', value('150', early), value('131', late)),
    field('低压', value('', early), value('84', late)),
    field('心率'),
  )
  expect(goalValues(flag)).toEqual({ initial: '150/84', current: '131/84', since: early })
  const { series, labels } = goalChart(flag)
  expect(series.map(({ values }) => values)).toEqual([
    [150, 131],
    [null, 84],
    [null, null],
  ])
  expect(labels).toEqual(['2026-03-01', '2026-03-05'])
})

// 68.5 misses a goal of 62, though the template's 60 ± 10 would take it.
test.each([
  ['62', ['68.5'], false],
  ['62', ['62.0'], true],
  ['50-70', ['68.5'], true],
  ['90-140/60-90', ['130', '95'], false],
  ['90-140/60-90', ['130'], true],
  ['62', [], false],
  // without a goal of its own the template's counts
  ['', ['68.5'], true],
])('with the goal "%s" a present %j is normal: %s', (target, values, isNormal) => {
  const fields = values.map((text) => ({
    ...field('', value(text, '2026-03-01 08:00:00')),
    target: 60,
    fluctuation: 10,
  }))
  expect(isAtGoal(tracked(target, ...fields))).toBe(isNormal)
})
