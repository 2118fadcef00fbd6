import type { Browser } from 'playwright-core'
import type { Result } from '../bench.ts'
import { slowPhone } from '../bench.ts'
import { serve } from './serve.ts'

/**
 * Whatever else runs on the machine slows a start down, some starts more than others: both applications start in
 * turns, each start is held against the one beside it, and the median of these comparisons counts.
 */
const rounds = 21

/** How much longer the home tab takes to show its tab bar than an empty application takes to show anything. */
export async function startTime(browser: Browser): Promise<Result[]> {
  const [app, empty] = [await serve(), await serve('scripts/bench/emptyApp')]
  const starts = {
    full: () => timeUntil(browser, `${app.url}#/remindMeds`, '.tab-bar'),
    bare: () => timeUntil(browser, empty.url, '.blank'),
  }
  await starts.full()
  await starts.bare()
  const pairs: { full: number; bare: number }[] = []
  for (let round = 0; round < rounds; round++) {
    // The first of two has the worse start as often as the second.
    if (round % 2) pairs.push({ full: await starts.full(), bare: await starts.bare() })
    else {
      const bare = await starts.bare()
      pairs.push({ full: await starts.full(), bare })
    }
  }
  await Promise.all([app.close(), empty.close()])

  const [full, bare] = [median(pairs.map((pair) => pair.full)), median(pairs.map((pair) => pair.bare))]
  console.log(`  tab bar after ${full.toFixed(0)} ms, empty application after ${bare.toFixed(0)} ms`)
  const value = median(pairs.map((pair) => pair.full / pair.bare))
  return [{ what: 'start of the home tab against an empty application', value, limit: 1.5, unit: 'times' }]
}

const median = (values: number[]): number => [...values].sort((a, b) => a - b)[Math.floor(values.length / 2)]!

/** Milliseconds from the start of the navigation to the frame that shows the element. */
async function timeUntil(browser: Browser, url: string, selector: string): Promise<number> {
  const page = await slowPhone(browser)
  // The page itself watches: a question from outside would come late, and the later the busier the machine is.
  await page.addInitScript((wanted) => {
    localStorage.setItem('token', 'measured')
    // What is there before a frame is drawn shows when it is.
    const look = () => {
      if (document.querySelector(wanted)) setTimeout(() => performance.mark('shown'))
      else requestAnimationFrame(look)
    }
    requestAnimationFrame(look)
  }, selector)
  await page.goto(url, { waitUntil: 'commit' })
  const shown = await page.waitForFunction(() => performance.getEntriesByName('shown')[0]?.startTime)
  const time = await shown.jsonValue()
  await page.context().close()
  return time!
}
