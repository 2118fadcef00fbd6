import path from 'node:path'
import { runnerImport } from 'vite'
import type { Result } from '../bench.ts'

/** How long the rule that says on which days a reminder comes takes for 200 reminders over a month, unslowed. */
export async function dueDays(): Promise<Result[]> {
  const { module: rules } = await runnerImport<typeof import('../../src/domain/dueDays.ts')>(path.resolve('src/domain/dueDays.ts'), {
    configFile: false,
    logLevel: 'warn',
    resolve: { alias: { '@': path.resolve('src') } },
  })
  const kinds = [{}, { repeatFrequency: 2 }, { executeFrequency: 3, repeatFrequency: 1 }, { repeatWeekFrequency: '["一","三"]' }]
  const stop = { effectStatus: '1', recordStatus: '0', takePeriodEnd: '2025-3-20 9:05:03' }
  const reminds = Array.from({ length: 200 }, (_, n) => ({
    id: n,
    takeTime: '08:00',
    remindTime: '2025-03-03',
    isCutOff: n % 10 ? '0' : '1',
    remindFeedbackList: [stop],
    ...kinds[n % kinds.length],
  })) as unknown as Parameters<typeof rules.dueOnDateRule>[0][]
  const days = Array.from({ length: 31 }, (_, n) => `2025-03-${String(n + 1).padStart(2, '0')}`)

  const runs = Array.from({ length: 20 }, () => {
    const start = performance.now()
    for (const day of days) for (const remind of reminds) rules.dueOnDateRule(remind, day)
    return performance.now() - start
  })
  return [{ what: 'the due days of 200 reminders in a month', value: Math.min(...runs), limit: 20, unit: 'ms' }]
}
