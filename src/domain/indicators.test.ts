/*
 * Follows a measured value: range texts are parsed, stored and shown, the range in force for a
 * field and situation is chosen, and the value is judged against it. Further cases group values
 * taken together into readings, put times in mixed notations in order and count target dates. The
 * helpers build records with empty defaults, and a flag is a cast that holds only its target and
 * fields.
 */
import { describe, expect, it, test } from 'vitest'
import type { Flag, FlagRecord, QualitativeField } from '@/contract/qualitative.ts'
import {
  boundsOf,
  goalFor,
  rangesOf,
  rangeText,
  rangeToStore,
  rangeToView,
  readRange,
  targetText,
} from './metricRange.ts'
import { measuredTime, pickLatestVal } from './indicators.ts'
import { combineVerdicts, indicatorStatus, judgeValue } from './metricVerdict.ts'
import { isLongTermDay, longTermDay, reachTimeOf, targetDay } from './reachTime.ts'
import { readingsOf } from './readings.ts'

let ids = 0
const value = (fieldVal: string, time: string, rest: Partial<FlagRecord> = {}): FlagRecord => ({
  id: ++ids,
  fieldVal,
  valCreateTime: time,
  createTime: time,
  tagId: '',
  remark: '',
  target: '',
  fluctuation: '',
  ...rest,
})
const field = (rest: Partial<QualitativeField> = {}): QualitativeField => ({
  id: 1,
  fieldName: '值',
  unit: '',
  target: '',
  fluctuation: '',
  fieldValList: [],
  ...rest,
})
const flag = (target: string, ...fieldList: QualitativeField[]) =>
  ({ target, qualitative: { fieldList } }) as unknown as Flag

describe('the text of a range', () => {
  // A hyphen may be a sign or the separator: '-150' has no lower bound and is not minus 150, while
  // '-5-10' runs from -5 to 10. A lone number is both bounds, and a unit after it is dropped.
  it.each([
    ['3.9-6.1', 3.9, 6.1],
    [' 90 ~ 140 ', 90, 140],
    ['-5--3', -5, -3],
    ['-5-10', -5, 10],
    ['-150', -Infinity, 150],
    ['115-', 115, Infinity],
    ['120', 120, 120],
    ['120 mmHg', 120, 120],
  ])('"%s"', (text, low, high) => expect(readRange(text)).toEqual({ low, high }))
  it.each(['', '正常', '-', '1-2-3'])('"%s" is none', (text) => expect(readRange(text)).toBeUndefined())

  // For 115 to 150 the centre is 265 / 2 = 132.5 and the half-width 35 / 2 = 17.5. toEqual
  // compares exactly, so 3.9 to 6.1 must give 1.1 without a floating-point remainder.
  it.each([
    [{ lower: '115', upper: '150' }, 132.5, 17.5],
    [{ lower: '3.9', upper: '6.1' }, 5, 1.1],
    [{ lower: '-5', upper: '10' }, 2.5, 7.5],
    [{ lower: '80', upper: '80' }, 80, 0],
  ])('%o is stored as centre and half-width', (bounds, target, fluctuation) => {
    expect(rangeToStore(bounds)).toEqual({ target, fluctuation })
    expect(rangeToView({ target, fluctuation })).toEqual(bounds)
    expect(boundsOf(targetText([bounds]))).toEqual(bounds)
  })

  it('may have one bound', () => {
    // A range with an open side has no finite centre, so these bounds are taken through the target
    // text only.
    expect(
      [
        { lower: '', upper: '150' },
        { lower: '115', upper: '' },
      ].map((bounds) => boundsOf(targetText([bounds]))),
    ).toEqual([
      { lower: '', upper: '150' },
      { lower: '115', upper: '' },
    ])
    expect(['-150', '115-', '-5-10', '90-140', '120', ''].map((text) => rangeText(readRange(text)))).toEqual([
      '≤150',
      '≥115',
      '-5~10',
      '90-140',
      '120',
      '',
    ])
  })
})

describe('the range in force', () => {
  // The indicator's own text wins over the field's goal. Its lone '5' borrows just the half-width
  // 1.1 from the field, giving 3.9 to 6.1; the field's 9 is not used.
  it.each([
    ["the indicator's own", '3.9-6.1', { target: 9, fluctuation: 1 }, [3.9, 6.1]],
    ["the field's goal without one", '', { target: 4.4, fluctuation: 1.1 }, [3.3, 5.5]],
    ["a lone number with the field's half-width", '5', { target: 9, fluctuation: 1.1 }, [3.9, 6.1]],
    ['a lone number', '65', {}, [65, 65]],
    ['a range in the field', '', { target: '60-90' }, [60, 90]],
    ['a negative centre', '', { target: -2.5, fluctuation: 1 }, [-3.5, -1.5]],
  ] as const)('is %s', (_, target, goal, [low, high]) =>
    expect(rangesOf(flag(target, field(goal)))(0)).toEqual({ low, high }),
  )

  // Tag 4 appears as text and as number, and its newest value sets the range: 6.1 ± 1.7 is 4.4 to
  // 7.8. The untagged value's own 1 ± 1 must not count.
  const glucose = field({
    target: 5,
    fluctuation: 1.1,
    fieldValList: [
      value('7.1', '2025-03-04 12:00:00', { tagId: '4', target: 6.1, fluctuation: 1.7 }),
      value('8', '2025-03-01 12:00:00', { tagId: 4, target: 9, fluctuation: 1 }),
      value('5', '2025-03-03 08:00:00', { target: 1, fluctuation: 1 }),
    ],
  })

  it('is that of the situation in which a value was taken', () => {
    const rangeOf = rangesOf(flag('3.9-6.1', glucose))
    expect([rangeOf(0, 4), rangeOf(0, 5), rangeOf(0), rangeOf(1)]).toEqual([
      { low: 4.4, high: 7.8 },
      { low: 3.9, high: 6.1 },
      { low: 3.9, high: 6.1 },
      undefined,
    ])
    // The latest value, 7.1, is above the indicator's 6.1 but within its situation's 7.8.
    expect(indicatorStatus(flag('3.9-6.1', glucose)).statusText).toBe('正常')
    expect([goalFor(glucose, 4), goalFor(glucose, '')]).toEqual([
      { target: 6.1, fluctuation: 1.7 },
      { target: 5, fluctuation: 1.1 },
    ])
  })

  it('has one bound in a situation as well, whatever was stored with its values', () => {
    // A one-sided goal kept with a value, written directly or by goalFor, must not be read as the
    // single number 115.
    for (const kept of [{ target: '115' }, goalFor(field({ target: '115' }), 4)]) {
      const measured = field({
        target: '115',
        fieldValList: [value('130', '2025-03-04 12:00:00', { tagId: 4, ...kept })],
      })
      expect(rangesOf(flag('115-', measured))(0, 4)).toEqual({ low: 115, high: Infinity })
    }
    // The indicator has two bounds by now.
    const measured = field({
      target: 120,
      fluctuation: 10,
      fieldValList: [value('130', '2025-03-04 12:00:00', { tagId: 4, ...goalFor(field({ target: '115' }), 4) })],
    })
    // The goal kept with the value is still one-sided, so the indicator's present 110 to 130 holds
    // instead.
    expect(rangesOf(flag('110-130', measured))(0, 4)).toEqual({ low: 110, high: 130 })
  })
})

// Both bounds belong to the range, so 6.1 is normal and 6.2 is high.
test.each([
  ['6.1', '3.9-6.1', 'normal'],
  ['6.2', '3.9-6.1', 'high'],
  ['3.8mmol', '3.9-6.1', 'low'],
  ['140', '-150', 'normal'],
  ['100', '115-', 'low'],
  [' ', '3.9-6.1', 'empty'],
  ['66', '', 'unknown'],
])('%s against "%s" is %s', (fieldVal, range, verdict) =>
  expect(judgeValue({ fieldVal }, readRange(range))).toBe(verdict),
)

// A judged value outweighs `unknown` and `empty`, and `unknown` outweighs `empty`.
test.each([
  [['high', 'low'], 'mixed'],
  [['unknown', 'normal'], 'normal'],
  [['empty', 'high'], 'high'],
  [['unknown', 'empty'], 'unknown'],
  [[], 'empty'],
] as const)('%s together: %s', (verdicts, status) => expect(combineVerdicts([...verdicts]).statusKey).toBe(status))

test('the values that were measured together are one reading', () => {
  const [morning, night] = ['2025-03-04 08:00:00', '2025-03-04 21:00:00']
  const tagList = [{ id: 3, tagName: '睡前' }]
  const fieldList = [
    field({
      fieldValList: [
        value('150', morning, { remark: '头晕' }),
        value('130', night),
        value('128', night),
        value('1', ''),
      ],
    }),
    field({ id: 2, fieldValList: [value('80', night), value('95', morning), value('70', night, { tagId: 3 })] }),
  ]
  const shown = readingsOf({ tagList, fieldList }).map(({ time, sceneName, remark, values }) => [
    time.slice(11, 13),
    values.map((one) => `${one.place}:${one.value.fieldVal}`).join(' '),
    sceneName || remark,
  ])
  // At night, 130 and 80 pair up; 128 is a second value of the same field and 70 has another
  // situation, so each stands alone. The value without a time is left out, and the newest reading
  // comes first.
  expect(shown).toEqual([
    ['21', '0:130 1:80', ''],
    ['21', '0:128', ''],
    ['21', '1:70', '睡前'],
    ['08', '0:150 1:95', '头晕'],
  ])
})

// Plain text order would fail here: '2025-3-4 7:08' sorts after '2025-03-04 07:09:00'. The ISO row
// is in UTC, and unreadable or empty times count as older than a real one.
test.each([
  ['2025-03-04 08:00:00', '2025-03-04 08:00:01'],
  ['2025-3-4 7:08', '2025-03-04 07:09:00'],
  ['2025-03-04 07:08:00', '2025/3/4 7:09'],
  ['2025-03-09 23:00:00', '2025-3-10'],
  ['2025/12/31 9:00', '2026-1-1 8:00'],
  ['2025-03-04T07:08:09.000', '2025-03-04 07:08:10'],
  ['2025-03-04 07:08:00', new Date(2025, 2, 4, 7, 9).toISOString()],
  ['unknown', '2025-03-04 07:08:00'],
  ['', '2025-3-4'],
])('"%s" was measured before "%s", in whichever order they are listed', (older, newer) => {
  const [before, after] = [value('1', older), value('2', newer)]
  expect(measuredTime(before) < measuredTime(after)).toBe(true)
  expect([pickLatestVal([before, after]), pickLatestVal([after, before])]).toEqual([after, after])
})

describe('a target date', () => {
  it('stays the same, whatever hour the indicator was created at', () => {
    for (const createTime of ['2025-03-05 00:10:00', '2025-03-05 23:50:00']) {
      // 26 days left in March, then 30, 31 and 5 make 92. Counting elapsed hours instead could let
      // the hour of creation shift the day.
      const reachTime = reachTimeOf('2025-06-05', createTime)
      expect([reachTime, targetDay({ createTime, reachTime })]).toEqual([92, '2025-06-05'])
    }
    expect(targetDay({ createTime: '2025-03-05 08:00:00', reachTime: '2025-07-01' })).toBe('2025-07-01')
    expect(targetDay({ createTime: '', reachTime: 3 })).toBe('')
  })

  it('may lie eleven years ahead', () => {
    // 2035 has no 29 February, so the day moves on to 1 March.
    expect([longTermDay('2025-03-05'), longTermDay('2024-02-29')]).toEqual(['2036-03-05', '2035-03-01'])
    expect([isLongTermDay('2036-03-05', '2025-03-05'), isLongTermDay('2035-03-05', '2025-03-05')]).toEqual([
      true,
      false,
    ])
  })
})
