/*
 * Drives the weekly report screen in a browser, with the clock set to Wednesday, 12 March 2025,
 * and with answers prepared by path. An answer has to be prepared before the click or the opening
 * that asks for it. The tests check the figures through visible texts, covering late answers,
 * several takers, failed reads and indicators out of range.
 */
import { beforeEach, expect, test } from 'vitest'
import { page } from 'vitest/browser'
import type { Flag } from '@/contract/qualitative.ts'
import type { Remind } from '@/contract/remind.ts'
import { localStore } from '@/shell/state/storage.ts'
import { answerNext, failNext, holdNext, signInVisitor } from '../../../tests/setup/account.ts'
import { setClock } from '../../../tests/setup/clock.ts'
import { isAt, openScreen } from '../../../tests/setup/openScreen.ts'

const remind: Remind = {
  id: 5,
  medicineName: '华法林',
  takeTime: '08:00',
  dose: '1',
  unit: '片',
  remindTime: '2025-03-01',
  createTime: '2025-03-01 07:00:00',
  takeUser: 1,
  nickName: '本人',
}
/**
 * One dose on each given day of March, stored at the very hour it was due. The day is put behind a
 * fixed 0, so it has to be from 1 to 9.
 */
const takenOn = (...days: number[]): Remind[] => [
  {
    ...remind,
    clockList: days.map((day) => ({
      id: day,
      remindId: 5,
      clockDate: `2025-03-0${day}`,
      clockTime: '08:00',
      createTime: `2025-03-0${day} 08:00:00`,
    })),
  },
]
const shows = (text: string | RegExp) => expect.element(page.getByText(text, { exact: true }).first()).toBeVisible()
const button = (name: string) => page.getByRole('button', { name, exact: true })

beforeEach(async () => {
  localStore.clear()
  setClock('2025-03-12T09:00:00')
  await signInVisitor()
})

test('the figures belong to the week above them, whichever answer comes last', async () => {
  // Doses on the 3rd to the 8th are six of seven, which leaves Sunday the 9th as the day with 0%.
  await answerNext('/remind/getRemindClockList', takenOn(3, 4, 5, 6, 7, 8))
  await openScreen('/remindWeeklyReport')
  await shows('03.03-03.09')
  await shows('已服 6 / 7 次')
  await shows('周日：完成率0%，准时率0%')
  expect(localStore.get('weeklyReportReadWeek')).toBe('2025-03-10')

  // The answer for the earlier week is held back until the later week is on screen with 1 of 7, so
  // it arrives last and must change nothing.
  const release = await holdNext('/remind/getRemindClockList')
  await button('上一周').click()
  await shows('02.24-03.02')
  await expect.element(page.getByText(/^已服/)).not.toBeInTheDocument()
  await answerNext('/remind/getRemindClockList', takenOn(3))
  await button('下一周').click()
  await shows('已服 1 / 7 次')
  await release()
  // The text is already right before the late answer can act; without this wait the next check
  // could pass too early.
  await new Promise((resolve) => setTimeout(resolve, 300))
  await shows('已服 1 / 7 次')

  // The 3rd is the only dose: -50% fits 1 of 2 on the 3rd and 4th against 0 of 2 on the 10th and
  // 11th, not 1 of 7 for a whole week.
  await answerNext('/remind/getRemindClockList', takenOn(3))
  await button('下一周').click()
  await shows('03.10-03.11')
  await expect.element(page.getByRole('button', { name: '下一周' })).not.toBeInTheDocument()
  await shows('较上周 -50%')
  await page.getByRole('button', { name: /华法林/ }).click()
  await isAt('/remindDetails')
})

test('in a family the report says whose medicines it counts', async () => {
  // Another id and another taker make this a second plan: 7 doses due for each of the two, one
  // taken by each, hence 2 of 14.
  const hers = { ...takenOn(3)[0]!, id: 6, takeUser: 2, nickName: '妈妈' }
  await answerNext('/remind/getRemindClockList', [...takenOn(3), hers])
  await openScreen('/remindWeeklyReport')
  await shows('已服 2 / 14 次')
  await shows(/^(本人、妈妈|妈妈、本人)合计$/)
  for (const name of ['本人', '妈妈']) {
    await expect.element(page.getByRole('button', { name: new RegExp(`^华法林\\s*${name}`) })).toBeVisible()
  }
})

test('a week that could not be read is not one without medicine, and so it is with the indicators', async () => {
  // Both failures serve one request, so the retry succeeds with nothing in it and the text has to
  // change from failed to empty.
  await failNext('/remind/getRemindClockList', { code: 1005 })
  await failNext('/qualitative/getFlagList', { code: 401 })
  await openScreen('/remindWeeklyReport')
  await shows('用药记录没有加载出来')
  await button('重试').click()
  await shows('暂无用药趋势')
  await page.getByRole('tab', { name: '指标状态' }).click()
  await shows('指标没有加载出来')
  await button('重试').click()
  await shows('暂无指标数据')
})

test('a newest value in range does not hide those that were out of it', async () => {
  const values = ['9.1', '8.4', '5.5'].map((fieldVal, at) => ({ fieldVal, createTime: `2025-03-0${7 + at} 07:00:00` }))
  const fieldList = [{ id: 8, fieldName: '血糖', unit: 'mmol/L', fieldValList: values }]
  await answerNext('/qualitative/getFlagList', [
    { id: 7, target: '3.9-6.1', qualitative: { id: 4, name: '血糖', type: 'glucose', fieldList } } as Flag,
  ])
  await openScreen('/remindWeeklyReport')
  await page.getByRole('tab', { name: '指标状态' }).click()
  // The newest value, 5.5, lies within 3.9 to 6.1, while 9.1 and 8.4 do not: three readings, two
  // outside, and the verdict stays at needing improvement.
  await expect
    .element(page.getByRole('button', { name: /^血糖/ }))
    .toHaveTextContent(/待改善.*本周 3 次.*3天前.*本周有 2 次超出范围.*5\.5/)
  await expect.element(page.getByText(/达标/)).not.toBeInTheDocument()
})
