import { chromium } from 'playwright-core'
import type { Browser, Page } from 'playwright-core'
import { caseTimeline } from './bench/caseTimeline.ts'
import { catalogue } from './bench/catalogue.ts'
import { adherence, dueDays, runOut } from './bench/dueDays.ts'
import { editForm } from './bench/editForm.ts'
import { fiveYears } from './bench/fiveYears.ts'
import { healthMonth } from './bench/healthMonth.ts'
import { homeDay } from './bench/homeDay.ts'
import { loginHome } from './bench/loginHome.ts'
import { memberDay } from './bench/memberDay.ts'
import { medicineChest } from './bench/medicineChest.ts'
import { memberList } from './bench/memberList.ts'
import { noteTyping } from './bench/noteTyping.ts'
import { reminderMonth } from './bench/reminderMonth.ts'
import { sheetFrames } from './bench/sheetFrames.ts'
import { startTime } from './bench/startTime.ts'
import { trendDrag } from './bench/trendDrag.ts'
import { weakNetwork } from './bench/weakNetwork.ts'
import { setClockAhead, startClock } from '../tests/setup/moment.ts'
import { findChromium } from './chromium.ts'

/** What a measure found. Above its limit it counts as failed. */
export interface Result {
  what: string
  value: number
  limit: number
  unit: string
}

/** A measure has a file of its own in `bench/`. */
export type Measure = (browser: Browser) => Promise<Result[]>
const measures: Measure[] = [
  startTime,
  weakNetwork,
  sheetFrames,
  noteTyping,
  homeDay,
  loginHome,
  memberDay,
  memberList,
  healthMonth,
  reminderMonth,
  editForm,
  medicineChest,
  caseTimeline,
  catalogue,
  trendDrag,
  fiveYears,
  dueDays,
  adherence,
  runOut,
]

// What is due depends on the hour: each run measures the same one, as the tests do.
process.env.TZ = 'Asia/Shanghai'
const clockLead = startClock()

/** A phone's view on a processor four times as slow as this one, with this delay in milliseconds on its network. */
export async function slowPhone(browser: Browser, latency = 0, deviceScaleFactor = 1): Promise<Page> {
  const viewport = { width: 375, height: 812 }
  const context = await browser.newContext({
    viewport,
    hasTouch: true,
    isMobile: true,
    deviceScaleFactor,
    timezoneId: process.env.TZ,
  })
  await context.addInitScript(setClockAhead, clockLead)
  const page = await context.newPage()
  const session = await context.newCDPSession(page)
  await session.send('Emulation.setCPUThrottlingRate', { rate: 4 })
  if (latency)
    await session.send('Network.emulateNetworkConditions', {
      offline: false,
      latency,
      downloadThroughput: -1,
      uploadThroughput: -1,
    })
  return page
}

/** `npm run bench homeDay` takes only the measures of that name. */
const wanted = process.argv.slice(1)

/** In ms. One that waits for something that never comes would hold up all others. */
const longest = 10 * 60_000

async function take(measure: Measure): Promise<Result[]> {
  const browser = await chromium.launch({ executablePath: findChromium() })
  const end = new Promise<never>((_resolve, reject) => {
    setTimeout(() => reject(new Error('did not end within ten minutes')), longest).unref()
  })
  return Promise.race([measure(browser), end]).finally(() => browser.close())
}

for (const measure of measures.filter(({ name }) => !wanted.length || wanted.includes(name))) {
  try {
    for (const { what, value, limit, unit } of await take(measure)) {
      const isGood = value <= limit
      if (!isGood) process.exitCode = 1
      console.log(`${isGood ? '✓' : '✗'} ${what}: ${value.toFixed(value < 10 ? 2 : 0)} ${unit} (limit ${limit})`)
    }
  } catch (error) {
    process.exitCode = 1
    console.log(`✗ ${measure.name}: ${error}`)
  }
}
// What did not end may still serve.
process.exit()
