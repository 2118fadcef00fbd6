import type { Browser } from 'playwright-core'
import type { Result } from '../bench.ts'
import { newAccount } from './account.ts'
import { serve } from './serve.ts'
import { median, timeUntil } from './timeUntil.ts'

const rounds = 11
const delay = 200

/** How long it takes until the day's doses are there, and until a dose is ticked off, where each answer comes late. */
export async function weakNetwork(browser: Browser): Promise<Result[]> {
  const app = await serve()
  // Each account ticks off one dose: where all are taken they fold away.
  const newHome = async () => {
    const { token } = await newAccount(app.url, { family: true })
    return { url: `${app.url}#/remindMeds`, selector: '[role="checkbox"]', token }
  }

  await timeUntil(browser, await newHome())
  const near: number[] = []
  const far: number[] = []
  const ticks: number[] = []
  for (let round = 0; round < rounds; round++) {
    const home = await newHome()
    near.push(await timeUntil(browser, home))
    far.push(
      await timeUntil(browser, { ...home, delay }, async (page) => {
        // What the start still fetches is no part of the tap.
        await page.waitForTimeout(2000)
        ticks.push(await page.evaluate(untilTicked))
      }),
    )
  }
  await app.close()
  const late = `with ${delay} ms of network delay`
  return [
    { what: 'the first dose shown', value: median(near), limit: 1000, unit: 'ms' },
    { what: `the first dose shown ${late}`, value: median(far), limit: 2500, unit: 'ms' },
    { what: `from the tap to the tick ${late}`, value: median(ticks), limit: 500, unit: 'ms' },
  ]
}

/** Runs in the page: ticks an open dose off, and waits for the frame that shows it. */
function untilTicked(): Promise<number> {
  const dose = document.querySelector<HTMLElement>('[role="checkbox"][aria-checked="false"]')!
  const start = performance.now()
  dose.click()
  return new Promise((resolve) => {
    const look = () => {
      if (dose.ariaChecked === 'true') setTimeout(() => resolve(performance.now() - start))
      else requestAnimationFrame(look)
    }
    requestAnimationFrame(look)
  })
}
