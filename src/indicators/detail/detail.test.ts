/*
 * Checks how an indicator's records become chart points, goals, judgements and words, without a
 * screen or a backend. Small builders make records, fields and flags; the glucose flag is shared
 * by several tests, the others build their own. Dates are fixed and today is passed in where it
 * matters, so results don't depend on the clock.
 */
import { expect, it, test } from 'vitest'
import type { Flag, FlagRecord, QualitativeField } from '@/contract/qualitative.ts'
import { readingsOf, timeOfLast } from '@/domain/readings.ts'
import {
  clockLabel,
  dayLabel,
  goalsOf,
  judgedBy,
  presentValues,
  progressText,
  readingText,
  withNumbers,
} from './summary.ts'
import { trendFields, trendsOf } from './trends.ts'

/**
 * Shared by records and fields, so no two of them have the same id.
 */
let ids = 0
/**
 * `rest` comes last and may override anything, such as the tag and its own goal.
 */
const value = (fieldVal: string, valCreateTime: string, rest: Partial<FlagRecord> = {}): FlagRecord => ({
  id: ++ids,
  fieldVal,
  valCreateTime,
  createTime: valCreateTime,
  tagId: '',
  remark: '',
  target: '',
  fluctuation: '',
  ...rest,
})
const field = (fieldName: string, unit: string, ...fieldValList: FlagRecord[]): QualitativeField => ({
  id: ++ids,
  fieldName,
  unit,
  target: '',
  fluctuation: '',
  fieldValList,
})
/**
 * A goal of 6.1 with a fluctuation of 1.7 makes the range 4.4-7.8 that the tests below expect.
 */
const afterMeal = { tagId: 4, tagName: '餐后', target: 6.1, fluctuation: 1.7 }
/**
 * Just the parts that the tested functions need, hence the cast. The second situation has an empty
 * id and no readings in these tests.
 */
const flagOf = (target: string, ...fieldList: QualitativeField[]) =>
  ({
    target,
    qualitative: {
      fieldList,
      selectTagList: [
        { id: 4, tagName: '餐后' },
        { id: '', tagName: '运动后' },
      ],
    },
  }) as unknown as Flag

/**
 * Newest first for the two usable values, 7.1 and 5. The other three each lack something: a
 * number, any value, or a time.
 */
const glucose = flagOf(
  '3.9-6.1',
  field(
    '血糖（指尖）',
    'mmol/L',
    value('7.1', '2025-03-05 12:30:00', afterMeal),
    value('5', '2025-03-05 07:00:00'),
    value('高', '2025-03-04 07:00:00'),
    value('', '2025-03-06 07:00:00', { tagId: 9 }),
    value('6', ''),
  ),
)

// The points come out oldest first. 5 is held against the general upper end 6.1, while 7.1 carries
// 7.8 from its own tag. A situation without readings still gets a chart, empty and with the
// general range.
test('a chart shows each usable value once, and a situation its own with its own goal', () => {
  const [all, meals, sports] = trendsOf(glucose)
  expect(all!.series[0]!.map((point) => [point.value, point.range?.high])).toEqual([
    [5, 6.1],
    [7.1, 7.8],
  ])
  expect([all, meals, sports].map((trend) => [trend!.name, trend!.series[0]!.length, trend!.ranges[0]])).toEqual([
    ['整体趋势', 2, { low: 3.9, high: 6.1 }],
    ['餐后', 1, { low: 4.4, high: 7.8 }],
    ['运动后', 0, { low: 3.9, high: 6.1 }],
  ])
  expect(trendFields(glucose.qualitative)).toEqual([{ name: '血糖（指尖）', unit: 'mmol/L' }])
})

// The note in brackets is dropped from the name here, though `trendFields` keeps it. A field
// without a target has no goal to list.
test('goals are those of the fields, and of situations that have others', () => {
  expect(goalsOf(glucose)).toEqual([
    { name: '血糖', text: '3.9-6.1 mmol/L' },
    { name: '血糖', scene: '餐后', text: '4.4-7.8 mmol/L' },
  ])
  expect(goalsOf(flagOf('', field('次数', '单位')))).toEqual([])
})

// 7.6 lies outside 3.9-6.1, but its tag brings 4.4-7.8, and that is the one shown. A tag without a
// goal lends its name to the general range. The name is said once if both fields share it;
// otherwise each range has its own, with 整体 for the untagged one.
test('the range on show is the one by which the present value is judged', () => {
  const afterLunch = field('血糖', 'mmol/L', value('7.6', '2025-03-05 12:30:00', afterMeal))
  expect(judgedBy(flagOf('3.9-6.1', afterLunch))).toBe('餐后 4.4-7.8 mmol/L')
  const morning = { tagId: 5, tagName: '早晨' }
  const pressure = (lower: Partial<FlagRecord>) =>
    flagOf(
      '90-140/60-90',
      field('收缩压', 'mmHg', value('150', '2025-03-05 08:00:00', morning)),
      field('舒张压', 'mmHg', value('80', '2025-03-05 08:00:00', lower)),
    )
  expect(judgedBy(pressure(morning))).toBe('早晨 90-140 mmHg / 60-90 mmHg')
  expect(judgedBy(pressure({}))).toBe('早晨 90-140 mmHg / 整体 60-90 mmHg')
})

// The target is split by field: 150 exceeds 140, 80 lies within 60-90. A field without records
// shows a dash and does not count as out.
test('what is out of its range now', () => {
  const time = '2025-03-05 08:00:00'
  const pressure = flagOf(
    '90-140/60-90',
    field('收缩压', 'mmHg', value('150', time)),
    field('舒张压', 'mmHg', value('80', time)),
    field('脉搏', ''),
  )
  expect(presentValues(pressure).map(({ text, isOut }) => `${text}${isOut ? '!' : ''}`)).toEqual(['150!', '80', '-'])
})

// Today is 2025-03-05. Calendar days count, so 23:30 on the 1st already makes 4. Progress stops at
// the full length, as in 3/3; 3650 days is the longest term still counted; an end date is turned
// into a length, here 10 days. Without a start or an end the text is empty.
it.each([
  [90, '2025-03-01 23:30:00', '4/90 天'],
  [3, '2025-03-01 08:00:00', '3/3 天'],
  [3650, '2025-03-05 08:00:00', '0/3650 天'],
  [3651, '2025-03-05 08:00:00', '长期'],
  ['2025-03-11', '2025-03-01 08:00:00', '4/10 天'],
  [90, '', ''],
  ['', '2025-03-01 08:00:00', ''],
])('%s days from %s on have passed as "%s"', (reachTime, createTime, text) =>
  expect(progressText({ reachTime, createTime }, '2025-03-05')).toBe(text),
)

test('readings in words', () => {
  const time = '2025-03-05 08:05:00'
  const text = (...fields: [string, string][]) =>
    readingText({
      values: fields.map(([fieldVal, unit], place) => ({
        place,
        field: field('', unit),
        value: value(fieldVal, time),
      })),
    })
  // Equal units are written once, after the last value. Where they differ, each value keeps its
  // own, and the placeholder 单位 is not shown.
  expect([text(['120', 'mmHg'], ['80', 'mmHg']), text(['120', 'mmHg'], ['80', '单位']), text(['5', ''])]).toEqual([
    '120/80 mmHg',
    '120 mmHg / 80',
    '5',
  ])
  // The year appears by distance, not by calendar year: 2024-03-06 is 364 days back and goes
  // without, 2024-03-05 is 365 days back and has it.
  expect(
    ['2025-03-05 08:05', '2025-03-04 08:05', '2024-03-06 08:05', '2024-03-05 08:05'].map((day) =>
      dayLabel(day, '2025-03-05'),
    ),
  ).toEqual(['今天', '昨天', '3月06日', '2024年3月05日'])
  expect(clockLabel(time)).toBe('08:05')
  // The record of the 6th is later but has no number, so the last reading is the 7.1 of the 5th.
  expect(withNumbers(readingsOf(glucose.qualitative), 1).map(readingText)).toEqual(['7.1 mmol/L'])
})

// `timeOfLast` gives a time from which `readingsOf` may start, so that older records need not be
// put together. The short way must give the same last readings as the full one.
test('the last readings are the same when only they are put together', () => {
  const day = (date: number) => `2025-03-${String(date).padStart(2, '0')} 08:00:00`
  // The day is part of the value, 109 for the 9th, so a wrong order shows in the text. The dates
  // are out of order on purpose.
  const upper = [4, 1, 9, 2, 7].map((date) => value(String(100 + date), day(date)))
  const lower = [7, 10, 3].map((date) => value(String(60 + date), day(date)))
  const { qualitative } = flagOf(
    '',
    // Without a number, in another form, and without a time.
    field('收缩压', 'mmHg', value('', day(12)), ...upper, value('111', '2025/3/11 08:00'), value('1', '')),
    field('舒张压', 'mmHg', ...lower),
  )
  const lastOf = (count: number, since = '') => withNumbers(readingsOf(qualitative, since), count).map(readingText)
  // The 11th, 10th, 9th and 7th. Both fields have a value at the same time on the 7th, which makes
  // one reading of two, and the date with slashes takes its place among the others.
  expect(lastOf(4, timeOfLast(4, qualitative))).toEqual(['111 mmHg', '70 mmHg', '109 mmHg', '107/67 mmHg'])
  // 20 is more than there are, so everything must come back.
  for (const count of [1, 2, 3, 5, 20]) expect(lastOf(count, timeOfLast(count, qualitative))).toEqual(lastOf(count))
  // Proves that the starting time really leaves something out; equal results alone would not.
  expect(readingsOf(qualitative, timeOfLast(2, qualitative)).length).toBeLessThan(readingsOf(qualitative).length)
})
