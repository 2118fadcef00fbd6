/*
 * Checks the timeline in a browser, from stored case data through events and rows to the drawn
 * components. Many tests call build, which lays the given sources over one fixed case and returns
 * their events in order, and compare the short texts that brief makes of them. The fixtures of
 * remind, clock and record fit together by default: same medicine, same taker, same day, so a test
 * states just what differs. Tests of folding and scrolling make their events by hand, and the last
 * test opens the whole screen with a signed-in account.
 */
import { expect, test } from 'vitest'
import { page } from 'vitest/browser'
import { render } from 'vitest-browser-vue'
import { h, ref } from 'vue'
import type { CaseDetail, CaseRecord } from '@/contract/case.ts'
import type { Remind } from '@/contract/remind.ts'
import { addDays } from '@/domain/days.ts'
import type { TzAdapter } from '@/domain/tzAdapter.ts'
import { $post } from '@/shell/backend/http.ts'
import { failNext, signInRegistered } from '../../../tests/setup/account.ts'
import { openScreen } from '../../../tests/setup/openScreen.ts'
import { doseEvents, firstDoses } from './doseEvents.ts'
import { momentAt, reportTimeOf } from './eventTime.ts'
import { bodyOf, eventsInOrder, hmOf, metricEvents, photoEvents, recordEvents, visitEvents } from './events.ts'
import type { EventType, TimelineEvent } from './events.ts'
import { dayHeading, dayMarks, filterLabel, summaryOf, timelineRows, toggleType } from './rows.ts'
import type { FoldRow } from './rows.ts'
import EventLine from './EventLine.vue'
import TimelineList from './TimelineList.vue'

/**
 * Person 7 and medicine 3 are what the reminders below are matched against; takeUser 8 stands for
 * somebody else.
 */
const detail = {
  id: 1,
  caseName: '高血压',
  caseUser: 7,
  medicineList: [{ id: 3, medicineName: '阿司匹林' }],
  flagList: [],
  casePhoto: '',
  casePhotoName: '',
}
interface Sources {
  detail?: object
  records?: CaseRecord[]
  reminds?: Remind[]
  tz?: TzAdapter
}
/**
 * Fields in detail replace those of the fixed case whole. The records are read as of 2025-03-12,
 * which decides whether a plan with an end date still runs; visits stay empty.
 */
function build({ detail: own, records = [], reminds = [], tz }: Sources) {
  const of = { ...detail, ...own } as unknown as CaseDetail
  return eventsInOrder({
    metrics: metricEvents(of),
    told: recordEvents(records, of, reminds, '2025-03-12'),
    doses: doseEvents(reminds, of, tz),
    photos: photoEvents(of),
    visits: visitEvents([]),
  })
}
/**
 * An event without a time leaves two spaces after its day, which the expected texts have to
 * repeat.
 */
const brief = (events: TimelineEvent[]) =>
  events.map((event) => [event.day, hmOf(event), event.title, bodyOf(event)].join(' '))

/**
 * Times and doses pair up by position: 08:00 goes with 1 and 20:00 with 2.
 */
const remind = (fields: object) =>
  ({
    id: 5,
    medicineName: '阿司匹林',
    takeUser: 7,
    takeTime: '08:00;20:00',
    dose: '1;2',
    unit: '片',
    clockList: [],
    ...fields,
  }) as unknown as Remind
/**
 * clockTime is the time of the dose, createTime the moment it was stored; the two differ on
 * purpose, as several tests turn on which of them is shown.
 */
const clock = (clockTime: string, dose?: string) => ({
  clockDate: '2025-03-01',
  clockTime,
  createTime: '2025-03-01 08:10:00',
  dose,
})
const record = (caseContent: string, recordTime = '2025-03-01 08:00:00') =>
  ({ id: 9, caseContent, recordTime }) as unknown as CaseRecord

test('only doses that were taken show, those of the person of the case or filed under it', () => {
  // The first clock-in has no dose of its own and takes the 1 planned for 08:00; the second says
  // 3, which wins over the planned 2.
  const clockList = [clock('08:00'), clock('20:00', '3')]
  expect(brief(build({ reminds: [remind({ clockList })] }))).toEqual([
    '2025-03-01 08:00 阿司匹林 1片',
    '2025-03-01 20:00 阿司匹林 3片',
  ])
  expect(build({ reminds: [remind({ clockList, takeUser: 8 })] })).toEqual([])
  // A reminder can name its case by caseId or by a nested case; either is enough to show doses of
  // another taker.
  for (const filed of [{ caseId: 1 }, { cases: { id: 1, caseName: '高血压' } }])
    expect(build({ reminds: [remind({ clockList, takeUser: 8, ...filed })] })).toHaveLength(2)
})

test('where the clock-ins that are read begin, the timeline says so, if a medicine was taken before', () => {
  // The last argument is the first day whose clock-ins were read; remindTime is when the plan
  // began.
  const found = (remindTime: string, fields = {}) => {
    const reminds = [remind({ remindTime, clockList: [clock('08:00')], ...fields })]
    return firstDoses(reminds, detail as unknown as CaseDetail, '2025-03-01')
  }
  const wordOn = (...given: Parameters<typeof found>) => brief(found(...given))
  expect(wordOn('2025-02-28')).toEqual([
    '2025-03-01  更早的打卡未显示 时间线只显示近半年的用药打卡，不代表之前没有服药',
  ])
  // The hint stands on a day without being an event of it, so the calendar must not mark that day.
  expect(dayMarks(found('2025-02-28'))).toEqual(new Map())
  // No hint without a clock-in, nor for a plan that begins on the very day the reading does, nor
  // for another person's medicine.
  expect(wordOn('2025-02-28', { clockList: [] })).toEqual([])
  expect(wordOn('2025-03-01')).toEqual([])
  expect(wordOn('2025-02-28', { takeUser: 8 })).toEqual([])
})

test('abroad, doses show at the times that were set, those of the days before the journey too', () => {
  // The shift is 780 minutes, 13 hours: the third clock-in, stored as 21:00, shows as 08:00. The
  // first two were made before the shift was applied and keep the 08:00 they were stored with.
  const tz = { on: true, deltaMin: 780, applyDate: '2025-03-01', applyTime: Date.parse('2025-03-01T12:00:00+08:00') }
  const on = (clockDate: string, clockTime: string, createTime: string) => ({
    ...clock(clockTime),
    clockDate,
    createTime,
  })
  const clockList = [
    on('2025-02-28', '08:00', '2025-02-28 08:05:00'),
    on('2025-03-01', '08:00', '2025-03-01 08:05:00'),
    on('2025-03-02', '21:00', '2025-03-02 21:05:00'),
  ]
  expect(build({ reminds: [remind({ takeTime: '21:00', clockList })], tz }).map(hmOf)).toEqual([
    '08:00',
    '08:00',
    '08:00',
  ])
})

test('a dose that was taken before the plan was changed that day keeps its amount', () => {
  // Both clock-ins were stored before the change at 13:00, at 08:10 and 12:05, so their amounts
  // come from the older entry: 08:00 gives 2 and 12:00 gives 1. The reminder's own dose already
  // holds the new plan and would give wrong amounts.
  const remindTakeTimeList = [
    { takeTime: '08:00;12:00', dose: '2;1', createTime: '2025-02-01 00:00:00' },
    { takeTime: '09:00;21:00', dose: '1.5;0.5', createTime: '2025-03-01 13:00:00' },
  ]
  const clockList = [clock('08:00'), { ...clock('12:00'), createTime: '2025-03-01 12:05:00' }]
  const changed = remind({ takeTime: '09:00;21:00', dose: '1.5;0.5', remindTakeTimeList, clockList })
  expect(build({ reminds: [changed] }).map(bodyOf)).toEqual(['2片', '1片'])
})

test('clock-ins of one day that share a time, or have none, are told apart', () => {
  const clockIn = (clockTime: string, recorded: string) => ({
    ...clock(clockTime),
    createTime: `2025-03-01 ${recorded}:00`,
  })
  const times = (...clockList: object[]) => build({ reminds: [remind({ clockList })] }).map(hmOf)
  // Of two clock-ins for 08:00, the one stored at 08:05 keeps the planned time and the other shows
  // when it was stored, whichever comes first in the list.
  expect(times(clockIn('08:00', '19:40'), clockIn('08:00', '08:05'))).toEqual(['08:00', '19:40'])
  // Stored at the same moment, they can't be told apart by that, so the second moves on to the
  // plan's next time, 20:00.
  expect(times(clockIn('08:00', '08:00'), clockIn('08:00', '08:00'))).toEqual(['08:00', '20:00'])
  // Without a time, a clock-in stored at 08:05 goes to the planned 08:00; one that holds two times
  // counts as two doses.
  expect(times(clockIn('', '08:05'))).toEqual(['08:00'])
  expect(times(clockIn('08:00;20:00', '08:00'))).toEqual(['08:00', '20:00'])
})

// Tags and mentions of the case's own name drop out, while "#1 号房" stays because it names no case.
// The numbers after 已停服 are reminder ids: 5 is known and gives its medicine's name, 6 and 7 are
// not and add none. The same word inside a sentence is an ordinary note.
test.each([
  [
    '<p>今天 <span class="mention" data-denotation-char="#">#高血压</span>头晕</p><p>#1 号房 #高血压</p>',
    '记录过程 今天 头晕 #1 号房',
  ],
  ['已停服,5,6', '药方调整 阿司匹林 已停服'],
  ['已停服,7', '药方调整 已停服'],
  ['<p>医生说已停服</p>', '记录过程 医生说已停服'],
  ['<p>【用药】阿司匹林｜1片</p>', '阿司匹林 1片'],
])('the record %s reads "%s"', (html, text) => {
  // The record marked 【用药】 tells of the same dose as this clock-in, and the two must come out as a
  // single event.
  const clockList = html.includes('【') ? [clock('08:00')] : []
  expect(brief(build({ records: [record(html)], reminds: [remind({ isCutOff: 1, clockList })] }))).toEqual([
    `2025-03-01 08:00 ${text}`,
  ])
})

// Seen from 2025-03-12, a stage ending on 2025-04-01 still runs and one ending on 2025-03-02 is
// over. A plan of the same medicine for person 8 says nothing about this case.
test.each([
  ['the plan was restarted', [remind({ isCutOff: 0 })], true],
  ['its next stage runs', [remind({ isCutOff: 1 }), remind({ id: 6, remindTimeEnd: '2025-04-01' })], true],
  ['that one is over too', [remind({ isCutOff: 1 }), remind({ id: 6, remindTimeEnd: '2025-03-02' })], false],
  ['somebody else takes it', [remind({ isCutOff: 1 }), remind({ id: 6, takeUser: 8 })], false],
])('the end of a plan tells whether its medicine goes on: %s', (_, reminds, goesOn) => {
  const [told] = build({ records: [record('已停服,5')], reminds })
  expect(told!.note).toBe(`阿司匹林 已停服${goesOn ? '，现仍有用药计划' : ''}`)
})

// Two-digit years fall on either side of the century: 24 is 2024, 99 is 1999. A month 13 gives no
// date at all rather than one rolled over into the next year.
test.each([
  ['2024年3月5日', '2024-03-05', false],
  ['血常规 24-3-5 08:30', '2024-03-05', true],
  ['99.12.31', '1999-12-31', false],
  ['2024年13月5日', undefined, undefined],
  ['血常规', undefined, undefined],
])('the photo "%s" is of %s', (name, day, hasTime) => {
  const found = reportTimeOf(name)
  expect([found?.day, found?.hasTime]).toEqual([day, hasTime])
})

// An empty tagId adds nothing to the reading; a tag puts its name after the value.
test('a reading says in which situation it was taken', () => {
  const values = [
    { fieldVal: '5.6', valCreateTime: '2025-03-01 07:00:00', tagId: '' },
    { fieldVal: '7.6', valCreateTime: '2025-03-01 10:00:00', tagId: 4, tagName: '餐后2小时' },
  ]
  const fieldList = [{ fieldName: '血糖', unit: 'mmol/L', fieldValList: values }]
  const flagList = [{ id: 1, target: '3.9-6.1', qualitative: { name: '血糖', fieldList } }]
  expect(brief(build({ detail: { flagList } }))).toEqual([
    '2025-03-01 07:00 血糖 5.6mmol/L',
    '2025-03-01 10:00 血糖 7.6mmol/L · 餐后2小时',
  ])
})

test('photos stored within a minute of each other are one event', () => {
  // The time of a photo is read from the milliseconds in its file name.
  const at = (seconds: number) => `a${1_740_787_200_000 + seconds * 1000}.png`
  const photos = (...seconds: number[]) =>
    build({
      detail: { casePhoto: seconds.map(at).join(';'), casePhotoName: seconds.map((_, i) => `照片${i + 1}`).join(';') },
    })
  // The minute counts from the photo before, not from the first: 0, 50 and 100 seconds are one
  // event although its ends lie 100 seconds apart.
  expect(photos(0, 50, 100).map(({ value }) => value)).toEqual(['3张'])
  expect(photos(0, 61)).toHaveLength(2)
  // A name without such a number gives no time, and so no event.
  expect(build({ detail: { casePhoto: 'old.png', casePhotoName: '' } })).toEqual([])
})

test('like events fold over days and open again; a stop stands between them', () => {
  // at counts in minutes, hence the division by 60,000.
  const med = (day: string, hm: string): TimelineEvent => ({
    type: 'med',
    title: '阿司匹林',
    day,
    at: Date.parse(`${day}T${hm}:00Z`) / 60_000,
  })
  const events = [med('2025-03-01', '08:00'), med('2025-03-01', '20:00'), med('2025-03-04', '08:00')]
  const [fold, ...rest] = timelineRows(events, new Set())
  expect(rest).toEqual([])
  expect(fold).toMatchObject({ title: '用药', events })
  expect(summaryOf(fold as FoldRow)).toBe('3月1日–3月4日 08:00、20:00 阿司匹林')
  const open = timelineRows(events, new Set([(fold as { foldKey: string }).foldKey]))
  // The fold row stays above its opened events and has the day of the first, so 2025-03-01 comes
  // three times.
  expect(open.map(({ day }) => day)).toEqual(['2025-03-01', '2025-03-01', '2025-03-01', '2025-03-04'])
  // The stop cuts the run into single events, too few to fold, which leaves three plain rows.
  expect(timelineRows([events[0]!, { ...events[1]!, isStop: true }, events[2]!], new Set())).toHaveLength(3)
  const [years] = timelineRows([...events, med('2027-01-02', '08:00')], new Set())
  // The end of the span is worded as seen from its first day, so another year is written out.
  expect(summaryOf(years as FoldRow)).toContain('3月1日–2027年1月2日')
})

test('a day has its year once the same day has been since', () => {
  // 2024-03-12 lies exactly 365 days back, the first distance at which the year appears.
  const headings = ['2025-03-12', '2024-12-30', '2024-03-12', '2026-04-01'].map((day) => dayHeading(day, '2025-03-12'))
  expect(headings).toEqual(['今天', '12月30日', '2024年3月12日', '2026年4月1日'])
})

test('a day whose doses stand in a run that began earlier is found there', async () => {
  const day = (place: number) => addDays('2020-03-01', place)
  const on = (place: number, type: EventType): TimelineEvent => ({
    ...momentAt(day(place), '08:00')!,
    type,
    title: type,
  })
  const notes = Array.from({ length: 90 }, (_, place) => on(place, 'note'))
  // Places 10 to 13 are doses and fold into one row on day 10, 2020-03-11. Day 12 therefore has no
  // row of its own, and scrolling to it must end at that heading.
  const events = [...notes.slice(0, 10), ...[10, 11, 12, 13].map((place) => on(place, 'med')), ...notes.slice(14)]
  const list = ref<InstanceType<typeof TimelineList>>()
  // The fixed height leaves most of the 87 rows out of view; without it the heading could be seen
  // before any scrolling.
  const props = { rows: timelineRows(events, new Set()), day: day(89), canOpen: () => false, style: 'height: 25rem' }
  // The wrapper is there for the ref, through which scrollToDay of the list can be called.
  await render({ render: () => h(TimelineList, { ...props, ref: list }) })
  await list.value!.scrollToDay(day(12))
  await expect.element(page.getByRole('heading', { name: '2020年3月11日' })).toBeInViewport()
})

test('what was stopped is read to its end, however long its name', async () => {
  const note = `${'复方氨酚烷胺'.repeat(12)} 已停服`
  const event: TimelineEvent = {
    ...momentAt('2025-03-01', '08:00')!,
    type: 'med',
    title: '药方调整',
    note,
    isStop: true,
  }
  await render(EventLine, { props: { event, canOpen: false } })
  const body = page.getByText(note).element()
  // Cut-off text makes scrollHeight larger than clientHeight; the one pixel allows for rounding.
  expect(body.scrollHeight).toBeLessThanOrEqual(body.clientHeight + 1)
})

test('choosing every type is choosing none', () => {
  expect(filterLabel(toggleType(['metric', 'med'], 'photo'))).toBe('指标等3项')
  // The fifth type completes the set, and the filter falls back to empty.
  expect(toggleType(['metric', 'med', 'note', 'photo'], 'recheck')).toEqual([])
  expect(toggleType(['metric', 'med'], 'med')).toEqual(['metric'])
})

test('a timeline whose doses could not be read is not told as empty', async () => {
  await signInRegistered()
  const { data } = await $post('/case/addCase', { caseName: '感冒' })
  // Set before the screen opens, so that its first reading is the one to fail; the retry then gets
  // a real answer, which for a new case is an empty timeline.
  await failNext('/remind/getRemindClockList', { code: 1005 })
  await openScreen('/caseCourse', { id: String(data.data!.id) })
  await expect.element(page.getByText('时间线没有加载出来')).toBeVisible()
  await page.getByRole('button', { name: '重试' }).click()
  await expect.element(page.getByText('暂无时间线记录')).toBeVisible()
})
