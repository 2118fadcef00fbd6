import { expect, test } from 'vitest'
import type { Remind } from '../../src/contract/remind.ts'
import { addDays, dayOfDate } from '../../src/domain/days.ts'
import { api } from '../setup/api.ts'
import { newLogin, openApp } from '../setup/openApp.ts'

const today = dayOfDate(new Date())
const yesterday = addDays(today, -1)

/**
 * Which dose a tap means, over the hours of a day. `ticked`: the doses that are stored before, "-" for yesterday's;
 * `answers`: what the user taps in answer to the question, and none may come where there is none; `means`: what is stored
 * by the tap.
 */
const taps: {
  at: string
  plan: string
  ticked?: string[]
  tap: '打卡' | '时间' | '大字'
  answer?: string
  means: string | undefined
}[] = [
  // After midnight most still mean the evening.
  { at: '00:10', plan: '23:00', tap: '打卡', answer: '昨天 23:00', means: '-23:00' },
  { at: '00:10', plan: '08:00;23:00', ticked: ['-08:00'], tap: '打卡', answer: '昨天 23:00', means: '-23:00' },
  { at: '00:10', plan: '23:00', ticked: ['-23:00'], tap: '打卡', answer: '再想想', means: undefined },
  { at: '02:59', plan: '23:00', tap: '时间', answer: '今天 23:00', means: '23:00' },
  { at: '02:59', plan: '23:00', tap: '时间', answer: '关闭', means: undefined },
  { at: '00:10', plan: '23:00', ticked: ['-23:00'], tap: '时间', means: '23:00' },
  { at: '00:10', plan: '23:00', tap: '大字', answer: '昨天 23:00', means: '-23:00' },
  { at: '00:10', plan: '00:30;23:00', tap: '大字', means: '00:30' },
  // By day a question comes only for what is more than three hours ahead, and for a tapped time only where yesterday's is open.
  { at: '03:00', plan: '23:00', ticked: ['-23:00'], tap: '时间', means: '23:00' },
  { at: '07:10', plan: '20:00', tap: '时间', answer: '昨天 20:00', means: '-20:00' },
  { at: '15:00', plan: '20:00', tap: '时间', answer: '今天 20:00', means: '20:00' },
  { at: '17:00', plan: '20:00', tap: '时间', means: '20:00' },
  { at: '12:00', plan: '08:00;20:00', ticked: ['08:00'], tap: '打卡', answer: '昨天 20:00', means: '-20:00' },
  { at: '06:59', plan: '10:00', ticked: ['-10:00'], tap: '打卡', answer: '现在吃', means: '10:00' },
  { at: '07:00', plan: '10:00', tap: '打卡', means: '10:00' },
  { at: '12:00', plan: '08:00;20:00', ticked: ['-20:00', '08:00'], tap: '打卡', answer: '再想想', means: undefined },
  { at: '12:00', plan: '08:00;20:00', tap: '打卡', means: '08:00' },
  { at: '15:10', plan: '22:00', ticked: ['-22:00'], tap: '大字', answer: '现在吃', means: '22:00' },
  { at: '19:10', plan: '22:00', tap: '大字', means: '22:00' },
  { at: '20:59', plan: '00:00', tap: '时间', means: '00:00' },
  { at: '23:50', plan: '00:00', tap: '时间', answer: '凌晨吃了', means: '00:00' },
  { at: '23:50', plan: '00:00;08:00', ticked: ['08:00'], tap: '打卡', answer: '再想想', means: undefined },
  // A dose of midnight was last night's, and this evening's has its own day.
  { at: '20:00', plan: '00:00;19:00', tap: '大字', means: '19:00' },
  { at: '20:00', plan: '00:00', tap: '大字', answer: '再想想', means: undefined },
  { at: '20:00', plan: '00:00', tap: '大字', answer: '昨夜吃了', means: '00:00' },
  { at: '23:50', plan: '00:00', tap: '大字', answer: '昨夜吃了', means: '00:00' },
]

test.for(taps)(
  'at $at a tap on $tap of $plan, $ticked ticked, answered $answer: $means',
  async ({ at, plan, ticked = [], tap, answer, means }) => {
    const login = await newLogin({ registered: true })
    const token = login.token!
    const [self] = await api<[{ id: number }]>(token, '/remind/takeUserList')
    const { id: remindId } = await api<Remind>(token, '/remind/addRemind', {
      medicineName: '安眠药',
      takeTime: plan,
      dose: '1',
      unit: '片',
      takeUser: self.id,
      remindTime: '2025-01-06',
    })
    const doseOf = (name: string) => ({
      remindId,
      clockDate: name.startsWith('-') ? yesterday : today,
      clockTime: name.replace('-', ''),
    })
    for (const name of ticked) await api(token, '/remind/clockIn', doseOf(name))
    const stored = async () => {
      const span = `clockBeginDate=${yesterday}&clockEndDate=${today}`
      const reminds = await api<Remind[]>(token, `/remind/getRemindClockList?${span}`)
      return reminds
        .flatMap(({ clockList = [] }) => clockList)
        .map(({ clockDate, clockTime }) => `${clockDate === today ? '' : '-'}${clockTime}`)
        .sort()
    }

    const page = await openApp({
      shell: 'Android',
      stored: { ...login, ...(tap === '大字' && { miniRemind: 'true' }) },
      at: `${today}T${at}:05+08:00`,
    })
    const button =
      tap === '时间'
        ? page.getByRole('checkbox', { name: plan })
        : page.getByRole('button', { name: tap === '打卡' ? /^打卡/ : '吃药打卡' })
    await button.first().waitFor()
    // Nobody aims at a new list as fast as a test.
    await page.waitForTimeout(500)
    await button.first().tap()
    if (answer) {
      await page.getByRole('dialog').getByRole('button', { name: answer, exact: true }).tap()
      await page.getByRole('dialog').waitFor({ state: 'hidden' })
    }
    // What was not meant would be stored by now.
    if (!means) await page.waitForTimeout(500)
    await expect.poll(stored).toEqual([...ticked, ...(means ? [means] : [])].sort())
    expect(await page.getByRole('dialog').filter({ visible: true }).count()).toBe(0)
  },
)
