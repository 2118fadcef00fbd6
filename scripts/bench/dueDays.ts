import path from 'node:path'
import { runnerImport } from 'vite'
import type { Remind } from '../../src/contract/remind.ts'
import type { Result } from '../bench.ts'

const kinds = [
  {},
  { repeatFrequency: 2 },
  { executeFrequency: 3, repeatFrequency: 1 },
  { repeatWeekFrequency: '["一","三"]' },
]
const stop = { effectStatus: '1', recordStatus: '0', takePeriodEnd: '2025-3-20 9:05:03' }
const daysOf = (month: string, last: number) =>
  Array.from({ length: last }, (_, n) => `${month}-${String(n + 1).padStart(2, '0')}`)

const rulesIn = async <Rules>(file: string) =>
  (
    await runnerImport<Rules>(path.resolve('src/domain', file), {
      configFile: false,
      logLevel: 'warn',
      resolve: { alias: { '@': path.resolve('src') } },
    })
  ).module

/** The quickest of twenty runs, unslowed. */
function quickest(run: () => void): number {
  const runs = Array.from({ length: 20 }, () => {
    const start = performance.now()
    run()
    return performance.now() - start
  })
  return Math.min(...runs)
}

/** How long the rule that says on which days a reminder comes takes for 200 reminders over a month. */
export async function dueDays(): Promise<Result[]> {
  const { dueOnDateRule } = await rulesIn<typeof import('../../src/domain/dueDays.ts')>('dueDays.ts')
  const reminds = Array.from({ length: 200 }, (_, n) => ({
    id: n,
    takeTime: '08:00',
    remindTime: '2025-03-03',
    isCutOff: n % 10 ? '0' : '1',
    remindFeedbackList: [stop],
    ...kinds[n % kinds.length],
  })) as unknown as Remind[]
  const days = daysOf('2025-03', 31)
  const value = quickest(() => {
    for (const day of days) for (const remind of reminds) dueOnDateRule(remind, day)
  })
  return [{ what: 'the due days of 200 reminders in a month', value, limit: 20, unit: 'ms' }]
}

/** How long three months of dots take for 200 reminders of four doses a day. */
export async function adherence(): Promise<Result[]> {
  const { adherenceOf, dayMark } = await rulesIn<typeof import('../../src/domain/adherence.ts')>('adherence.ts')
  const days = [...daysOf('2025-01', 31), ...daysOf('2025-02', 28), ...daysOf('2025-03', 31)]
  const times = ['08:00', '12:00', '18:00', '22:00']
  const reminds = Array.from({ length: 200 }, (_, n) => ({
    id: n,
    takeTime: times.join(';'),
    remindTime: '2024-11-03',
    remindTakeTimeList: [
      { takeTime: '08:00', createTime: '2024-11-03 07:00:00' },
      { takeTime: times.join(';'), createTime: '2025-01-05 07:00:00' },
    ],
    clockList: days.flatMap((clockDate) =>
      times.map((clockTime) => ({ clockDate, clockTime, createTime: `${clockDate} ${clockTime}:30` })),
    ),
  })) as unknown as Remind[]
  const value = quickest(() => {
    const rules = reminds.map((remind) => adherenceOf(remind))
    for (const day of days)
      dayMark(
        rules.map((on) => on(day)),
        false,
      )
  })
  return [{ what: 'three months of dots for 200 reminders of four doses', value, limit: 40, unit: 'ms' }]
}

/** How long it takes to tell until when 200 medicines last, with two plans each and stock for ten years. */
export async function runOut(): Promise<Result[]> {
  const { buildDosePlans, getMedicineEndDate } = await rulesIn<typeof import('../../src/domain/runOut.ts')>('runOut.ts')
  const plan = { takeTime: '08:00;20:00', dose: '1', remindTime: '2025-03-01' }
  const medicines = Array.from({ length: 200 }, (_, n) =>
    [n, n + 1].map((place) => ({ ...plan, ...kinds[place % kinds.length] }) as unknown as Remind),
  )
  const value = quickest(() => {
    for (const reminds of medicines) getMedicineEndDate('2025-03-05', 99_999, buildDosePlans(reminds))
  })
  return [{ what: 'the last days of 200 medicines', value, limit: 40, unit: 'ms' }]
}
