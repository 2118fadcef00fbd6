/*
 * Drives the /elderMode screen in a real browser and compares what it shows with what the backend
 * has recorded. A test typically sets the phone's clock, signs in, adds reminders over HTTP and
 * only then opens the screen, so that the first list already holds them. Failed, held or replaced
 * answers are likewise arranged before the step that asks for them. Two helpers deal with time:
 * aim waits until a changed list accepts a tap, and holdRest lets a test decide when the hand
 * rests.
 */
import { beforeEach, expect, onTestFinished, test, vi } from 'vitest'
import { page } from 'vitest/browser'
import type { Remind } from '@/contract/remind.ts'
import { dayOfDate } from '@/domain/days.ts'
import { getTakeTime } from '@/domain/takeTimes.ts'
import { $post, $read } from '@/shell/backend/http.ts'
import { router } from '@/shell/navigation/router.ts'
import { localStore } from '@/shell/state/storage.ts'
import { answerNext, expireLogin, failNext, holdNext, signInRegistered } from '../../../tests/setup/account.ts'
import { back } from '../../../tests/setup/back.ts'
import { setClock } from '../../../tests/setup/clock.ts'
import { openScreen } from '../../../tests/setup/openScreen.ts'
import { recordStops } from './recordStops.ts'

/**
 * The name must end or go on with a space after the given words: '退出' does not find '退出长辈模式',
 * while '吃药打卡' also finds '吃药打卡 中午 12:00 叶酸'.
 */
const button = (name: string) => page.getByRole('button', { name: new RegExp(`^${name}( |$)`) })
/**
 * Without other fields this is one tablet a day at 08:00, running since 2026-05-01. It gives the
 * body of the answer, whose `data` is the stored reminder with the id that later requests need.
 */
const addRemind = async (fields: Partial<Remind>) =>
  (
    await $post('/remind/addRemind', {
      medicineName: '钙片',
      takeTime: '08:00',
      remindTime: '2026-05-01',
      dose: '1',
      unit: '片',
      remindWay: '',
      ...fields,
    } as never)
  ).data

/**
 * Asks the backend and not the screen, so a tick that is only drawn does not count. Reminders
 * without a clockList add nothing.
 */
const clocksOn = async (day: string) =>
  (await $read('/remind/getRemindClockList', { clockBeginDate: day, clockEndDate: day }))!
    .flatMap(({ clockList }) => clockList ?? [])
    .map(({ clockDate, clockTime }) => `${clockDate} ${clockTime}`)

/**
 * The card's button and the one that confirms bear the same name, so the second is looked up
 * inside the dialog.
 */
async function takeBack(): Promise<void> {
  await button('取消打卡').click()
  await page.getByRole('dialog').getByRole('button', { name: '取消打卡' }).click()
}

/** The hand rests once this runs, and not after a minute. */
function holdRest(): () => void {
  // Kept before the spy is set: the mock hands other timers on to it and would otherwise call
  // itself.
  const setTimer = window.setTimeout
  let rest = () => {}
  const timers = vi.spyOn(window, 'setTimeout')
  // Only a delay of exactly 60 000 ms is caught. Its callback is kept instead of scheduled, and a
  // later one replaces it, so the returned function runs the latest; before the first it does
  // nothing.
  timers.mockImplementation(((run: () => void, ms?: number) =>
    ms === 60_000 ? ((rest = run), 0) : setTimer(run, ms)) as never)
  // Runs after a failed test too, so no later test is left with timers that never fire.
  onTestFinished(() => void timers.mockRestore())
  return () => rest()
}

/** A tap just after the list has changed by itself was not meant for it. */
const aim = () => new Promise((resolve) => setTimeout(resolve, 400))

// Tests here share the local store, and leaving the mode writes 'false' under this key.
beforeEach(() => localStore.remove('miniRemind'))

// The backend must hold one record after two quick taps, and none once the dose was taken back
// through the dialog.
test('a double tap takes a dose once; taking it back is asked for', async () => {
  setClock('2026-05-04 08:10')
  await signInRegistered()
  await addRemind({})
  await openScreen('/elderMode')
  await expect.element(page.getByText('该吃这个了')).toBeVisible()
  await aim()
  await button('吃药打卡').dblClick()
  await expect.element(button('取消打卡')).toBeVisible()
  await expect.element(page.getByText('上午的药都吃完啦')).toBeVisible()
  expect(await clocksOn('2026-05-04')).toEqual(['2026-05-04 08:00'])

  await new Promise((resolve) => setTimeout(resolve, 2100))
  await takeBack()
  await expect.element(button('吃药打卡')).toBeVisible()
  expect(await clocksOn('2026-05-04')).toEqual([])
})

// 2026-05-04 is a Monday and the plan names only Tuesday (二), so the dose stands in this day
// solely because of the record that is posted before the screen opens. Once that is taken back,
// the dose is open but unplanned.
test('a dose that was taken back on a day that its plan no longer has can be ticked again, but nothing calls for it', async () => {
  setClock('2026-05-04 08:10')
  await signInRegistered()
  await addRemind({ repeatWeekFrequency: '["二"]' })
  const [remind] = (await $read('/remind/getRemindList1'))!
  await $post('/remind/clockIn', { remindId: remind!.id, clockDate: '2026-05-04', clockTime: '08:00' }, { count: 0 })
  await openScreen('/elderMode')
  await expect.element(button('取消打卡')).toBeVisible()
  await aim()
  await takeBack()
  await expect.element(page.getByText('这次不用吃了')).toBeVisible()
  await expect.element(button('吃药打卡')).toBeVisible()
  // These are looked up once, without waiting. That holds only because the lines above have
  // already waited for the card to reach its new state.
  for (const call of ['该吃这个了', '已过点', '上午还有 1 个没吃']) expect(page.getByText(call).elements()).toEqual([])
})

// One tablet a day makes a stock of 3 last 3 days, and 2 after the tick. As reading the details
// fails, the new number has to come from elsewhere.
test('the stock after a dose shows though its reminder can not be read again', async () => {
  setClock('2026-05-04 08:10')
  await signInRegistered()
  await addRemind({ medicineCount: 3 })
  await openScreen('/elderMode')
  await expect.element(page.getByText('还剩约 3 天')).toBeVisible()
  await aim()
  await failNext('/remindFeedback/getRemindDetails', { status: 500, times: 9 })
  await button('吃药打卡').click()
  await expect.element(page.getByText('还剩约 2 天')).toBeVisible()
})

/** The doses of the day come without medicine and stock. */
async function addBareRemind(): Promise<void> {
  // The backend keeps the stock of 3; only the list that the screen reads first is stripped of it.
  // So a later answer can still tell the stock.
  const { data } = await addRemind({ medicineCount: 3 })
  const { medicineId: _medicine, medicineCount: _count, medicineThreshold: _least, ...bare } = data!
  // Replaces the next answer alone, which is why this must run before the screen opens.
  await answerNext('/remind/getRemindClockList', [{ ...bare, isOneself: '1', clockList: [] } as unknown as Remind])
}

test('a stock that only the list of reminders tells shows after the doses', async () => {
  setClock('2026-05-04 08:10')
  await signInRegistered()
  await addBareRemind()
  // Held before the screen opens, so the doses are certain to arrive first and the card can be
  // seen without its stock.
  const release = await holdNext('/remind/getRemindList1')
  await openScreen('/elderMode')
  await expect.element(button('吃药打卡')).toBeVisible()
  await expect.element(page.getByText(/还剩约/)).not.toBeInTheDocument()
  await release()
  await expect.element(page.getByText('还剩约 3 天')).toBeVisible()
})

test('the stock that a tick tells shows on its dose, though nothing names the medicine', async () => {
  setClock('2026-05-04 08:10')
  await signInRegistered()
  await addBareRemind()
  // With both reads failing, the answer to the tick is the one source left for the stock: 3 less 1
  // gives 2 days.
  for (const path of ['/remind/getRemindList1', '/remindFeedback/getRemindDetails'])
    await failNext(path, { status: 500, times: 9 })
  await openScreen('/elderMode')
  await expect.element(button('吃药打卡')).toBeVisible()
  await aim()
  await button('吃药打卡').click()
  await expect.element(page.getByText('还剩约 2 天')).toBeVisible()
})

test('who takes the phone up again after hours finds the present part of the day', async () => {
  setClock('2026-05-04 08:10')
  await signInRegistered()
  await addRemind({ takeTime: '08:00;12:00' })
  await openScreen('/elderMode')
  // A tap on the name ticks nothing off, but it counts as a hand on the page, which would
  // otherwise hold the shown part in place.
  await page.getByRole('article').getByRole('heading', { name: '钙片' }).click()
  // The page is told that it is hidden, then the getter is restored, so the second event reports
  // it as visible. The clock jumps from 08:10 to 12:10 in between, which moves the day from part 1
  // to part 2.
  const hidden = vi.spyOn(document, 'hidden', 'get').mockReturnValue(true)
  document.dispatchEvent(new Event('visibilitychange'))
  hidden.mockRestore()
  setClock('2026-05-04 12:10')
  document.dispatchEvent(new Event('visibilitychange'))
  await expect.element(page.getByText('中午 12:00')).toBeVisible()
})

// The evening's part runs from 15:00 to 3:00, so nothing about the part changes between 21:29 and
// 21:30. What changes is the dose of 22:00, which is called for from half an hour before.
test('a dose of the night is not called for in the afternoon, though the part of the day is the same', async () => {
  setClock('2026-05-04 21:29')
  await signInRegistered()
  await addRemind({ takeTime: '22:00' })
  await openScreen('/elderMode')
  await expect.element(page.getByText('晚上 22:00 才吃')).toBeVisible()
  setClock('2026-05-04 21:30')
  await expect.element(page.getByText('该吃这个了')).toBeVisible()
})

// At 10:20 the noon part shows. A dose of 00:00 belongs to the night before by then and is not
// counted: alone it leaves nothing to call for, and beside 07:00 and 08:00 the morning has 2 open,
// not 3.
test.each([
  { takeTime: '00:00', says: '这个时间段没有药' },
  { takeTime: '00:00;07:00;08:00', says: '上午还有 2 个没吃', leadsTo: '上午 07:00' },
])('with $takeTime open, 10:20 says $says', async ({ takeTime, says, leadsTo }) => {
  setClock('2026-05-04 10:20')
  await signInRegistered()
  await addRemind({ takeTime })
  await openScreen('/elderMode')
  await expect.element(page.getByText(says)).toBeVisible()
  // Where nothing is open, there is no other part to lead to.
  if (!leadsTo) return
  await button('去看看').click()
  await expect.element(page.getByText(leadsTo)).toBeVisible()
})

test('a lost answer leaves the dose as the backend has it', async () => {
  setClock('2026-05-04 08:10')
  await signInRegistered()
  await addRemind({})
  await openScreen('/elderMode')
  // The backend carries the tick out, but its answer never arrives. The screen may neither show
  // the dose as open nor record it twice.
  await failNext('/remind/clockIn', { lost: true, done: true })
  await expect.element(button('吃药打卡')).toBeVisible()
  await aim()
  await button('吃药打卡').click()
  await expect.element(button('取消打卡'), { timeout: 15_000 }).toBeVisible()
  expect(await clocksOn('2026-05-04')).toEqual(['2026-05-04 08:00'])
})

test('a tick that failed stays told on its card, and is tried again there', async () => {
  setClock('2026-05-04 08:10')
  await signInRegistered()
  await addRemind({})
  await openScreen('/elderMode')
  // The refusal comes with a message of its own, which has to appear on the card.
  await failNext('/remind/clockIn', { code: 401, msg: '数据被占用' })
  await expect.element(button('吃药打卡')).toBeVisible()
  await aim()
  await button('吃药打卡').click()
  await expect.element(page.getByRole('article').getByText('数据被占用')).toBeVisible()
  // Looking again after more than two seconds tells a message that stays from one that passes by
  // itself.
  await new Promise((resolve) => setTimeout(resolve, 2100))
  await expect.element(page.getByRole('article').getByText('数据被占用')).toBeVisible()
  // Only one answer was set to fail, so this second try gets through and must clear the message.
  await button('再试一次').click()
  await expect.element(button('取消打卡')).toBeVisible()
  await expect.element(page.getByRole('article').getByText('数据被占用')).not.toBeInTheDocument()

  // One that could not be taken back is still ticked off: nothing may sound as if it had to be taken again.
  await new Promise((resolve) => setTimeout(resolve, 2100))
  await failNext('/remind/cancelClockIn', { status: 500 })
  await takeBack()
  await expect.element(page.getByRole('article').getByText('取消失败，请重试')).toBeVisible()
  await expect.element(button('取消打卡')).toBeVisible()
})

// At 00:01 the dose of 22:00 lies almost 22 hours ahead, while yesterday's is two hours old. The
// tap therefore has to ask which is meant.
test('at midnight yesterday is gone at once, and a tap on the dose of the evening can still mean it', async () => {
  setClock('2026-05-04 23:58')
  await signInRegistered()
  await addRemind({ takeTime: '22:00' })
  await openScreen('/elderMode')
  await expect.element(page.getByText('已过点')).toBeVisible()
  // With the new day's list held back, yesterday's card has to vanish because of the date alone,
  // not because other cards replace it.
  const release = await holdNext('/remind/getRemindClockList')
  setClock('2026-05-05 00:01')
  await expect.element(button('吃药打卡')).not.toBeInTheDocument()
  await release()
  await expect.element(page.getByText('晚上 22:00 才吃')).toBeVisible()
  await aim()
  await button('吃药打卡').click()
  await button('昨天 22:00').click()
  await expect.element(page.getByText('昨天 22:00 的药已打卡')).toBeVisible()
  await expect.element(button('吃药打卡')).toBeVisible()
  // The tick is recorded under yesterday's date, and the same dose of today stays open.
  expect([await clocksOn('2026-05-04'), await clocksOn('2026-05-05')]).toEqual([['2026-05-04 22:00'], []])
})

/** A finger goes down in the middle of a dose and comes up `dx` px beside. */
function slide(dx: number): void {
  const target = document.querySelector('article')!
  // Both events start from the same finger at 180 px. On touchend `touches` is empty, as in a real
  // browser, and the end position stands only in `changedTouches`.
  for (const [type, clientX] of [
    ['touchstart', 180],
    ['touchend', 180 + dx],
  ] as const) {
    const touch = new Touch({ identifier: 1, target, clientX, clientY: 400 })
    const touches = type === 'touchend' ? [] : [touch]
    target.dispatchEvent(new TouchEvent(type, { bubbles: true, touches, changedTouches: [touch] }))
  }
}

// A slide of 36 px, from 180 to 144, counts as a slip; one of 140 px, from 180 to 40, turns to the
// next part.
test('a tap that slips turns no page; after a swipe the first tap takes nothing', async () => {
  setClock('2026-05-04 12:10')
  await signInRegistered()
  await addRemind({ takeTime: '12:00;16:00', remindTime: '2026-05-04' })
  await openScreen('/elderMode')
  await expect.element(page.getByText('中午 12:00')).toBeVisible()
  await aim()
  slide(-36)
  await expect.element(page.getByText('中午 12:00')).toBeVisible()
  slide(-140)
  await expect.element(page.getByText('晚上 16:00', { exact: true })).toBeVisible()
  // Read once the new part shows, so the times given to tapAfter count from the turned page.
  const turned = performance.now()
  const tapAfter = (time: number) => {
    // The element's own click runs its handlers at once, while the false time still stands. A
    // click through `page` would be asynchronous and need the mock for longer.
    const clock = vi.spyOn(performance, 'now').mockReturnValue(turned + time)
    ;(button('吃药打卡').element() as HTMLElement).click()
    clock.mockRestore()
  }
  tapAfter(700)
  // Gives a tick that was wrongly sent time to reach the backend before the records are read.
  await aim()
  expect(await clocksOn('2026-05-04')).toEqual([])
  tapAfter(1100)
  // At 12:10 the dose of 16:00 is still ahead, so a tap that counts is first answered with a
  // question.
  await button('现在吃').click()
  await expect.element(button('取消打卡')).toBeVisible()
})

// At 15:00 the day passes from part 2 to part 3. The tap on the name comes a minute earlier, so
// noon has to stay until the kept timer is run.
test('a part of the day that begins under a finger shows as soon as the hand rests', async () => {
  setClock('2026-05-04 14:59')
  // Has to come before the tap whose timer it is to catch.
  const rest = holdRest()
  await signInRegistered()
  await addRemind({ takeTime: '12:00;16:00' })
  await openScreen('/elderMode')
  await page.getByRole('article').getByRole('heading', { name: '钙片' }).click()
  setClock('2026-05-04 15:00')
  await aim()
  await expect.element(page.getByText('中午 12:00')).toBeVisible()
  rest()
  await expect.element(page.getByText('晚上 16:00', { exact: true })).toBeVisible()
})

test('what is ticked off on another phone shows on a page that is left in view', async () => {
  setClock('2026-05-04 08:10')
  const rest = holdRest()
  await signInRegistered()
  const { data } = await addRemind({})
  await openScreen('/elderMode')
  await expect.element(button('吃药打卡')).toBeVisible()
  // Posted directly, past the screen, as another phone would do it: the page learns nothing of it
  // by itself.
  await $post('/remind/clockIn', { remindId: data!.id, clockDate: '2026-05-04', clockTime: '08:00' }, {})
  await aim()
  // Makes the list seem five minutes old when the hand comes to rest, without waiting that long.
  // The value stands still until it is restored.
  const later = vi.spyOn(performance, 'now').mockReturnValue(performance.now() + 5 * 60_000)
  rest()
  await expect.element(button('取消打卡')).toBeVisible()
  later.mockRestore()
})

test('who comes down on a dose that somebody else has just ticked off is not asked to take that back', async () => {
  setClock('2026-05-04 08:10')
  await signInRegistered()
  const { data } = await addRemind({})
  await openScreen('/elderMode')
  await page.getByRole('article').getByRole('heading', { name: '钙片' }).click()
  await aim()
  await $post('/remind/clockIn', { remindId: data!.id, clockDate: '2026-05-04', clockTime: '08:00' }, {})
  // Makes the page read its list again, so '吃药打卡' turns into '取消打卡' just before the tap. That tap
  // was aimed at the old button, so it may neither open the dialog nor remove the record.
  window.dispatchEvent(new Event('online'))
  await button('取消打卡').click()
  await expect.element(page.getByText('之前已经打过卡了')).toBeVisible()
  await expect.element(page.getByRole('dialog')).not.toBeInTheDocument()
  expect(await clocksOn('2026-05-04')).toEqual(['2026-05-04 08:00'])
})

test('no dose moves under a hand: neither by a tick, nor by the hour, nor by what comes to stand above', async () => {
  setClock('2026-05-04 12:10')
  // The returned function is not used: in this test the hand never rests, so nothing may be sorted
  // anew.
  holdRest()
  await signInRegistered()
  await addRemind({ medicineName: '叶酸', takeTime: '12:00', medicineCount: 1, medicineThreshold: 0 })
  await addRemind({ medicineName: '鱼油', takeTime: '12:05' })
  await addRemind({ takeTime: '14:00;15:00' })
  await openScreen('/elderMode')
  await expect.element(page.getByText('中午 14:00 才吃')).toBeVisible()
  await aim()
  // Rounded, so that fractions of a pixel do not count as movement.
  const top = (element: Element) => Math.round(element.getBoundingClientRect().top)
  /** Where the buttons stand, wherever a tap has scrolled to. */
  const places = () =>
    ['鱼油', '钙片'].map((name) => {
      const dose = page.getByRole('article').filter({ hasText: name })
      const screen = page.getByRole('main').element()
      // The pattern also finds the button after a failed tick has renamed it. Taking off the
      // screen's top and adding scrollTop cancels scrolling: 300 - 50 + 0 and 200 - 50 + 100 both
      // give 250.
      const place = top(dose.getByRole('button', { name: /打卡|再试一次/ }).element()) - top(screen)
      return place + Math.round(screen.scrollTop)
    })
  const before = places()

  // The full name picks one of three cards. Its single tablet is used up by this tick, which
  // brings up the dialog and the note on the stock.
  await button('吃药打卡 中午 12:00 叶酸').click()
  await page.getByRole('dialog').getByRole('button', { name: '知道了' }).click()
  await expect.element(page.getByText('药已用完')).toBeVisible()
  expect(places()).toEqual(before)

  // 14:00 is less than half an hour away now, so its card changes from waiting to being called
  // for.
  setClock('2026-05-04 13:31')
  await expect.element(page.getByText('该吃这个了')).toBeVisible()
  await expect.element(page.getByText('才吃')).not.toBeInTheDocument()
  expect(places()).toEqual(before)
  // The evening begins with 15:00 open. The note about it appears while the noon part stays in
  // view.
  setClock('2026-05-04 15:01')
  await expect.element(page.getByText('晚上还有 1 个没吃')).toBeVisible()
  expect(places()).toEqual(before)
  await failNext('/remind/clockIn', { status: 500 })
  await button('吃药打卡 中午 12:05 鱼油').click()
  await expect.element(button('再试一次 中午 12:05 鱼油')).toBeVisible()
  // Only the tapped button is compared here: the message on its card may push the cards below it
  // down.
  expect(places()[0]).toBe(before[0])
})

// The 07:00 dose stands first and is deleted elsewhere. If its card vanished at the first tap, the
// second would land on the 08:00 dose and record a medicine nobody meant to take.
test('what somebody else has deleted keeps its place: tapped once more, it is not the next medicine', async () => {
  setClock('2026-05-04 08:10')
  const rest = holdRest()
  await signInRegistered()
  const { data } = await addRemind({ medicineName: '叶酸', takeTime: '07:00' })
  await addRemind({})
  await openScreen('/elderMode')
  await expect.element(page.getByText('该吃这个了')).toBeVisible()
  await aim()
  await $post('/remind/deleteRemind', { id: data!.id })
  const first = () => page.getByRole('article').first()
  await first().getByRole('button', { name: '吃药打卡' }).click()
  await expect.element(first().getByText('这次不用吃了')).toBeVisible()
  await expect.element(page.getByText('上午还有 1 个没吃')).toBeVisible()
  await aim()
  // `force` skips the check whether the button can be used, as a finger would.
  await first().getByRole('button', { name: '已停用' }).click({ force: true })
  await aim()
  expect(await clocksOn('2026-05-04')).toEqual([])
  // Only now may the list close up, and the 08:00 dose moves to the top.
  rest()
  await expect.element(first().getByRole('heading', { name: '钙片' })).toBeVisible()
})

test('who has taken all of noon reads first that one of the morning is open, and finds it', async () => {
  setClock('2026-05-04 12:10')
  await signInRegistered()
  await addRemind({ takeTime: '09:00;12:00' })
  await openScreen('/elderMode')
  await expect.element(button('吃药打卡')).toBeVisible()
  await aim()
  await button('吃药打卡').click()
  await expect.element(page.getByText('中午的药都吃完啦')).toBeVisible()
  // The notes are read in the order of the page, so this checks that the open dose of 09:00 is
  // told before the praise for noon.
  expect(
    page
      .getByRole('status')
      .getByText(/上午还有|吃完/)
      .all()
      .map((note) => note.element().textContent),
  ).toEqual(['上午还有 1 个没吃', '中午的药都吃完啦'])
  await button('去看看').click()
  await expect.element(page.getByText('上午 09:00')).toBeVisible()
  await expect.element(button('去看看')).not.toBeInTheDocument()
})

test('an expired login leads to the login screen; who closes that is told, and not sent there again', async () => {
  setClock('2026-05-04 08:10')
  await signInRegistered()
  // Those of earlier tests had one as well.
  localStore.remove('accountNumberId')
  await addRemind({})
  await openScreen('/elderMode')
  await expect.element(button('吃药打卡')).toBeVisible()
  // The key was removed above, so a value here was written during this test. The login may expire
  // only after that.
  await vi.waitFor(() => expect(localStore.get('accountNumberId')).toBeTruthy())
  await expireLogin()
  // A tap just after the list has come was not meant for it.
  await new Promise((resolve) => setTimeout(resolve, 400))
  await button('吃药打卡').click()
  // The second look takes three seconds, and a busy machine more than that to compile the screen when it first opens.
  await vi.waitFor(() => expect(router.currentRoute.value.path).toBe('/login'), 40_000)
  await button('关闭').click()
  // Staying on the screen with a button to log in shows that closing does not lead straight back
  // to /login.
  await expect.element(button('去登录')).toBeVisible()
})

test('a plan that ran out is recorded as ended on its last day, which keeps its doses; a tick goes first', async () => {
  setClock('2026-05-04 08:10')
  await signInRegistered()
  await addRemind({})
  await openScreen('/elderMode')
  await expect.element(button('吃药打卡')).toBeVisible()
  await aim()
  // While this tick is unanswered, recordStops has to wait: it looks every 200 ms whether a dose
  // is still being sent.
  const release = await holdNext('/remind/clockIn')
  await button('吃药打卡').click()

  // Both plans ended two days ago and differ only in the time of their end: the first has none and
  // counts to 23:59, the second stops at 12:00.
  const over = { takeTime: '08:00;20:00', remindTimeEnd: '2026-05-02' }
  const plans = [(await addRemind(over)).data!, (await addRemind({ ...over, remindTimeEndTime: '12:00' })).data!]
  const read = () =>
    Promise.all(
      plans.map(async ({ id }) => (await $post('/remindFeedback/getRemindDetails', { remindId: id })).data.data!),
    )
  const ended = async () => (await read()).map(({ remind }) => remind.isCutOff)
  recordStops(plans, '2026-05-04')
  // 400 ms cover more than one such look, so a stop that did not wait would show in the next line.
  await aim()
  expect(await ended()).not.toContain(1)
  await release()
  await vi.waitFor(async () => expect(await ended()).toEqual([1, 1]), 10_000)
  // The lists that stand beside the reminder in the details are merged into it, since the times of
  // a day are worked out from both. For 2026-05-02 the plan without a time keeps 08:00 and 20:00,
  // the one ending at 12:00 only 08:00.
  const left = (await read()).map(({ remind, ...lists }) => getTakeTime({ ...remind, ...lists }, '2026-05-02').times)
  expect(left).toEqual([['08:00', '20:00'], ['08:00']])
})

test('leaving the mode opens the application again; the Back key only closes the question', async () => {
  await signInRegistered()
  await openScreen('/elderMode')
  await button('退出长辈模式').click()
  await expect.element(button('退出')).toBeVisible()
  await back()
  await expect.element(button('退出')).not.toBeInTheDocument()
  // Nothing was decided yet: the mode is still noted as on, and the Back key has not left the
  // screen.
  expect([localStore.get('miniRemind'), router.currentRoute.value.path]).toEqual(['true', '/elderMode'])
  await button('退出长辈模式').click()
  await button('退出').click()
  await vi.waitFor(() => expect(router.currentRoute.value.path).toBe('/remindMeds'))
  expect([localStore.get('miniRemind'), document.documentElement.className]).toEqual(['false', ''])
})

test('whoever has a phone with a wrong date reads here too that these are not the doses of today; no plan ends by it', async () => {
  // Read before the clock is moved; the days below count from the true date.
  const time = Date.now()
  const dayIn = (days: number) => dayOfDate(new Date(time + days * 24 * 3_600_000))
  setClock(new Date(time + 40 * 24 * 3_600_000))
  await signInRegistered()
  await openScreen('/elderMode')
  const notice = page.getByText('手机的日期不对')
  await expect.element(notice).toBeVisible()

  // To a phone 40 days ahead both plans look finished. By the server's date the first still has 10
  // days to run, and only the second ended 10 days ago.
  const plans = [
    (await addRemind({ remindTimeEnd: dayIn(10) })).data!,
    (await addRemind({ remindTimeEnd: dayIn(-10) })).data!,
  ]
  recordStops(plans, dayIn(40))
  const isEnded = async ({ id }: Remind) => (await $read('/remind/findRemind', { remindId: id }))!.isCutOff
  // Stops are recorded one after the other in the order given. Once the second plan is ended, a
  // wrong stop of the first would have been made already, so the next line need not wait.
  await expect.poll(() => isEnded(plans[1]!)).toBe(1)
  expect(await isEnded(plans[0]!)).toBe(0)

  setClock(new Date(time))
  await expect.element(notice).not.toBeInTheDocument()
})
