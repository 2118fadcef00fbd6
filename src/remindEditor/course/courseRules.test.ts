/*
 * Checks the rules that turn the stages of a course into its span, its summary, the first day of a
 * next stage and a warning about overlaps. The rules get plain rows and a fixed today, so no page,
 * backend or real clock takes part. Rows come from toStageRow in two kinds: stage makes stored
 * ones with an id, pending makes ones that wait with a _localId. Several rules depend on that
 * difference.
 */
import { expect, test } from 'vitest'
import { toStageRow } from '@/domain/treatmentStage.ts'
import { formatStageEndDate, nextStart, overlapOf, spanOf, spanText, summaryOf } from './courseRules.ts'
import type { Span } from './courseRules.ts'

/**
 * The dates in the tables are chosen around this day. Moving it changes the expected statuses and
 * start days.
 */
const today = '2026-03-05'
const span = (remindTime: string, remindTimeEnd = '', remindTimeTime = '', remindTimeEndTime = ''): Span => ({
  remindTime,
  remindTimeEnd,
  remindTimeTime,
  remindTimeEndTime,
})

// The expected values are first day, last day, start time and end time. Each time comes from the
// stage that supplied the day: 5 January brings 08:00:00 and 1 March brings 12:00:00. 2026/2/1 is
// the same day as 2026-02-01, so the first spelling stays.
test.each<[string, Span[], string[]]>([
  ['no stage: the first day, and no end', [], ['2026-01-01', '', '00:00', '23:59']],
  [
    'from the earliest to the latest',
    [
      span('2026-02-01', '2026-02-09'),
      span('2026-01-05', '2026-01-20', '08:00:00'),
      span('2026-02-03', '2026-03-01', '', '12:00:00'),
    ],
    ['2026-01-05', '2026-03-01', '08:00:00', '12:00:00'],
  ],
  ['a stage without an end lasts its first day', [span('2026-02-01')], ['2026-02-01', '2026-02-01', '00:00', '23:59']],
  [
    'of equal ones the first',
    [span('2026-02-01', '2026-02-02', '00:00'), span('2026/2/1', '2026-02-02', '00:00:00')],
    ['2026-02-01', '2026-02-02', '00:00', '23:59'],
  ],
  [
    'what can not be read is passed over',
    [span('早', '晚'), span('2026-02-01', '2026-02-02')],
    ['2026-02-01', '2026-02-02', '00:00', '23:59'],
  ],
])('the span of a course: %s', (_, spans, expected) => {
  // Object.values makes the order of the keys in the result part of the test.
  expect(Object.values(spanOf(spans, '2026-01-01'))).toEqual(expected)
})

test('a span is the same in whatever form it is written', () => {
  expect(spanText(span('2026-02-01 00:00:00', '2026/02/09', '8:00', ''))).toBe(
    spanText(span('2026-02-01', '2026-02-09', '08:00:00', '23:59:59')),
  )
})

const stage = (remindTime: string, remindTimeEnd: string, createTime = '2026-01-01') =>
  toStageRow(
    { id: 1, medicineName: '泼尼松', takeTime: '08:00', dose: 1, remindTime, remindTimeEnd, createTime },
    0,
    today,
  )

// Days run from the first to the last, both included: 1 to 10 March is 10 days, though the stages
// cover only four, and 5 March in the gap still counts as running. A pause outranks an end that
// has passed, and a cut-off outranks a start that is still to come.
test.each<[string, Parameters<typeof summaryOf>[0], Parameters<typeof summaryOf>[1], object]>([
  ['without a stage', [], undefined, { days: '--', end: '--', status: '待开始' }],
  [
    'without a stage, stored',
    [],
    { remindTime: '2026-01-01', remindTimeEnd: '2026-02-01' },
    { days: '--', status: '已结束' },
  ],
  [
    'gaps count',
    [stage('2026-03-01', '2026-03-02'), stage('2026-03-09', '2026-03-10')],
    undefined,
    { days: '10天', end: '3月10日', status: '进行中' },
  ],
  ['over', [stage('2026-03-01', '2026-03-04')], undefined, { status: '已结束' }],
  ['paused after its end', [stage('2026-03-01', '2026-03-04')], { isPause: '1' }, { status: '已暂停' }],
  ['ended before its start', [stage('2026-04-01', '2026-04-04')], { isCutOff: 1 }, { status: '已结束' }],
  [
    'one long-term stage',
    [stage('2026-03-01', '2026-03-04'), stage('2026-03-01', '2037-03-01')],
    undefined,
    { days: '长期有效', end: '长期有效', isLongTerm: true, status: '进行中' },
  ],
])('the summary of a course: %s', (_, rows, course, expected) =>
  expect(summaryOf(rows, course, today)).toMatchObject(expected),
)

const pending = (remindTime: string, remindTimeEnd: string, medicineName = '泼尼松') =>
  toStageRow({ _localId: 's_1', medicineName, takeTime: '08:00', remindTime, remindTimeEnd }, 1, today)

// The waiting stage covers today, yet on its own it is 未保存. Beside a stored course that ended on 1
// March it doesn't bring the course back to life.
test('what is not stored yet runs nowhere', () => {
  const running = pending('2026-03-01', '2026-04-01')
  expect(summaryOf([running], undefined, today).status).toBe('未保存')
  const over = { remindTime: '2026-02-01', remindTimeEnd: '2026-03-01' }
  expect(summaryOf([stage('2026-02-01', '2026-03-01'), running], over, today).status).toBe('已结束')
})

// An end on 31 March gives 1 April. An end on 31 January would give 1 February, which is past, so
// today is taken. A course without stages keeps its own first day even if that is past.
test.each<[string, Parameters<typeof nextStart>[0], string]>([
  ['the first stage begins with the course', [], '2026-02-01'],
  ['another one on the day after', [pending('2026-03-01', '2026-03-31')], '2026-04-01'],
  ['but on none that is over', [pending('2026-01-01', '2026-01-31')], today],
  ['without an end there is no day after', [pending('2026-03-01', '2037-03-05')], today],
])('%s', (_, rows, day) => expect(nextStart(rows, '2026-02-01', today)).toBe(day))

test('only stages of one medicine overlap, and only while one of them can still be changed here', () => {
  const [march, april, all] = [
    pending('2026-03-01', '2026-03-31'),
    pending('2026-04-01', '2026-04-30'),
    pending('2026-03-31', '2037-03-31'),
  ]
  expect(overlapOf([march, april])).toBeUndefined()
  // 钙片 has the same days as march but is another medicine. The long stage begins on march's last
  // day, and that one day is enough. It also meets april, but april isn't in this list.
  expect(overlapOf([march, pending('2026-03-01', '2026-03-31', '钙片'), all])).toEqual([march, all])
  // Two stored stages are not reported. One waiting stage in the pair is enough, as the next check
  // shows.
  expect(overlapOf([stage('2026-03-01', '2026-03-31'), stage('2026-03-01', '2026-03-31')])).toBeUndefined()
  expect(overlapOf([stage('2026-03-01', '2026-03-31'), march])?.[1]).toBe(march)
})

// The two ends are a day apart. 2036 is ten calendar years after 2026 and is still written as a
// date; 2037 is eleven and counts as long-term.
test('calendar years decide what lasts long', () => {
  expect(formatStageEndDate(stage('2026-03-01', '2036-12-31'), today)).toBe('2036年12月31日')
  expect(formatStageEndDate(stage('2026-03-01', '2037-01-01'), today)).toBe('长期有效')
})
