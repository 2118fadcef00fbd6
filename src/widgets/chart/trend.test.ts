/*
 * Checks the arithmetic behind the charts without drawing one: which window is shown and how
 * fingers change it, which points get their number, where axis marks stand and how values add up
 * in steps. Each case calls the functions with fixed times and compares plain results. The clock
 * is passed in as an argument wherever a window depends on it, so the results don't change with
 * the day of the run. Small helpers turn local date texts into milliseconds, and windows back into
 * days.
 */
import { describe, expect, it, test } from 'vitest'
import { timeMarks, valueAxis, valueMarks } from './axes.ts'
import type { StepSize } from './calendarSteps.ts'
import { markedTimes, pickSparseTimes } from './sparseTimes.ts'
import { stepText, sumsOf } from './sums.ts'
import type { Span } from './trend.ts'
import {
  dayAround,
  dragWindow,
  fullSpan,
  levelFor,
  levelWindow,
  nextZoom,
  recordDayMarks,
  windowCaption,
  zoomTip,
  zoomWindow,
} from './trendWindow.ts'
import type { Zoom } from './trendWindow.ts'
import { valueCardAt } from './valueCard.ts'

const hour = 3_600_000
const day = 24 * hour
/**
 * Texts with a clock but no zone are read in the local zone, the same one in which `startOfDay`
 * and `wallOf` find their bounds.
 */
const at = (text: string) => new Date(text).getTime()
const now = at('2025-06-10 14:30')
/**
 * Edges as days from `now`: the past is negative.
 */
const inDays = ({ left, right }: Span) => [left, right].map((time) => (time - now) / day)

describe('the window of a chart', () => {
  // A value from the future counts as recent, and one of 900 days fits no level, so the fallback
  // to the year takes it.
  it.each([
    [0, '7'],
    [-3, '7'],
    [8, '30'],
    [60, '90'],
    [200, '365'],
    [900, '365'],
  ])('is at first the narrowest that reaches back to a value %i days old', (age, level) =>
    expect(levelFor(now - age * day, now)).toBe(level),
  )

  it('ends now, or shows the day of the newest value', () => {
    expect(inDays(levelWindow('30', 0, now))).toEqual([-30, 0])
    expect(levelWindow('day', at('2025-06-01 08:00'), now)).toEqual({
      left: at('2025-06-01 00:00'),
      right: at('2025-06-02 00:00'),
    })
  })

  it('goes down to an hour and back by spreading and closing two fingers', () => {
    // Collects the tips until `nextZoom` gives undefined at the end of the levels.
    const walk = (zoom: Zoom, isCloser: boolean): string[] => {
      const next = nextZoom(zoom, isCloser)
      return next ? [zoomTip(next), ...walk(next, isCloser)] : []
    }
    expect(walk({ level: '365', hours: 24 }, true).map((tip) => tip.split(' ')[1])).toEqual([
      '近半年',
      '近3个月',
      '30天',
      '7天',
      '单日',
      '12小时',
      '6小时',
      '3小时',
      '1小时',
    ])
    // Back at 24 hours the tip names the day instead of a number of hours. The rest, up to the
    // year, is cut off.
    expect(walk({ level: 'day', hours: 1 }, false).slice(0, 5)).toEqual([
      '已放大到 3小时',
      '已放大到 6小时',
      '已放大到 12小时',
      '已切换到 单日',
      '已切换到 7天',
    ])
    // Days of the user's own stand in the place of "30", so their neighbours are 7 and 90.
    expect([true, false].map((isCloser) => nextZoom({ level: 'custom', hours: 24 }, isCloser)?.level)).toEqual([
      '7',
      '90',
    ])
  })

  it('keeps the time under the fingers in its place, and never reaches beyond now', () => {
    const year = levelWindow('365', 0, now)
    const zoom = (level: Zoom['level'], hours = 24): Zoom => ({ level, hours })
    const middle = (year.left + year.right) / 2
    // The middle is at -182.5 and keeps its share of one half: 90 days on either side of it.
    expect(inDays(zoomWindow(zoom('365'), zoom('180'), year, middle, 0, now))).toEqual([-272.5, -92.5])
    // Half of 90 days after -15 would end at 30, so the window is pushed back to end now.
    expect(inDays(zoomWindow(zoom('30'), zoom('90'), levelWindow('30', 0, now), now - 15 * day, 0, now))).toEqual([
      -90, 0,
    ])
    // On the way to a single day the time under the fingers doesn't count: the day of the nearest
    // value is shown.
    expect(zoomWindow(zoom('7'), zoom('day'), year, middle, now - 3 * day, now)).toEqual(dayAround(now - 3 * day))
  })

  it('stays within the day that it shows hours of', () => {
    const whole = dayAround(now)
    const hours = (time: string, length: number) => {
      const { left, right } = zoomWindow(
        { level: 'day', hours: 24 },
        { level: 'day', hours: length },
        whole,
        at(time),
        0,
        now,
      )
      return [left, right].map((end) => (end - whole.left) / hour)
    }
    // Three hours either side of 10:00 fit. Around 01:00 the window would begin at -2, and around
    // 23:00 end at 29, so both are pushed to the edge of the day.
    expect([
      hours('2025-06-10 10:00', 6),
      hours('2025-06-10 01:00', 6),
      hours('2025-06-10 23:00', 12),
      hours('2025-06-10 10:00', 24),
    ]).toEqual([
      [7, 13],
      [0, 6],
      [12, 24],
      [0, 24],
    ])
  })

  it('is dragged as far as there are values, and keeps its length', () => {
    // The newest value is two days old, so the right bound is now and the left one -100.
    const full = fullSpan([now - 100 * day, now - 2 * day], now)
    expect(inDays(dragWindow({ left: now - 30 * day, right: now }, 1, full))).toEqual([-60, -30])
    expect(inDays(dragWindow({ left: now - 30 * day, right: now }, 9, full))).toEqual([-100, -70])
    expect(inDays(dragWindow({ left: now - 60 * day, right: now - 30 * day }, -2, full))).toEqual([-30, 0])
    // A window longer than the full span can't move: its start is held at the right bound less its
    // length.
    expect(inDays(dragWindow({ left: now - 365 * day, right: now }, 0.5, full))).toEqual([-365, 0])
    // This window already ends after now. Its own end is the bound then, which lets it move by a
    // quarter without a jump.
    expect(inDays(dragWindow({ left: now - 0.5 * day, right: now + 0.5 * day }, 0.25, full))).toEqual([-0.75, 0.25])
  })

  const times = [at('2025-05-11 08:00'), at('2025-05-16 23:59'), at('2025-05-18 00:00')]
  // A bare date would be read as UTC, so midnight is added to it. The value at 05-18 00:00 belongs
  // to the second window, not to the first that ends there.
  it.each([
    ['2025-05-11', '2025-05-18', '2025/5/11—2025/5/17 · 2 条记录'],
    ['2025-05-18', '2025-05-19', '2025/5/18 · 1 条记录'],
    ['2025-05-11 06:00', '2025-05-11 12:00', '2025/5/11 06:00—2025/5/11 12:00 · 1 条记录'],
  ])('from %s to %s is told as %s', (from, to, caption) =>
    expect(
      windowCaption(
        { left: at(from.length < 11 ? `${from} 00:00` : from), right: at(to.length < 11 ? `${to} 00:00` : to) },
        times,
      ),
    ).toBe(caption),
  )

  // Months count from 0 in these keys: May is 4.
  it('knows the days with values as the date sheet does', () =>
    expect(recordDayMarks(times)).toEqual({ '2025-4-11': true, '2025-4-16': true, '2025-4-18': true }))
})

describe('the few values that are written out', () => {
  const points = (...values: number[]) => values.map((value, place) => ({ time: place * 10, value }))

  it('are all of a few', () => expect(pickSparseTimes(points(1, 2, 3), 8).size).toBe(3))

  it('are the ends, and the highest peak or deepest trough of each stretch between them', () => {
    // Four marks over 120 make stretches of 40, around 40 and 80. The 9 at 50 and the 1 at 90 each
    // stand 4 from their neighbours, more than the 6 at 20.
    const wave = points(5, 5, 6, 5, 5, 9, 5, 5, 5, 1, 5, 5, 5)
    expect([...pickSparseTimes(wave, 4)].sort((a, b) => a - b)).toEqual([0, 50, 90, 120])
  })

  it('come from where something was measured, also when there are long gaps', () => {
    // No stretch between the ends holds a point, so each slot takes the nearest one still free: 8,
    // then 7, down to 3.
    const lonely = [0, 1, 2, 3, 4, 5, 6, 7, 8, 1000].map((time) => ({ time, value: time }))
    expect(pickSparseTimes(lonely, 8).size).toBe(8)
  })

  it('are chosen by the field that differs most, and all where no field has two', () => {
    const [flat, steep] = [
      points(1, 1, 1, 1),
      [
        { time: 5, value: 0 },
        { time: 7, value: 9 },
      ],
    ]
    expect(markedTimes([flat, steep], 8)).toEqual(new Set([5, 7]))
    expect(markedTimes([points(1), []], 8)).toBeUndefined()
  })
})

describe('the axes', () => {
  it('leave room around values and goals', () => {
    // The margin is a tenth of the range but at least 5: 3.9 - 5 is rounded down to -2. Without
    // values 0 to 100 is taken.
    expect([valueAxis([3.9, 6.1]), valueAxis([80, 180]), valueAxis([])]).toEqual([
      { low: -2, high: 12 },
      { low: 70, high: 190 },
      { low: -10, high: 110 },
    ])
    const marks = (height: number) => valueMarks({ low: 70, high: 190 }, { height, rem: 16 })
    // The number of marks is only a wish to `ticks`: for 5 it gives the six from 80 to 180, for 2
    // it gives 100 and 150.
    expect([marks(160)[0], marks(160).length, marks(40).length]).toEqual([{ at: 11 / 12, text: '80' }, 6, 2])
  })

  // A step that began before the window gets no mark, such as 07:00 for 07:10. One right at its
  // end does.
  it.each([
    ['2025-05-17 00:00', 1, '00:00 06:00 12:00 18:00 00:00'],
    ['2025-05-17 07:10', 1 / 24, '07:15 07:30 07:45 08:00'],
    ['2025-05-10 14:30', 7, '5/11 5/12 5/13 5/14 5/15 5/16 5/17'],
    ['2024-05-17 14:30', 365, '2024/7 2024/10 2025/1 2025/4'],
  ])('name the time from %s for %d days', (from, days, texts) => {
    const left = at(from)
    expect(
      timeMarks({ left, right: left + days * day })
        .map(({ text }) => text)
        .join(' '),
    ).toBe(texts)
  })
})

describe('sums', () => {
  const points = (...times: [string, number][]) => times.map(([time, value]) => ({ time: at(time), value }))
  const window = { left: at('2025-05-12 10:00'), right: at('2025-05-15 10:00') }
  const daily: StepSize = { unit: 'hour', count: 24 }

  it('add up each day of the window whole; one that began before it is left out', () => {
    // The 7 goes with its day, which began before 10:00. The 9 lies an hour after the window but
    // counts, as edge days are summed whole. 0.1 + 0.2 needs the rounding to be 0.3.
    const series = [
      points(['2025-05-12 12:00', 7], ['2025-05-13 00:00', 0.1], ['2025-05-13 23:59', 0.2], ['2025-05-15 11:00', 9]),
      [],
    ]
    const { steps, values } = sumsOf({ series }, window, daily)
    expect(steps.map((step) => stepText(step, daily))).toEqual(['05/13', '05/14', '05/15'])
    expect(values).toEqual([
      [0.3, undefined, 9],
      [undefined, undefined, undefined],
    ])
  })

  it('are told with a record of theirs, and not at all above one of another day', () => {
    const trend = { id: '0', name: '', series: [points(['2025-05-13 08:00', 1], ['2025-05-15 11:00', 9])], ranges: [] }
    const card = (place: number) =>
      valueCardAt({ trend, fields: [{ name: '', unit: '' }], isShown: [true], window, step: daily }, place, 1)
    expect(card(0.9)).toMatchObject({
      sums: { title: '05/15 累计', entries: [{ value: 9 }] },
      time: at('2025-05-15 11:00'),
    })
    // The middle third of the window's three steps is 05/14, which has no record.
    expect(card(0.4)).toMatchObject({ sums: undefined, time: at('2025-05-13 08:00') })
  })

  it('end with the last day that was chosen', () => {
    // The window ends at the midnight when the 2 was measured, and that moment is already the next
    // day.
    const series = [points(['2025-05-13 08:00', 1], ['2025-05-14 00:00', 2])]
    expect(sumsOf({ series }, dayAround(at('2025-05-13 12:00')), daily).values).toEqual([[1]])
  })

  it('of hours in a year show only the hours with values', () => {
    // A year has far more hours than the 399 steps that `stepsOf` allows, so the steps come from
    // the values: two in the hour of 08:00, one at 09:00.
    const series = [points(['2025-03-01 08:10', 1], ['2025-03-01 08:50', 1], ['2025-05-01 09:00', 3])]
    expect(sumsOf({ series }, levelWindow('365', 0, now), { unit: 'hour', count: 1 }).values).toEqual([[2, 3]])
  })

  it('show the step that the whole window lies in', () => {
    // May began before the window, and dropping it would leave no step at all.
    expect(sumsOf({ series: [points(['2025-05-13 08:00', 4])] }, window, { unit: 'month', count: 1 }).values).toEqual([
      [4],
    ])
  })
})

// Steps are counted from 1970, not from the week or year: seven days begin on 05/08, and five
// months run from November into March, so the year is named.
test.each<[StepSize, string, string]>([
  [{ unit: 'hour', count: 24 }, '2025-05-17 14:30', '05/17'],
  [{ unit: 'hour', count: 8 }, '2025-05-17 14:30', '05/17 08:00'],
  [{ unit: 'day', count: 7 }, '2025-05-12 14:30', '05/08'],
  [{ unit: 'month', count: 1 }, '2025-05-12 14:30', '5月'],
  [{ unit: 'month', count: 3 }, '2025-05-12 14:30', '4-6月'],
  [{ unit: 'month', count: 5 }, '2025-12-12 14:30', '2025/11月'],
])('a step of %o holds %s as %s', (size, time, text) => {
  // A window of one millisecond lies within one step, which is kept though it began earlier.
  const { steps } = sumsOf({ series: [[{ time: at(time), value: 1 }]] }, { left: at(time) - 1, right: at(time) }, size)
  expect(stepText(steps[0]!, size)).toBe(text)
})
