/*
 * Runs the water statistics screen in a browser against a test backend whose next answer can be
 * set, held or failed. The week test steps through spans and watches that each shows its own
 * figures; the month test stores a real cup and follows it into the month and year views; the last
 * one opens the screen without any record. Each test signs in first.
 */
import { beforeEach, expect, test } from 'vitest'
import { page } from 'vitest/browser'
import { addDays, addMonths, dayOfDate } from '@/domain/days.ts'
import { buildWeekDates } from '@/domain/dayStatus.ts'
import { $get, $post } from '@/shell/backend/http.ts'
import { localStore } from '@/shell/state/storage.ts'
import { answerNext, failNext, holdNext, signInRegistered } from '../../../tests/setup/account.ts'
import { openScreen } from '../../../tests/setup/openScreen.ts'
import { newDrink } from '@/domain/water.ts'
import { shortDay } from './waterStats.ts'

const today = dayOfDate(new Date())
const monday = buildWeekDates(today, today)[0]!.formatTime
const button = (name: string | RegExp) => page.getByRole('button', { name })
const shows = (text: string | RegExp) => expect.element(page.getByText(text).first()).toBeVisible()
/**
 * Seven days alike, so the total is seven times the cups: 3 gives 21 and 2 gives 14. With a target
 * of 8, fewer cups leave the rate at 0.
 */
const week = (cups: number) =>
  Array.from({ length: 7 }, () => ({
    drinkTarget: 8,
    clockList: Array.from({ length: cups }, (_, id) => ({ id, drinkId: 1, clockDate: today, clockTime: '08:00:00' })),
  }))

beforeEach(async () => {
  localStore.clear()
  await signInRegistered()
})

test('a week tells its cups, and what is read for another one never shows under it', async () => {
  // Without a record the view takes its days as an empty list and sends no request, so the answer
  // set next would go unused.
  await $post('/drink/addDrink', newDrink)
  await answerNext('/drink/getClockInfo', week(3))
  await openScreen('/DrinkingWaterStatistics', { userId: '' })
  await shows('21')
  await shows('超过9%的其他用户')

  await answerNext('/drink/getClockInfo', week(8))
  await button('上一周').click()
  await shows(`${shortDay(addDays(monday, -7))}-${shortDay(addDays(monday, -1))}`)
  await shows('100.00')

  // The older week's answer is held while the user moves on to a week of 14 cups. Once released it
  // must not replace them; the pause gives it time to do so if it could.
  const release = await holdNext('/drink/getClockInfo')
  await button('上一周').click()
  await answerNext('/drink/getClockInfo', week(2))
  await button('下一周').click()
  await shows('14')
  await release()
  await new Promise((resolve) => setTimeout(resolve, 200))
  await shows('14')

  await failNext('/drink/getClockInfo', { status: 500 })
  await button('上一周').click()
  await shows('喝水统计没有加载出来')
  await button('重试').click()
  await shows('0.00')
})

test('a month shows the days that the record has lived, each with its cups on a tap', async () => {
  const { data: drink } = (await $post('/drink/addDrink', newDrink)).data
  await $post('/drink/clockIn', { drinkId: drink!.id, clockDate: today, clockTime: '00:01:00' })
  expect((await $get('/drink/getDrinkInfo', { clockDate: today })).data?.clockList).toHaveLength(1)
  await openScreen('/DrinkingWaterStatistics', { userId: '' })
  await page.getByRole('tab', { name: '月' }).click()
  // Number drops the leading zero of "05", and the anchor keeps 5 from matching 15 or 25.
  const day = button(new RegExp(`^${Number(today.slice(8))}日，打卡：1/8杯`))
  await expect.element(day).toHaveStyle({ background: 'rgb(255, 189, 83)' })
  await day.click()
  await shows('打卡：1/8杯')
  // Nothing was drunk, and nothing missed, before there was a record.
  await button('上一月').click()
  // The record was created just now, so a day one month back lies before it and is not judged.
  const before = addMonths(today, -1)
  await expect.element(button(new RegExp(`^${Number(before.slice(8))}日，`))).not.toHaveClass('coloured')

  await page.getByRole('tab', { name: '年' }).click()
  // A month without a cup has "0%"; one day of 31 already gives 3.23%, so the first digit tells
  // them apart.
  await expect
    .element(page.getByRole('img', { name: new RegExp(`^${Number(today.slice(5, 7))}月：[^0]`) }))
    .toBeVisible()
})

test('who has no record has drunk nothing that anybody knows of', async () => {
  await openScreen('/DrinkingWaterStatistics', { userId: '' })
  await shows('0.00')
  await shows('超过9%的其他用户')
})
