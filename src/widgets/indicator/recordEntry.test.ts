/*
 * Covers the way from typing to storing: loose text is settled into a number or a clock time, and
 * fields with a reading become dated rows. The present moment is handed in as a fixed date, so no
 * result depends on when the tests run.
 */
import { describe, expect, it } from 'vitest'
import type { FlagRecord } from '@/contract/qualitative.ts'
import { recordRows, settleClock, settleMeasure, typeClock } from './recordEntry.ts'
import type { Reading, RecordField } from './recordEntry.ts'

describe('a typed number', () => {
  // "12 8" is joined because one side of the space is a single digit; "120 80" has more on both
  // sides, so the number ends at the space.
  it.each([
    ['5.6', '5.6'],
    ['5。6', '5.6'],
    ['５，６', '5.6'],
    ['5.6.1', '5.6'],
    ['120/80', '120'],
    ['120 80', '120'],
    ['12 8', '128'],
    ['1 28', '128'],
    ['1,200', '1200'],
    ['0,125', '0.125'],
    ['约36.5℃', '36.5'],
    ['高', ''],
    ['-2.', '-2'],
    ['.5', '0.5'],
    ['-.5', '-0.5'],
    ['007', '7'],
    ['0', '0'],
    ['0.50', '0.50'],
    ['-', ''],
    ['.', ''],
    ['0.', ''],
    [undefined, ''],
  ])('"%s" reads "%s"', (typed, number) => expect(settleMeasure(typed)).toBe(number))
})

describe('a typed time', () => {
  // The full-width colon is dropped with all other non-digits, so 830 shows as "83:0" until the
  // field is left.
  it.each([
    ['08', '08'],
    ['083', '08:3'],
    ['08:305', '08:30'],
    ['８：３０', '83:0'],
  ])('"%s" shows "%s"', (typed, shown) => expect(typeClock(typed)).toBe(shown))
  // Three digits get a 0 in front: 830 becomes 08:30, while 961 becomes 0961 and fails on minute
  // 61.
  it.each([
    ['', ''],
    ['83:0', '08:30'],
    ['23:59', '23:59'],
    ['24:00', undefined],
    ['12:60', undefined],
    ['08', undefined],
    ['961', undefined],
  ])('"%s" is %s', (typed, time) => expect(settleClock(typed)).toBe(time))
})

describe('the rows of a reading', () => {
  const value = (createTime: string, target: number | string, tagId: FlagRecord['tagId'] = '') =>
    ({ createTime, target, fluctuation: '', tagId }) as FlagRecord
  // Situation 4 is given once as a number and once as text; the later of the two values, 6.1, is
  // the goal expected for it.
  const glucose: RecordField = {
    id: 8,
    fieldName: '血糖',
    unit: 'mmol/L',
    target: 5,
    fluctuation: 1.1,
    fieldVal: ' 5.60 ',
    fieldValList: [
      value('2025-03-01 08:00:00', 6, 4),
      value('2025-03-04 08:00:00', 7),
      value('2025-03-02 08:00:00', 6.1, '4'),
    ],
  }
  const reading: Reading = { date: '2025-03-05', time: '08:30', remark: ' ', tagId: '' }
  // Months count from 0: this is 5 March.
  const now = new Date(2025, 2, 5, 9, 7, 5)
  const rowOf = (changes: Partial<Reading>, at = now) =>
    recordRows([glucose], { ...reading, ...changes }, '2025-03-05', at)[0]

  it('carry the field, the number and the goal in force', () => {
    const row = rowOf({})
    expect(row).toMatchObject({ id: 8, unit: 'mmol/L', fieldVal: '5.60', valTarget: '5', valFluctuation: '1.1' })
    expect(row).not.toHaveProperty('tagId')
    expect(row).not.toHaveProperty('remark')
    expect(rowOf({ tagId: 4, remark: ' 餐后 ' })).toMatchObject({ tagId: 4, remark: '餐后', valTarget: '6.1' })
    // No value belongs to situation 5, so the field's own goal holds.
    expect(rowOf({ tagId: 5 })).toMatchObject({ valTarget: '5', valFluctuation: '1.1' })
  })

  // A given time borrows its seconds from the present unless the reading brings its own. Only a
  // reading still on the opening day moves to the new date after midnight.
  it.each([
    ['a given time', {}, now, '2025-03-05 08:30:05'],
    ['a corrected one', { seconds: ':41' }, now, '2025-03-05 08:30:41'],
    ['no time', { time: '' }, now, '2025-03-05 09:07:05'],
    ['another day without a time', { date: '2025-03-01', time: '' }, now, '2025-03-01 09:07:05'],
    ['no time, saved after midnight', { time: '' }, new Date(2025, 2, 6, 0, 1, 9), '2025-03-06 00:01:09'],
  ])('are dated: %s', (_, changes, at, time) => expect(rowOf(changes, at)?.valCreateTime).toBe(time))
})
