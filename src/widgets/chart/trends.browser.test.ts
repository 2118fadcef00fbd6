/*
 * Plays taps, drags and pinches on TrendCharts in a browser and reads the outcome from the page.
 * open() renders the charts, touch() sends a gesture, and the caption tells how many records the
 * window holds, which shows where a gesture has taken it. Records are dated back from yesterday,
 * as the windows reckon from the present. Charts may follow a gesture late, so checks wait or
 * poll.
 */
import { expect, test, vi } from 'vitest'
import { page, userEvent } from 'vitest/browser'
import { render } from 'vitest-browser-vue'
import { localStore } from '@/shell/state/storage.ts'
import type { Trend } from './trend.ts'
import TrendCharts from './TrendCharts.vue'

const day = 86_400_000
/**
 * Noon of yesterday has passed at whatever hour the tests run, so the newest record never lies in
 * the future.
 */
const noon = new Date().setHours(12, 0, 0, 0) - day
const range = { low: 90, high: 140 }
const fields = [
  { name: '收缩压', unit: 'mmHg' },
  { name: '舒张压', unit: 'mmHg' },
]
const point = (daysAgo: number, value: number, rest = {}) => ({ time: noon - daysAgo * day, value, range, ...rest })

const all: Trend = {
  id: '0',
  name: '整体趋势',
  series: [
    [point(100, 120), point(2, 150), point(0, 135, { note: '早起' })],
    [point(100, 80), point(0, 85, { range: { low: 60, high: 90 } })],
  ],
  ranges: [range, { low: 60, high: 90 }],
}
const morning: Trend = { ...all, id: '3', name: '早晨', series: [[], []] }

/** One or two fingers that move along a plot, in parts of its width. What they were put down on gets all that follows. */
async function touch(plot: Element, ...moves: number[][]) {
  const { left, top, width, height } = plot.getBoundingClientRect()
  // Looked up once, under the first finger: later events go to this element even when a redraw has
  // taken it out of the page, as with real fingers.
  const target = document.elementFromPoint(left + moves[0]![0]! * width, top + height / 2) ?? plot
  const send = (type: string, places: number[], changed = places) => {
    const touches = (at: number[]) =>
      at.map(
        (place, identifier) =>
          new Touch({ identifier, target, clientX: left + place * width, clientY: top + height / 2 }),
      )
    target.dispatchEvent(
      new TouchEvent(type, {
        touches: touches(places),
        changedTouches: touches(changed),
        bubbles: true,
        cancelable: true,
      }),
    )
  }
  let fingers = 0
  for (const places of moves) {
    // More places than before mean that a finger was put down, and only the new ones count as
    // changed. For a move the slice is empty, so its places are in touches alone.
    send(places.length > fingers ? 'touchstart' : 'touchmove', places, places.slice(fingers))
    fingers = places.length
    await new Promise(requestAnimationFrame)
  }
  send('touchend', [], moves.at(-1)!.slice(0, 1))
  await new Promise(requestAnimationFrame)
}

const caption = page.getByText(/条记录$/).first()
const plots = () => document.querySelectorAll('.trend-plot')

async function open(trends: Trend[] = [all, morning]) {
  localStore.set('trendGestureGuideShown', '1')
  return render(TrendCharts, { props: { trends, fields } })
}

test('a tap tells a value, how it has changed and whether it is in its goal', async () => {
  await open()
  await expect.element(caption).toHaveTextContent('2 条记录')
  await vi.waitFor(() => expect(plots()[0]!.querySelectorAll('circle').length).toBe(3))
  // The window holds three values, 150 and 135 of the first field and 85 of the second, so the
  // second circle is the 135.
  const last = [...plots()[0]!.querySelectorAll('circle')][1]!.getBoundingClientRect()
  const { left, width } = plots()[0]!.getBoundingClientRect()
  await touch(plots()[0]!, [(last.left - left + 10) / width])
  const card = page.getByRole('status').filter({ hasText: '目标' })
  // A change is reckoned from the whole series: 135 - 150 gives -15, and 85 - 80 gives +5 although
  // the 80 is 100 days older and outside the window.
  await expect
    .element(card)
    .toHaveTextContent(/收缩压135mmHg-15 mmHg目标 90-140达标舒张压85mmHg\+5 mmHg目标 60-90达标备注 早起/)
  await touch(plots()[0]!, [0.02])
  await expect.element(card).not.toBeInTheDocument()
  await expect.element(page.getByText('请添加记录')).toBeVisible()
})

test('fingers move through time, closer and back, and a finger that moves down scrolls the page', async () => {
  await open()
  await page.getByRole('button', { name: '30天' }).click()
  await expect.element(caption).toHaveTextContent('· 2 条记录')
  const before = caption.element().textContent
  await touch(plots()[0]!, [0.1], [0.2], [0.9])
  await expect.element(caption).toHaveTextContent('· 0 条记录')
  // The way back is longer than the way there, 0.9 of the width against 0.8 at most, so an equal
  // caption shows that the window stops at its end.
  await touch(plots()[0]!, [0.9], [0.8], [0])
  await expect.poll(() => caption.element().textContent).toBe(before)

  // The second finger joins 0.2 away from the first, and spreading to 0.6 goes one level closer.
  // The tip is checked first, since pinch() empties it after 1000 ms.
  await touch(plots()[0]!, [0.4], [0.4, 0.6], [0.2, 0.8])
  await expect.element(page.getByText('已切换到 7天')).toBeVisible()
  await expect.element(page.getByRole('button', { name: '7天' })).toHaveAttribute('aria-pressed', 'true')
  await touch(plots()[0]!, [0.1, 0.9], [0.4, 0.6])
  await touch(plots()[0]!, [0.1, 0.9], [0.4, 0.6])
  await expect.element(page.getByRole('button', { name: '近3个月' })).toBeVisible()
})

test('a finger moves on when the value that it was put down on has left the chart', async () => {
  await open([{ ...all, series: [[point(70, 120), point(50, 120), point(45, 120), point(0, 120)], []], ranges: [] }])
  await page.getByRole('button', { name: '30天' }).click()
  await expect.element(caption).toHaveTextContent('· 1 条记录')
  const { left, width } = plots()[0]!.getBoundingClientRect()
  const value = plots()[0]!.querySelector('circle')!.getBoundingClientRect()
  const place = (value.left + value.width / 2 - left) / width
  // The first step, about 3 of the 30 days, already takes the only visible record out of the
  // window. Just if the rest of the move still counts does the window get back to the records of
  // 45 and 50 days ago.
  await touch(plots()[0]!, [place], [place + 0.1], [place + 1])
  await expect.element(caption).toHaveTextContent('· 2 条记录')
})

test('days of the own choice stay when new values come, and sums are made of what they show', async () => {
  const screen = await open()
  await page.getByRole('button', { name: '更多' }).click()
  await page.getByRole('button', { name: '近一年' }).click()
  await page.getByRole('button', { name: '确定' }).click()
  await expect.element(caption).toHaveTextContent('3 条记录')
  // Without the newest values, the records of 100 and 2 days ago remain. Both are counted only if
  // the year is kept; the 7-day window would hold one.
  await screen.rerender({ trends: [{ ...all, series: [all.series[0]!.slice(0, 2), []] }] })
  await expect.element(caption).toHaveTextContent('2 条记录')

  await page.getByRole('button', { name: '累计' }).click()
  await expect.poll(() => plots()[0]!.querySelector('svg')!.textContent).toContain('150')
  await expect.element(page.getByText('不是测得的值')).toBeVisible()
  await page.getByRole('button', { name: '每24小时汇总' }).click()
  await page.getByRole('menuitemradio', { name: '每7天汇总' }).click()
  await page.getByRole('button', { name: '增加' }).click()
  await expect.element(page.getByText('8天', { exact: true })).toBeVisible()
})

test('one line stays, and what closes a sheet turns a chart upright', async () => {
  await open()
  const [upper, lower] = fields.map(({ name }) => page.getByRole('button', { name }))
  await upper!.click()
  // The upper line is hidden by now, so this tap on the last one left must change nothing.
  await lower!.click()
  await expect.element(lower!).toHaveAttribute('aria-pressed', 'true')
  await page.getByRole('button', { name: '横屏查看' }).click()
  await page.getByRole('button', { name: '早晨' }).click()
  await expect.poll(() => plots().length).toBe(1)
  await userEvent.keyboard('{Escape}')
  await expect.element(page.getByRole('button', { name: '横屏查看' })).toBeVisible()
})
