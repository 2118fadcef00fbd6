import type { Browser } from 'playwright-core'
import type { Result } from '../bench.ts'
import { slowPhone } from '../bench.ts'
import { serve } from './serve.ts'

export interface SheetsWindow {
  sheets: { names: string[]; firstFrame: (name: string) => Promise<number> }
}

/** The best of these counts, each on a fresh page: nobody opens a sheet twice to make it fast. */
const rounds = 5

/** How long a sheet takes from the tap to its first frame, once its code is there. */
export async function sheetFrames(browser: Browser): Promise<Result[]> {
  const app = await serve('scripts/bench/sheetsApp')
  const times = new Map<string, number>()
  for (let round = 0; round < rounds; round++) {
    const page = await slowPhone(browser)
    await page.goto(app.url)
    for (const name of await page.evaluate(() => (window as unknown as SheetsWindow).sheets.names)) {
      await page.reload()
      await page.waitForTimeout(300)
      const time = await page.evaluate((wanted) => (window as unknown as SheetsWindow).sheets.firstFrame(wanted), name)
      times.set(name, Math.min(time, times.get(name) ?? Infinity))
    }
    await page.context().close()
  }
  await app.close()
  return [...times].map(([name, value]) => ({ what: `first frame of ${name}`, value, limit: 100, unit: 'ms' }))
}
