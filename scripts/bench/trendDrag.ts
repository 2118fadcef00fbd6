import type { Browser } from 'playwright-core'
import type { Result } from '../bench.ts'
import { slowPhone } from '../bench.ts'
import { serve } from './serve.ts'
import type { SheetsWindow } from './sheetFrames.ts'

/** How well a year of blood pressure, taken twice a day, follows the finger on a screen with three pixels a point. */
export async function trendDrag(browser: Browser): Promise<Result[]> {
  const app = await serve('scripts/bench/sheetsApp')
  const page = await slowPhone(browser, 0, 3)
  await page.goto(app.url)
  await page.evaluate(() => (window as unknown as SheetsWindow).sheets.firstFrame('widgets/chart/TrendCharts'))
  await page.getByRole('button', { name: '更多' }).click()
  await page.getByRole('button', { name: '近一年' }).click()
  await page.getByRole('button', { name: '确定' }).click()
  await page.waitForTimeout(500)
  const caption = page.getByText(/条记录$/).first()
  const before = await caption.textContent()

  const value = await page.evaluate(dragFrames)
  const after = await caption.textContent()
  const records = Number(/(\d+) 条/.exec(after ?? '')?.[1])
  if (after === before || records < 700) throw new Error(`The chart did not follow: ${before}, ${after}`)
  await page.context().close()
  await app.close()
  return [{ what: `a frame while dragging ${records} readings of blood pressure`, value, limit: 33, unit: 'ms' }]
}

/** Runs in the page: moves a finger a little further in each frame, and resolves to the average length of a frame. */
async function dragFrames(): Promise<number> {
  const plot = document.querySelector('.trend-plot')!
  const { left, top } = plot.getBoundingClientRect()
  const touch = (type: string, x: number) => {
    const finger = new Touch({ identifier: 1, target: plot, clientX: left + x, clientY: top + 80 })
    plot.dispatchEvent(
      new TouchEvent(type, {
        touches: type === 'touchend' ? [] : [finger],
        changedTouches: [finger],
        bubbles: true,
        cancelable: true,
      }),
    )
  }
  const frame = () => new Promise<number>((resolve) => requestAnimationFrame(resolve))
  const frames = 60
  touch('touchstart', 20)
  const start = await frame()
  let end = start
  for (let n = 1; n <= frames; n++) {
    touch('touchmove', 20 + n * 4)
    end = await frame()
  }
  touch('touchend', 20 + frames * 4)
  return (end - start) / frames
}
