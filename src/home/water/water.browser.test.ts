/*
 * Drives the home screen's water tab in a browser through clicks, swipes and tag addresses, then
 * compares what shows with what the backend has stored. A test signs in first, may prepare cups,
 * failures or a clock, and then opens the screen, because the page starts reading as soon as it is
 * there. The small locators find elements by their accessible names, while `readDrink`, `cupsOf`
 * and `addCup` go past the page straight to the backend. Pauses between taps matter: taps close
 * together count as one, and so do two cups of the same second.
 */
import { beforeEach, expect, test } from 'vitest'
import { page } from 'vitest/browser'
import { addDays, dayOfDate, weekdayOf } from '@/domain/days.ts'
import { $get, $post } from '@/shell/backend/http.ts'
import { router } from '@/shell/navigation/router.ts'
import { localStore } from '@/shell/state/storage.ts'
import { failNext, failNoMore, holdNext, signInMother, signInVisitor } from '../../../tests/setup/account.ts'
import { setClock } from '../../../tests/setup/clock.ts'
import { addReminds, openHome } from '../../../tests/setup/home.ts'
import { hostedBy } from '../../../tests/setup/phone.ts'

/**
 * Taken once, when the module loads, so a later `setClock` doesn't move it: the midnight test can
 * still name both of its days.
 */
const today = dayOfDate(new Date())
/** Another day of the present week: one that has been, except on Mondays. */
const otherDay = addDays(today, weekdayOf(today) === 1 ? 1 : -1)
/**
 * `Number` drops the leading zeros: a date ending in 03-05 gives "3月5日 周". The name matches in
 * part, so the weekday and the status text after it may be anything.
 */
const day = (date: string) =>
  page.getByRole('button', { name: `${Number(date.slice(5, 7))}月${Number(date.slice(8))}日 周` })
const tab = (name: RegExp) => page.getByRole('tab', { name })
/**
 * Without `exact`, "编辑" would also find "继续编辑".
 */
const button = (name: string) => page.getByRole('button', { name, exact: true })
const count = () => page.getByRole('article').getByRole('status')

const readDrink = async (clockDate = today) => (await $get('/drink/getDrinkInfo', { clockDate })).data!
const cupsOf = async (clockDate = today) => (await readDrink(clockDate)).clockList.map(({ clockTime }) => clockTime)
/**
 * The record's id comes from today's read, also when the cup is for another day. The open page
 * learns nothing of this cup until it reads again.
 */
async function addCup(clockTime: string, clockDate = today): Promise<void> {
  await $post('/drink/clockIn', { drinkId: (await readDrink()).id, clockDate, clockTime })
}

async function openWater(): Promise<void> {
  await openHome()
  // `clockNum` is an empty text until the user's record is known, so digits in the tab's name mean
  // that the water code is loaded and has its data.
  await expect.element(tab(/喝水\(\d+\)/)).toBeVisible()
  await tab(/喝水/).click()
  await expect.element(count()).toBeVisible()
}

beforeEach(() => {
  localStore.set('isGuide', 'true')
  localStore.set('isViewSelect', 'true')
})

test('a cup is counted once, however often the finger taps, and only when it is stored', async () => {
  await signInVisitor()
  await openWater()
  await expect.element(count()).toHaveTextContent('今日喝水0/8')
  // A refusal that does get an answer: its own words show, and the count stays as it was.
  await failNext('/drink/clockIn', { code: 401, msg: '请稍候' })
  await button('打卡').click()
  await expect.element(page.getByText('请稍候')).toBeVisible()
  await expect.element(count()).toHaveTextContent('今日喝水0/8')

  await new Promise((resolve) => setTimeout(resolve, 800))
  await button('打卡').dblClick()
  await expect.element(tab(/喝水\(1\)/)).toBeVisible()
  await expect.element(page.getByText('第1杯')).toBeVisible()
  // Two cups of the same second are one.
  await new Promise((resolve) => setTimeout(resolve, 1000))
  expect(await cupsOf()).toHaveLength(1)

  // The answer gets lost, the cup does not.
  await failNext('/drink/clockIn', { status: 504, done: true })
  await button('打卡').click()
  await expect.element(count()).toHaveTextContent('今日喝水2/8')
  await expect.element(page.getByText('网关超时')).not.toBeInTheDocument()
  // Two and not three: the cup whose answer was lost is stored already, and must not be added once
  // more.
  expect(await cupsOf()).toHaveLength(2)
})

test('a cup that got lost is sent again with its own time, and after three minutes another one is meant', async () => {
  await signInVisitor()
  await openWater()
  await failNext('/drink/clockIn', { lost: true })
  // Just before each tap: the longer a test waits for something, the farther its clock goes on.
  setClock(`${today}T10:00:00`)
  await button('打卡').click()
  await expect.element(button('打卡')).toBeEnabled()
  await expect.element(count()).toHaveTextContent('今日喝水0/8')
  await new Promise((resolve) => setTimeout(resolve, 800))
  setClock(`${today}T10:02:30`)
  // Two and a half minutes after the lost tap this still means the same cup. It is sent with
  // 10:00:00, so 10:02:30 must not turn up in the list.
  await button('打卡').click()
  await expect.element(count()).toHaveTextContent('今日喝水1/8')
  expect(await cupsOf()).toEqual(['10:00:00'])

  await failNext('/drink/clockIn', { lost: true })
  await new Promise((resolve) => setTimeout(resolve, 800))
  setClock(`${today}T10:02:30`)
  await button('打卡').click()
  await new Promise((resolve) => setTimeout(resolve, 800))
  // It arrives after all, before the next tap or after it.
  await addCup('10:02:30')
  setClock(`${today}T10:04:00`)
  // Ninety seconds after the lost tap, 10:02:30 is sent again. The backend has that second by now,
  // so the count goes from 1 to 2 and not to 3.
  await button('打卡').click()
  await expect.element(count()).toHaveTextContent('今日喝水2/8')

  await failNext('/drink/clockIn', { lost: true })
  await new Promise((resolve) => setTimeout(resolve, 800))
  setClock(`${today}T10:04:00`)
  await button('打卡').click()
  await new Promise((resolve) => setTimeout(resolve, 800))
  setClock(`${today}T10:07:00`)
  // Three minutes after 10:04:00 the lost cup is given up and a new one is counted at 10:07:00.
  // That is why 10:04:00 is missing from the list below.
  await button('打卡').click()
  await expect.element(count()).toHaveTextContent('今日喝水3/8')
  expect(await cupsOf()).toEqual(['10:00:00', '10:02:30', '10:07:00'])
})

test('a cup that is drunk just after midnight shows on the new day', async () => {
  await signInVisitor()
  const tomorrow = addDays(today, 1)
  setClock(`${today}T23:59:30`)
  await openWater()
  await button('打卡').click()
  await expect.element(count()).toHaveTextContent('今日喝水1/8')
  await new Promise((resolve) => setTimeout(resolve, 800))
  // Who has just touched the screen keeps his day for a while.
  setClock(`${tomorrow}T00:00:20`)
  await expect.element(day(today)).toHaveAttribute('aria-current', 'date')
  // The tap itself brings the new day: `drinkClockIn` refreshes the clock before it counts. The
  // 1/8 that follows is tomorrow's first cup, where today's card would have come to 2/8.
  await button('打卡').click()
  await expect.element(day(tomorrow)).toHaveAttribute('aria-current', 'date')
  await expect.element(count()).toHaveTextContent('今日喝水1/8')
  await expect.element(page.getByText('00:00', { exact: true })).toBeVisible()
  // Waiting for an element lets the clock go on by some seconds.
  expect([await cupsOf(), await cupsOf(tomorrow)]).toEqual([
    [expect.stringMatching(/^23:59/)],
    [expect.stringMatching(/^00:00/)],
  ])
})

test('the cups of any day can be corrected, and the week shows what became of it', async () => {
  await signInVisitor({ family: ['water'] })
  // Cups that the day has already would shift the numbering and the 2/8 below, so they go first.
  for (const { drinkId, clockDate, clockTime } of (await readDrink(otherDay)).clockList) {
    await $post('/drink/cancelClockIn', { drinkId, clockDate, clockTime })
  }
  await addCup('07:05:00', otherDay)
  await addCup('08:10:00', otherDay)
  await openWater()
  await day(otherDay).click()
  await expect.element(count()).toHaveTextContent('喝水打卡2/8')
  await expect.element(button('打卡')).not.toBeInTheDocument()

  await button('编辑').click()
  await page.getByRole('button', { name: '修改第1杯的时间' }).click()
  for (const key of '0930') await page.getByRole('button', { name: key, exact: true }).click()
  await button('确定时间').click()
  // The first cup moves from 07:05 to 09:30 and so behind the one of 08:10. It is now number two,
  // and the focus has to follow it there.
  await expect.element(page.getByRole('button', { name: '修改第2杯的时间 09:30' })).toHaveFocus()
  // Number one is now the cup of 08:10, which leaves 09:30:00 as the last.
  await button('删除第1杯').click()
  await button('确认').click()
  await expect.element(count()).toHaveTextContent('喝水打卡1/8')
  expect(await cupsOf(otherDay)).toEqual(['09:30:00'])
  await button('删除第1杯').click()
  await button('确认').click()
  await expect.element(page.getByText('还没有打卡记录')).toBeVisible()
  // On a Monday the other day is still to come, and a day ahead has no missing record to report.
  // Dates written year first compare correctly as text.
  if (otherDay < today) await expect.element(day(otherDay)).toHaveAccessibleName(/没有喝水记录/)
})

test('a member’s card is only looked at, and a late answer does not put it in the place of another', async () => {
  await signInVisitor({ family: true })
  await openWater()
  // The read that follows the change of card stays open until `release` is called, by which time
  // the user's own card shows again.
  const release = await holdNext('/drink/getDrinkInfo')
  await button('下一位成员').click()
  await expect.element(button('妈妈')).toBeVisible()
  await expect.element(count()).toHaveTextContent('/6')
  await expect.element(button('打卡')).not.toBeInTheDocument()
  await expect.element(button('编辑')).not.toBeInTheDocument()
  await button('妈妈').click()
  await button('本人').click()
  await release()
  // Nothing should change here, so there is nothing to wait for: the late answer gets a fixed time
  // in which it could do harm.
  await new Promise((resolve) => setTimeout(resolve, 300))
  await expect.element(count()).toHaveTextContent('/8')
  await expect.element(button('本人')).toBeVisible()
})

/** A finger that moves sideways over what shows. */
async function swipe(direction: 'left' | 'right'): Promise<void> {
  // An element inside a hidden tab has no `offsetParent`, so this finds the container that is on
  // screen.
  const target = [...document.querySelectorAll<HTMLElement>('.day-cards, .water-tab')].find(
    ({ offsetParent }) => offsetParent,
  )!
  // The finger travels 80 pixels, from 200 to 120 or to 280, at an unchanged height.
  for (const [type, clientX] of [
    ['touchstart', 200],
    ['touchend', direction === 'left' ? 120 : 280],
  ] as const) {
    const point = new Touch({ identifier: 1, target, clientX, clientY: 400 })
    target.dispatchEvent(new TouchEvent(type, { bubbles: true, touches: [point], changedTouches: [point] }))
  }
}

test('swipes go from the medicines to the user’s water, on to his members’ and back', async () => {
  await signInVisitor({ family: true })
  await openHome()
  await expect.element(tab(/喝水\(\d+\)/)).toBeVisible()
  await swipe('left')
  await expect.element(button('本人')).toBeVisible()
  // The members are read meanwhile.
  await expect.element(button('下一位成员')).toBeVisible()
  await swipe('left')
  await expect.element(button('妈妈')).toBeVisible()
  // The mother's card is the last, so this swipe moves nothing, and a single swipe back is enough
  // to reach the user's own.
  await swipe('left')
  await swipe('right')
  await expect.element(button('本人')).toBeVisible()
  await swipe('right')
  await expect.element(tab(/用药/)).toHaveAttribute('aria-selected', 'true')
})

test('the settings say whose water shows, and are not lost by closing', async () => {
  await signInVisitor({ family: true })
  await openWater()
  await expect.element(button('下一位成员')).toBeVisible()
  await button('喝水设置').click()
  const mother = page.getByRole('checkbox', { name: '妈妈' })
  await expect.element(mother).toBeChecked()
  await expect.element(page.getByRole('checkbox', { name: '本人' })).toBeDisabled()
  await mother.click()
  await expect.element(page.getByText('1/2')).toBeVisible()
  await button('关闭').click()
  await button('继续编辑').click()
  await button('保存设置').click()
  // No way of reminding is chosen, so the save first asks whether the reminders may go.
  await button('确认').click()
  await expect.element(page.getByText('修改成功')).toBeVisible()
  await expect.element(button('下一位成员')).not.toBeInTheDocument()
  // The save doesn't wait for the request that stores the members, so the success message may come
  // before it: hence the polling. Ids are joined by semicolons, and a lone number means that one
  // member is left.
  await expect.poll(async () => (await readDrink()).drinkUser).toMatch(/^\d+$/)
})

test('only who is reminded reads when', async () => {
  await signInVisitor()
  hostedBy('Android')
  await openWater()
  await expect.element(page.getByText('提醒未开启')).toBeVisible()
  await button('喝水设置').click()
  // With a way chosen the save asks nothing, so no "确认" follows. Whether the next time is today's
  // or tomorrow's depends on the hour of the run.
  await page.getByRole('switch', { name: '系统日历' }).click()
  await button('保存设置').click()
  await expect.element(page.getByText(/^(下次|明天)提醒 \d\d:\d\d$/)).toBeVisible()
})

test('members who can’t be read keep their cards when the settings are saved', async () => {
  await signInVisitor({ family: true })
  const { drinkUser } = await readDrink()
  expect(drinkUser).toMatch(/\d;\d/)
  // Enough failures for the read on opening the tab and the one on opening the settings. The
  // member list stays undefined, and `saveWaterMembers` then returns without sending a choice.
  await failNext('/remind/takeUserList', { status: 500, times: 99 })
  await openWater()
  await button('喝水设置').click()
  await button('保存设置').click()
  await button('确认').click()
  await expect.element(button('保存设置')).not.toBeInTheDocument()
  // By now the members have been asked for again.
  expect((await readDrink()).drinkUser).toBe(drinkUser)
  await expect.element(page.getByText('修改成功')).toBeVisible()
  await failNoMore()
})

test('each touch of a tag counts one cup for the user himself, whatever he looks at, and the address forgets it', async () => {
  await signInVisitor({ family: ['water'] })
  await signInMother()
  // The mother is signed in now, so these are her own cups of today; her target of 6 is the one in
  // the counts below.
  for (const { drinkId, clockDate, clockTime } of (await readDrink()).clockList) {
    await $post('/drink/cancelClockIn', { drinkId, clockDate, clockTime })
  }
  await openHome()
  await expect.element(tab(/喝水\(0\)/)).toBeVisible()
  await day(otherDay).click()
  await router.push('/remindMeds?tabval=1&nfc=clock')
  await expect.element(count()).toHaveTextContent('今日喝水1/6')
  // With the query gone, the same address can be pushed again: the router would ignore a push to
  // where it already is.
  expect(router.currentRoute.value.fullPath).toBe('/remindMeds')
  await new Promise((resolve) => setTimeout(resolve, 1000))
  await router.push('/remindMeds?tabval=1&nfc=clock')
  await expect.element(count()).toHaveTextContent('今日喝水2/6')

  await tab(/用药/).click()
  // Any value but "clock" opens the tab without counting, so the two cups stay two. The four added
  // below make six.
  await router.push('/remindMeds?tabval=1&nfc=water')
  await expect.element(count()).toBeVisible()
  for (const time of ['01:00:00', '02:00:00', '03:00:00', '04:00:00']) await addCup(time)
  // The page last knew of two cups. It has to learn of the other four and, with the target
  // reached, add no seventh.
  await router.push('/remindMeds?tabval=1&nfc=clock')
  await expect.element(count()).toHaveTextContent('今日喝水6/6')
  await expect.element(button('已达标')).toBeVisible()
  expect(await cupsOf()).toHaveLength(6)
})

test('what can’t be read can be tried again, and goes when somebody else logs in', async () => {
  await signInVisitor()
  await addReminds({ medicineName: '钙片' })
  await failNext('/drink/getDrinkInfo', { status: 500, times: 99 })
  await openHome()
  await tab(/喝水/).click()
  await expect.element(page.getByText('喝水记录没有加载出来')).toBeVisible()
  await failNoMore()
  await button('重试').click()
  await button('打卡').click()
  await expect.element(count()).toHaveTextContent('今日喝水1/8')

  await signInVisitor()
  // The page stays open through the new login. The 1/8 of the earlier account has to give way to
  // the new one's 0/8.
  window.dispatchEvent(new Event('online'))
  await expect.element(count()).toHaveTextContent('今日喝水0/8')
})
