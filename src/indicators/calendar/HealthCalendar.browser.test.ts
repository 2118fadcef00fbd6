/*
 * Runs the health calendar in a browser and checks what the screen says, what it stores and
 * whether the plant of the day is earned. Reminders are mostly sent to the backend before the
 * screen opens, so that its first reading finds them. A day is found by its date and judged by the
 * status word in its accessible name. Requests are held or made to fail just before the action
 * that sends them, which fixes the order of events. Fixed waits let a pause for taps run out, or
 * give an unwanted change time to show.
 */
import { beforeEach, expect, test, vi } from 'vitest'
import { page } from 'vitest/browser'
import type { RemindBody } from '@/contract/remind.ts'
import { addDays, addMonths, dayOfDate } from '@/domain/days.ts'
import { $get, $post } from '@/shell/backend/http.ts'
import { $routPush } from '@/shell/navigation/router.ts'
import { statusColorPresets } from '@/shell/looks/statusColours.ts'
import { localStore } from '@/shell/state/storage.ts'
import { isTold } from '@/shell/state/tellScreens.ts'
import { readTodayPlant } from '@/shell/records/todayPlant.ts'
import { failNext, holdNext, signInRegistered, signInVisitor } from '../../../tests/setup/account.ts'
import { passQuestions, setClock } from '../../../tests/setup/clock.ts'
import { lookAgain } from '../../../tests/setup/lookAgain.ts'
import { isAt, openScreen } from '../../../tests/setup/openScreen.ts'

const today = dayOfDate(new Date())
const words = (day: string) => `${Number(day.slice(5, 7))}月${Number(day.slice(8))}日`
/**
 * The anchor keeps "1月5日" from matching "11月5日". The date may be followed by a comma and the
 * status or by nothing, so a day without a status is found too.
 */
const cell = (day: string) => page.getByRole('button', { name: new RegExp(`^${words(day)}(，|$)`) })
const dose = (name: string, time: string) => page.getByRole('checkbox', { name: `${time} ${name}` })
/**
 * Exact, because "今" as a part of a name would also find the cell that says "今天".
 */
const button = (name: string) => page.getByRole('button', { name, exact: true })
const shows = (text: string | RegExp) => expect.element(page.getByText(text).first()).toBeVisible()

/**
 * Goes straight to the backend, for the first person of the account. Unless `plan` says otherwise
 * there are two doses a day, so one tick makes a day partly taken and two make it full.
 */
async function addRemind(medicineName: string, plan: Partial<RemindBody> = {}) {
  const { data: people } = await $get('/remind/takeUserList')
  await $post('/remind/addRemind', {
    medicineName,
    takeTime: '00:10;23:30',
    dose: '1',
    unit: '片',
    takeUser: people![0]!.id,
    remindTime: '2025-01-06',
    ...plan,
  })
}

beforeEach(() => localStore.clear())

test('a tick colours its day, reaches the home screen, and earns the plant with the last dose of today', async () => {
  passQuestions()
  await signInRegistered()
  await addRemind('降压片')
  await openScreen('/healthCalendar')
  await expect.element(cell(today)).toHaveAccessibleName(/今天，无一服用/)
  isTold('reminders')

  await dose('降压片', '00:10').click()
  await expect.element(cell(today)).toHaveAccessibleName(/部分服用/)
  await shows('打卡成功')
  expect(isTold('reminders')).toBe(true)
  expect(readTodayPlant()).toBeUndefined()
  await dose('降压片', '23:30').click()
  await expect.element(cell(today)).toHaveAccessibleName(/全部服用/)
  await vi.waitFor(() => expect(readTodayPlant()?.plant).toBeTruthy())

  // What has just been taken takes no tap for a while.
  await new Promise((resolve) => setTimeout(resolve, 2100))
  // Taking back one of the two doses turns the day from full to part, and the plant it had earned
  // must go too.
  await dose('降压片', '23:30').click()
  await shows('打卡取消成功')
  await expect.element(cell(today)).toHaveAccessibleName(/部分服用/)
  expect(readTodayPlant()).toBeUndefined()
})

test('a dose of a past day is made up there, and none is taken before its day', async () => {
  // The 14th and 16th exist in every month, so both neighbours of this day lie in the month on
  // show.
  setClock(`${today.slice(0, 7)}-15T12:00:00`)
  const [before, after] = [14, 16].map((day) => `${today.slice(0, 7)}-${day}`)
  await signInRegistered()
  await addRemind('降压片')
  await openScreen('/healthCalendar')
  await cell(before!).click()
  await dose('降压片', '00:10').click()
  await shows('补卡成功')
  await expect.element(cell(before!)).toHaveAccessibleName(/部分服用/)
  await cell(after!).click()
  await dose('降压片', '00:10').click()
  await shows('未到服药时间')
  await expect.element(dose('降压片', '00:10')).not.toBeChecked()
})

test('the rows stay under the finger after a tick, though the month is read again, and move once the hand rests', async () => {
  // At 08:10 the doses of 07:00, 07:30 and 08:00 are all due, but only the first two have rows. 鱼油
  // comes into view when a row above it goes.
  setClock(`${today.slice(0, 7)}-15T08:10:00`)
  await signInRegistered()
  await addRemind('降压片', { takeTime: '07:00;20:00' })
  await addRemind('钙片', { takeTime: '07:30' })
  await addRemind('鱼油', { takeTime: '08:00' })
  await openScreen('/healthCalendar')
  await expect.element(dose('降压片', '07:00')).toBeVisible()
  const names = () => Array.from(document.querySelectorAll('.dose-row strong'), ({ textContent }) => textContent)
  expect(names()).toEqual(['降压片', '钙片'])

  performance.clearResourceTimings()
  await dose('降压片', '07:00').click()
  const isReadAgain = () =>
    performance.getEntriesByType('resource').some(({ name }) => name.includes('getRemindClockList'))
  await vi.waitFor(() => expect(isReadAgain()).toBe(true), 5000)
  // Leaves time for the answer to be drawn; without it the unchanged order would prove nothing.
  await new Promise((resolve) => setTimeout(resolve, 300))
  expect(names()).toEqual(['降压片', '钙片'])
  lookAgain()
  await vi.waitFor(() => expect(names()).toEqual(['钙片', '鱼油']))
})

test('of a day to come nothing is missed, and it has the colour of its status', async () => {
  setClock(`${today.slice(0, 7)}-15T12:00:00`)
  const [before, after] = [14, 16].map((day) => cell(`${today.slice(0, 7)}-${day}`))
  await signInRegistered()
  await addRemind('降压片')
  await openScreen('/healthCalendar')
  await expect.element(before!).toHaveAccessibleName(/无一服用/)
  await expect.element(after!).toHaveAccessibleName(/待服用/)
  // Neither day has a dose taken, so both have the same colour and only the words differ: missed
  // on the 14th, still to come on the 16th.
  expect(getComputedStyle(after!.element()).background).toBe(getComputedStyle(before!.element()).background)
})

test('a month that could not be read is neither empty nor missed, and a late answer never shows under another', async () => {
  await signInRegistered()
  await addRemind('降压片')
  await openScreen('/healthCalendar')
  await expect.element(cell(today)).toHaveAccessibleName(/无一服用/)

  await button('用药详细月历').click()
  const step = (name: string) =>
    page.getByRole('dialog', { name: '用药月历' }).getByRole('button', { name, exact: true })
  // Set before the step that sends the request. One reading fails, and the retry further down gets
  // through.
  await failNext('/remind/getRemindClockList', { status: 500 })
  await step('上个月').click()
  await expect
    .element(page.getByRole('dialog', { name: '用药月历' }).getByRole('button', { name: '重试' }))
    .toBeVisible()
  await step('返回').click()
  const before = addMonths(today, -1)
  // The status words of this calendar contain 服用, so a name without it claims nothing about the
  // day, not even a missed dose.
  await expect.element(cell(before)).not.toHaveAccessibleName(/服用/)
  await shows('用药记录没有加载出来')
  expect(document.querySelector('[role="checkbox"]')).toBeNull()
  await page.getByRole('button', { name: '重试' }).first().click()
  await expect.element(cell(before)).toHaveAccessibleName(/无一服用/)

  // The dose taken this month must not be asked for again by what was on its way for the month before.
  await $post(
    '/remind/clockInBatch',
    [{ remindId: (await $get('/remind/getRemindList1')).data![0]!.id, clockDate: today, clockTime: '00:10' }],
    { count: 1 },
  )
  await cell(before).click()
  // Set before leaving, so that it holds the reading which the return to the screen sets off. "今"
  // then moves on to the current month while that answer waits, and the older answer arrives last.
  const release = await holdNext('/remind/getRemindClockList')
  await $routPush('/remindMeds')
  await $routPush('/healthCalendar')
  await button('今').click()
  await expect.element(cell(today)).toHaveAccessibleName(/部分服用/)
  await release()
  // An answer that is dropped leaves nothing to wait for, so it gets time to do harm before the
  // second look.
  await new Promise((resolve) => setTimeout(resolve, 300))
  await expect.element(cell(today)).toHaveAccessibleName(/部分服用/)
})

test('who finds the screen open on the next morning takes the doses of that day', async () => {
  const day = `${today.slice(0, 7)}-15`
  setClock(`${day}T20:00:00`)
  await signInRegistered()
  await addRemind('降压片')
  await openScreen('/healthCalendar')
  await dose('降压片', '00:10').click()
  await expect.element(dose('降压片', '00:10')).toBeChecked()
  setClock(`${addDays(day, 1)}T07:00:00`)
  await expect.element(cell(addDays(day, 1))).toHaveAttribute('aria-current', 'date')
  await expect.element(dose('降压片', '00:10')).not.toBeChecked()

  // Also when he was making up for an older one in the evening.
  await cell(day).click()
  await expect.element(dose('降压片', '00:10')).toBeChecked()
  // He leaves with the 15th chosen. When he returns on the 17th, the current date wins over that
  // older choice.
  await $routPush('/remindMeds')
  setClock(`${addDays(day, 2)}T07:00:00`)
  await $routPush('/healthCalendar')
  await expect.element(cell(addDays(day, 2))).toHaveAttribute('aria-current', 'date')
})

test('a dose that is stored while another month is shown does not count as the last of today', async () => {
  await signInRegistered()
  await addRemind('降压片')
  await openScreen('/healthCalendar')
  // Keeps the tick unanswered until the calendar has moved on, so that its success arrives under
  // another month.
  const release = await holdNext('/remind/clockIn')
  await dose('降压片', '00:10').click()
  // Repeated failures keep the next month without records. Knowing no doses there must not pass
  // for having none left today, where 23:30 is still open.
  await failNext('/remind/getRemindClockList', { status: 500, times: 9 })
  await button('用药详细月历').click()
  await page.getByRole('dialog', { name: '用药月历' }).getByRole('button', { name: '下个月' }).click()
  await release()
  await shows('打卡成功')
  await new Promise((resolve) => setTimeout(resolve, 300))
  expect(readTodayPlant()).toBeUndefined()
})

test('a tap is not taken for another dose when a course comes in above the rows', async () => {
  await signInRegistered({ family: true })
  await addRemind('降压片')
  const release = await holdNext('/remind/getCourseRemindClockList')
  await openScreen('/healthCalendar')
  await expect.element(page.getByRole('checkbox').first()).toBeVisible()
  await new Promise((resolve) => setTimeout(resolve, 400))
  await release()
  // Looks every 10 ms, so that the tap below falls right after the rows have moved, while taps are
  // still ignored.
  await vi.waitFor(() => expect(document.querySelector('.course')).toBeTruthy(), { interval: 10 })
  const tapped = document.querySelector<HTMLElement>('[role="checkbox"][aria-checked="false"]')!
  // A DOM click goes off at once, whereas a locator's click may first wait for the element and
  // miss this moment.
  tapped.click()
  await new Promise((resolve) => setTimeout(resolve, 50))
  expect(tapped.ariaBusy).toBe('false')
  await new Promise((resolve) => setTimeout(resolve, 400))
  // With the answer held the row stays busy long enough to be seen, which proves that the same
  // element takes taps again.
  const answer = await holdNext('/remind/clockIn')
  tapped.click()
  await vi.waitFor(() => expect(tapped.ariaBusy).toBe('true'))
  await answer()
})

test('the cards of a family: what is hidden and ordered stays so, and a value is recorded on its card', async () => {
  await signInRegistered({ family: true })
  await openScreen('/healthCalendar')
  await shows('花粉季抗过敏')
  await shows(/\/8 杯/)
  // Of this course only a stage is shared.
  expect(document.body.textContent).not.toContain('补充维生素B12')

  await button('编辑卡片').click()
  await page.getByRole('switch', { name: '展示喝水记录' }).click()
  await button('完成').click()
  await expect.element(page.getByRole('heading', { name: '喝水记录' })).not.toBeInTheDocument()
  expect(localStore.readJson('calCardHiddenV2')).toEqual(['water'])

  await button('记录我的体重').click()
  await page
    .getByRole('spinbutton')
    .or(page.getByRole('textbox', { name: /体重/ }))
    .first()
    .fill('61.4')
  await button('添加记录').click()
  await shows('添加成功')
  await shows('61.4')
})

test('the colours of days are chosen here, also by people with colour weakness', async () => {
  await signInRegistered()
  await openScreen('/healthCalendar')
  await button('显示设置').click()
  // Key 1 is for all doses taken, 2 for some and 3 for none; the rows below are set in reverse
  // order.
  const { 1: all, 2: some, 3: none } = statusColorPresets.colorWeak
  for (const [row, name] of [
    ['无一服用', '浅紫'],
    ['部分服用', '浅黄'],
    ['全部服用', '浅蓝'],
  ] as const) {
    // Checked before each choice: one or two matching colours must not switch the class on, only
    // the complete set of three.
    expect(document.body.classList.contains('color-weak')).toBe(false)
    await page.getByRole('radiogroup', { name: row }).getByRole('radio', { name }).click()
  }
  expect(document.body.classList.contains('color-weak')).toBe(true)
  expect(localStore.readJson('statusColorMap')).toMatchObject({ 1: all, 2: some, 3: none })
  await button('经典配色').click()
  expect(localStore.readJson('statusColorMap')).toEqual(statusColorPresets.classic)
})

test('a visitor adds his first reminder, and is asked to register before the second', async () => {
  await signInVisitor()
  await openScreen('/healthCalendar')
  await shows('暂无数据')
  await addRemind('降压片')
  await $routPush('/remindMeds')
  await $routPush('/healthCalendar')
  await shows('降压片')
  await button('添加用药提醒').click()
  await shows('暂不登录')
  await isAt('/healthCalendar')
})

test('the indicators are read anew after a change and after a while, not with each visit', async () => {
  await signInRegistered()
  performance.clearResourceTimings()
  const readings = () => performance.getEntriesByType('resource').filter(({ name }) => name.includes('getFlagList'))
  async function comeBack() {
    await $routPush('/remindMeds')
    await $routPush('/healthCalendar')
    await isAt('/healthCalendar')
    // What is asked for then has left with it.
    await $get('/remind/takeUserList')
  }
  await openScreen('/healthCalendar')
  await vi.waitFor(() => expect(readings()).toHaveLength(1))
  await comeBack()
  expect(readings()).toHaveLength(1)

  // A refusal of this id is swallowed, since the result doesn't matter: the attempt is enough to
  // make the next visit read the indicators again.
  await $post('/qualitative/deleteFlag', { id: 0 }).catch(() => {})
  await comeBack()
  await vi.waitFor(() => expect(readings()).toHaveLength(2))
  await comeBack()
  expect(readings()).toHaveLength(2)

  // Three minutes later the last reading is too old to be reused, though nothing was changed.
  setClock(new Date(Date.now() + 3 * 60_000))
  await comeBack()
  await vi.waitFor(() => expect(readings()).toHaveLength(3))
})
