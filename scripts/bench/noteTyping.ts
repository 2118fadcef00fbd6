/*
 * Measures how long frames last while text is typed into the note editor. The sheets application
 * opens the editor, a synthetic paste fills it with the long note, and a frame counter in the page
 * runs while characters are inserted from outside. The recorded frame times then go to
 * `slowestSecond`, whose result is reported.
 */
import type { Browser } from 'playwright-core'
import { medicineMention } from '../../src/domain/mentions.ts'
import type { Result } from '../bench.ts'
import { slowPhone } from '../bench.ts'
import { serve } from './serve.ts'
import type { SheetsWindow } from './sheetFrames.ts'

const mention = medicineMention(1, '阿司匹林肠溶片')
/** 200 lines, 20 of them with a mention */
const longNote = Array.from(
  { length: 200 },
  (_, line) => `<p>${line % 10 ? '' : mention}早上量了血压，饭后没有不舒服</p>`,
)
const typed = '今天吃完药以后有一点头晕，躺下休息了半个小时。'.repeat(3)

/** Whether the note editor keeps up with the typing in a long note. */
export async function noteTyping(browser: Browser): Promise<Result[]> {
  const app = await serve('scripts/bench/sheetsApp')
  const page = await slowPhone(browser)
  await page.goto(app.url)
  await page.evaluate(() => (window as unknown as SheetsWindow).sheets.firstFrame('widgets/editor/FreeNoteEditor'))
  await page.getByRole('textbox').evaluate((text, html) => {
    const clipboardData = new DataTransfer()
    clipboardData.setData('text/html', html)
    text.dispatchEvent(new ClipboardEvent('paste', { clipboardData, bubbles: true, cancelable: true }))
  }, longNote.join(''))
  await page.waitForTimeout(500)

  // Not awaited here: the counter has to run in the page while the loop below types, and its times
  // are collected afterwards.
  const frames = page.evaluate(
    () =>
      new Promise<number[]>((resolve) => {
        const times: number[] = []
        const count = (time: number) => {
          times.push(time)
          if (document.querySelector('[role=textbox]')?.textContent?.endsWith('完')) resolve(times)
          else requestAnimationFrame(count)
        }
        requestAnimationFrame(count)
      }),
  )
  for (const char of `${typed}完`) await page.keyboard.insertText(char)
  const value = slowestSecond(await frames)
  // Counted in the editor itself, so the report names what it really held.
  const lines = await page.locator('[role=textbox] p').count()
  const mentions = await page.locator('[role=textbox] .mention').count()
  await page.context().close()
  await app.close()
  return [{ what: `a frame while typing below ${lines} lines with ${mentions} mentions`, value, limit: 33, unit: 'ms' }]
}

/** Average length of a frame in the slowest stretch of a second. */
function slowestSecond(times: number[]): number {
  // For frames at 0, 500, 1000 and 1600 ms, the stretch from 500 ends at 1600 and averages 550. A
  // start with no full second after it gives 0.
  const stretches = times.map((start, first) => {
    const last = times.findIndex((time) => time >= start + 1000)
    return last < 0 ? 0 : (times[last]! - start) / (last - first)
  })
  // The average of the whole run counts too, since in a run shorter than a second each stretch is
  // 0.
  return Math.max(...stretches, (times.at(-1)! - times[0]!) / (times.length - 1))
}
