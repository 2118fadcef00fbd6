/*
 * Checks how tracked indicators are judged, counted and compared with the week before, on flags
 * put together by small builders. A goal can sit on a reading, on a field or on the whole flag,
 * and the cases use all three, or none so that the range of the kind decides. Today is 12 March
 * 2025, and the shown week has the two days before it.
 */
import { expect, test } from 'vitest'
import type { Flag, FlagRecord, QualitativeField } from '@/contract/qualitative.ts'
import { indicatorStatus } from '@/domain/metricVerdict.ts'
import { indicatorItems, indicatorOverview, lastIndicatorItems, validIndicators } from './indicators.ts'
import { indicatorSummary } from './reportTexts.ts'

const today = '2025-03-12'
/**
 * Today is left out here because indicatorItems adds it itself: a reading of the 12th counts as
 * well.
 */
const days = ['2025-03-10', '2025-03-11']
/**
 * Measured and recorded at the same minute unless `rest` says otherwise. The recording time
 * decides the week and which values form one reading; the measuring time decides the age and which
 * value is newest.
 */
const value = (fieldVal: string, measured: string, rest: Partial<FlagRecord> = {}): FlagRecord => ({
  id: 1,
  fieldVal,
  valCreateTime: `${measured}:00`,
  createTime: `${measured}:00`,
  tagId: '',
  remark: '',
  target: '',
  fluctuation: '',
  ...rest,
})
const field = (fieldValList: FlagRecord[], rest: Partial<QualitativeField> = {}): QualitativeField => ({
  id: 1,
  fieldName: '值',
  unit: 'mmHg',
  target: '',
  fluctuation: '',
  fieldValList,
  ...rest,
})
const flag = (type: string, fieldList: QualitativeField[], rest: Partial<Flag> = {}) =>
  ({
    id: 7,
    name: '',
    qualitativeId: 3,
    createTime: '2025-01-01 08:00:00',
    reachTime: 30,
    qualitative: { id: 3, name: '指标', type, fieldList },
    ...rest,
  }) as Flag
/**
 * 5 ± 1.1 is 3.9 to 6.1, and 6.1 ± 1.7 is 4.4 to 7.8, so the same 7.2 is too high before a meal
 * and fine after one.
 */
const fasting = { tagId: 3, target: 5, fluctuation: 1.1 }
const afterMeal = { tagId: 4, target: 6.1, fluctuation: 1.7 }
/** one each morning, the last one today */
const daily = (...texts: string[]) => texts.map((text, at) => value(text, `2025-03-1${at} 08:00`))
const itemOf = (one: Flag) => indicatorItems([one], days, today)[0]

// The pressure given by daily reads 150/95, 80/50 and 120/80: three readings, since both fields
// share a time, and two outside. Too high and too low together give "high", even though the newest
// is normal. For the fasting values, 9.9 of 2 March is outside the week, so just one of the three
// counted readings is out of range. 9.06 is shown as 9.1, and a date gets its year once it is 365
// days old.
test.each<[string, Flag, object]>([
  [
    'is judged by its kind without a goal',
    flag('pressure', [field([value('120', '2025-03-11 08:00')]), field([value('80', '2025-03-11 08:00')])]),
    { latestVal: '120/80', unit: 'mmHg', status: 'normal', count: 1, relTime: '昨天' },
  ],
  [
    'has its bound within its goal',
    flag('bodyTemper', [field([value('37.2', '2025-03-12 08:00')], { target: 36.65, fluctuation: 0.55 })]),
    { status: 'normal', relTime: '今天' },
  ],
  [
    'was out of range in one of its situations, and is fine now',
    flag('glucose', [
      field([
        value('9.9', '2025-03-02 07:00', fasting),
        value('7.2', '2025-03-10 07:00', fasting),
        value('7.2', '2025-03-10 10:00', afterMeal),
        value('5.5', '2025-03-11 07:00', fasting),
      ]),
    ]),
    { latestVal: '5.5', status: 'high', count: 3, outside: 1 },
  ],
  [
    'was too high, once in both fields, and too low',
    flag('pressure', [field(daily('150', '80', '120')), field(daily('95', '50', '80'))], { target: '90-140/60-90' }),
    { latestVal: '120/80', status: 'high', count: 3, outside: 2 },
  ],
  [
    'has old values only',
    flag('glucose', [field([value('9.06', '2025-03-01 08:00')])]),
    { status: 'none', count: 0, latestVal: '9.1', relTime: '03/01' },
  ],
  [
    'has values of another year only',
    flag('glucose', [field([value('9', '2023-03-01 08:00')])]),
    { latestVal: '9', relTime: '2023/03/01' },
  ],
  [
    'was measured before, and recorded today',
    flag('glucose', [field([value('9', '2025-03-01 08:00', { createTime: '2025-03-12 09:00:00' })])]),
    { status: 'high', count: 1, relTime: '03/01' },
  ],
  [
    'was measured after a meal',
    flag('glucose', [field([value('7.6', '2025-03-11 10:00', { tagId: 4, tagName: '餐后2小时' })])]),
    { latestVal: '7.6', relTime: '昨天 餐后2小时' },
  ],
  [
    'holds words',
    flag('custom', [field([value('阴性', '2025-03-11 08:00')])]),
    { status: 'none', count: 1, latestVal: '阴性' },
  ],
])('an indicator that %s', (_, one, expected) => expect(itemOf(one)).toMatchObject(expected))

// The upper goal is 90 to 140, the lower 60 to 90. 118 is too high and 50 too low for the lower
// field; with 150/50 both directions occur, and high wins.
test.each([
  ['132', '118', 'high'],
  ['132', '50', 'low'],
  ['150', '50', 'high'],
  ['120', '80', 'normal'],
])('a pressure of %s/%s has one verdict, on its page and here', (upper, lower, status) => {
  const values = (text: string) => [value(text, '2025-03-11 08:00')]
  const one = flag('pressure', [field(values(upper)), field(values(lower))], { target: '90-140/60-90' })
  expect(itemOf(one)!.status).toBe(status)
  expect(indicatorStatus(one).statusText).toBe(status === 'normal' ? '正常' : '待改善')
})

// Any stored value would keep the indicator valid whatever its age, so the field has to be empty
// for the period to decide. Without a newest value there is no item either.
test('one without a value counts until its time is over', () => {
  const empty = flag('custom', [field([])])
  // Thirty days from the hour at which it was created.
  expect(validIndicators([empty], new Date('2025-01-31T07:59:00'))).toHaveLength(1)
  expect(validIndicators([empty], new Date('2025-01-31T08:01:00'))).toHaveLength(0)
  expect(itemOf(empty)).toBeUndefined()
})

test('the week before is judged by the same rule, and by what was known then', () => {
  const flags = [
    flag('glucose', [
      field([value('9', '2025-03-04 08:00'), value('5.2', '2025-03-05 08:00'), value('5', '2025-03-11 08:00')]),
    ]),
  ]
  // The days and today, moved back by seven, are 3 to 5 March. They hold 9 and 5.2, so the count
  // is 2 with one outside, against a single normal reading now: one more normal indicator, one
  // reading fewer.
  const [items, last] = [indicatorItems(flags, days, today), lastIndicatorItems(flags, days, today)]
  expect(last).toMatchObject([{ latestVal: '5.2', status: 'high', count: 2, outside: 1 }])
  const overview = indicatorOverview(items, last)
  expect(overview).toMatchObject({ normal: 1, judged: 1, delta: 1, weekCount: 1, weekDelta: -1 })
  expect(indicatorSummary(overview)).toBe('1 项指标全部达标；记录多些，趋势更稳')
  // No items for the week before means no comparison, which is not the same as a difference of 0.
  expect(indicatorOverview(items, []).delta).toBeUndefined()
})

test('a week that is over does not spoil the one before it', () => {
  const lastWeek = Array.from({ length: 7 }, (_, at) => `2025-03-0${at + 3}`)
  const values = [value('5.2', '2025-02-26 08:00'), ...lastWeek.map((day) => value('9', `${day} 08:00`))]
  const flags = [flag('glucose', [field(values)])]
  // A week ago was 5 March, inside the shown week of the 3rd to the 9th, so the verdict for the
  // week before stops at 2 March and sees just the 5.2. If it went on to the 5th, the 9s would
  // make that week high too, and the delta would be 0 instead of -1.
  const last = lastIndicatorItems(flags, lastWeek, today)
  expect(indicatorOverview(indicatorItems(flags, lastWeek, today), last)).toMatchObject({ normal: 0, delta: -1 })
})
