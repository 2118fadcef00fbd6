import type { Browser } from 'playwright-core'
import type { Result } from '../bench.ts'
import { serve } from './serve.ts'
import { median, timeUntil } from './timeUntil.ts'

/**
 * Whatever else runs on the machine slows a start down, some starts more than others: both applications start in
 * turns, each start is held against the one beside it, and the median of these comparisons counts.
 */
const rounds = 21

/** How much longer the home tab takes to show its tab bar than an empty application takes to show anything. */
export async function startTime(browser: Browser): Promise<Result[]> {
  const [app, empty] = [await serve(), await serve('scripts/bench/emptyApp')]
  const starts = {
    full: () => timeUntil(browser, { url: `${app.url}#/remindMeds`, selector: '.tab-bar' }),
    bare: () => timeUntil(browser, { url: empty.url, selector: '.blank' }),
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
