import type { Browser } from 'playwright-core'
import type { Case } from '../../src/contract/case.ts'
import type { Flag } from '../../src/contract/qualitative.ts'
import type { Result } from '../bench.ts'
import { slowPhone } from '../bench.ts'
import { newAccount } from './account.ts'
import { drawPhoto } from './drawPhoto.ts'
import { serve } from './serve.ts'

const rounds = 2

/** The longest time for which a screen takes no touch while it opens, with what a large family has after five years. */
export async function fiveYears(browser: Browser): Promise<Result[]> {
  const app = await serve()
  const { token, api } = await newAccount(app.url, { years: { photo: await drawPhoto(browser) } })
  const { id: caseId } = (await api<Case[]>('/case/caseList?type=1')).find(({ casePhoto }) => casePhoto)!
  const [flag] = await api<Flag[]>('/qualitative/getFlagList')
  const screens: [name: string, path: string, thing: string][] = [
    ['the home screen', '/remindMeds', '[role="checkbox"]'],
    ['the calendar', '/healthCalendar', '.dose-row'],
    ['the chest', '/virtualMedicine', '.medicine-area li'],
    ['the cases', '/medicalRecord', 'li'],
    ['the reminders', '/medicineManager', 'li'],
    ['the weekly report', '/remindWeeklyReport', 'section'],
    ['the indicators', '/flags', 'li'],
    ['an indicator', `/newFlagsDetails?flagId=${flag!.id}`, 'section'],
    ['a case', `/medicalRecordDetails?id=${caseId}`, '.photo-tile'],
    ['its timeline', `/caseCourse?id=${caseId}`, '.timeline-list .entry'],
    ['its photos', `/medicalRecordImg?caseId=${caseId}`, '.photo-tile img'],
    ['the notices', '/notice', 'li'],
  ]
  const results: Result[] = []
  for (const [name, path, thing] of screens) {
    const freezes: number[] = []
    for (let round = 0; round < rounds; round++) {
      const page = await slowPhone(browser)
      await page.addInitScript((items) => Object.assign(localStorage, items), { token, isGuide: 'true' })
      await browser.startTracing(page, { categories: ['toplevel', '__metadata'] })
      await page.goto(`${app.url}#${path}`)
      await page.locator(thing).first().waitFor({ state: 'attached', timeout: 60_000 })
      await page.waitForLoadState('networkidle')
      await page.waitForTimeout(1000)
      freezes.push(longestTask(await browser.stopTracing()))
      await page.context().close()
    }
    results.push({
      what: `after five years: the longest freeze of ${name}`,
      value: Math.min(...freezes),
      limit: 300,
      unit: 'ms',
    })
  }
  await app.close()
  return results
}

interface TraceEvent {
  name: string
  pid: number
  tid: number
  /** processor time in µs: what else the machine does is not in it */
  tdur?: number
  args: { name?: string }
}

/** The longest task of the page's main thread in a trace, in ms. */
function longestTask(trace: Buffer): number {
  const { traceEvents } = JSON.parse(trace.toString()) as { traceEvents: TraceEvent[] }
  const threadOf = ({ pid, tid }: TraceEvent) => `${pid} ${tid}`
  const isMain = ({ name, args }: TraceEvent) => name === 'thread_name' && args.name === 'CrRendererMain'
  const mains = new Set(traceEvents.filter(isMain).map(threadOf))
  const tasks = traceEvents.filter((event) => event.name.endsWith('RunTask') && mains.has(threadOf(event)))
  if (!tasks.length) throw new Error('The trace has no tasks.')
  return Math.max(...tasks.map(({ tdur = 0 }) => tdur / 1000))
}
