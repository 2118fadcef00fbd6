import type { Browser } from 'playwright-core'
import type { Result } from '../bench.ts'
import { newAccount } from './account.ts'
import { accountWithReminders } from './homeDay.ts'
import { serve } from './serve.ts'
import { median, timeUntil } from './timeUntil.ts'

/**
 * Whatever else runs on the machine slows a start down, some starts more than others: all applications start in turns,
 * each start is held against the empty one beside it, and the median of these comparisons counts.
 */
const rounds = 21

/** How much longer the home tab takes to show its tab bar, and the first dose, than an empty application takes to show anything. */
export async function startTime(browser: Browser): Promise<Result[]> {
  const [app, empty] = [await serve(), await serve('scripts/bench/emptyApp')]
  const url = `${app.url}#/remindMeds`
  const firstDose = async ({ token }: { token: string }) => {
    const start = { url, selector: '[role="checkbox"]', token }
    return () => timeUntil(browser, start)
  }
  const bare = () => timeUntil(browser, { url: empty.url, selector: '.blank' })
  const measured = [
    { what: 'tab bar', limit: 1.5, start: () => timeUntil(browser, { url, selector: '.tab-bar' }) },
    { what: 'first dose', limit: 2, start: await firstDose(await newAccount(app.url, { family: true })) },
    { what: 'first dose of 200 reminders', limit: 2, start: await firstDose(await accountWithReminders(app.url)) },
  ].map((each) => ({ ...each, times: [] as number[], ratios: [] as number[] }))
  const bares: number[] = []

  for (let round = -1; round < rounds; round++) {
    // The first of two has the worse start as often as the second.
    const isFirst = round % 2 === 0
    for (const { start, times, ratios } of measured) {
      const early = isFirst ? await bare() : 0
      const time = await start()
      const empty = early || (await bare())
      // The first start of each fills the caches.
      if (round < 0) continue
      bares.push(empty)
      times.push(time)
      ratios.push(time / empty)
    }
  }
  await Promise.all([app.close(), empty.close()])

  const texts = measured.map(({ what, times }) => `${what} after ${median(times).toFixed(0)} ms`)
  console.log(`  empty application after ${median(bares).toFixed(0)} ms, ${texts.join(', ')}`)
  return measured.map(({ what, ratios, limit }) => ({
    what: `start until the ${what} shows, against an empty application`,
    value: median(ratios),
    limit,
    unit: 'times',
  }))
}
