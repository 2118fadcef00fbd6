/*
 * Takes the home screen with its medicine reminders through what can happen to it: another day or
 * week is chosen, a reading fails or is overtaken, a night passes, the user comes back from
 * elsewhere, a login expires, the native shell calls in. Reminders, stored keys and staged
 * failures are mostly prepared before openHome, because the first reading begins there. What
 * another phone does is posted straight to the backend, so the page can learn of it only by
 * reading again. The number in 用药(n) counts the doses still open and is the usual proof that it
 * did.
 */
import { beforeEach, expect, onTestFinished, test, vi } from 'vitest'
import { page } from 'vitest/browser'
import type { NativeCallbacks } from '@/contract/native.ts'
import { addDays, dayOfDate, weekdayOf } from '@/domain/days.ts'
import { $get, $post } from '@/shell/backend/http.ts'
import { createRemind } from '@/shell/records/remindCreation.ts'
import { accountId } from '@/shell/user/loginState.ts'
import { router } from '@/shell/navigation/router.ts'
import { localStore } from '@/shell/state/storage.ts'
import {
  expireLogin,
  failNext,
  holdNext,
  signInMother,
  signInRegistered,
  signInVisitor,
} from '../../tests/setup/account.ts'
import { passNight, setClock } from '../../tests/setup/clock.ts'
import { addReminds, openHome } from '../../tests/setup/home.ts'
import { hostedBy } from '../../tests/setup/phone.ts'

/**
 * Taken once when the file loads, so the tests reckon from the same day even after setClock has
 * moved the clock.
 */
const today = dayOfDate(new Date())
/** Another day of the present week. */
const otherDay = addDays(today, weekdayOf(today) === 0 ? -1 : 1)
/**
 * Number drops the leading zero: month 03 and day 05 are looked for as 3月5日.
 */
const label = (day: string) => new RegExp(`${Number(day.slice(5, 7))}月${Number(day.slice(8))}日`)

/** The shell tells of a clock-in on its home-screen card: the screen reads everything anew. */
const clockedOutside = () => (window as Partial<NativeCallbacks>).clockInUpdate?.()

/**
 * Exact, because the name of a medicine is also part of longer labels such as 钙片 更多操作.
 */
const card = (name: string) => page.getByText(name, { exact: true })
const day = (date: string) => page.getByRole('button', { name: label(date) })

/** Another week in the strip moves the cards: a tap so soon after that counts for nothing. */
const takeAim = () => new Promise((resolve) => window.setTimeout(resolve, 400))

beforeEach(() => localStore.set('isGuide', 'true'))

test('a tap on a day shows what is due then, without asking the backend again', async () => {
  await signInVisitor()
  // The second one starts today and skips a day each time, so it is due neither tomorrow nor
  // yesterday, whichever otherDay is.
  await addReminds({ medicineName: '钙片' }, { medicineName: '隔日片', remindTime: today, repeatFrequency: 1 })
  await openHome()
  await expect.element(card('隔日片')).toBeVisible()
  // A reminder from addReminds has two doses unless takeTime names one, so two reminders make 4.
  await expect.element(page.getByText('用药(4)')).toBeVisible()

  // Lies in wait for a request that must not come: if the tap read the list again, it would get
  // this failure and not the cards.
  await failNext('/remind/getRemindClockList', { code: 1005 })
  await day(otherDay).click()
  await expect.element(day(otherDay)).toHaveAttribute('aria-current', 'date')
  await expect.element(card('钙片')).toBeVisible()
  await expect.element(card('隔日片')).not.toBeInTheDocument()
})

test('whoever was led to another screen before this one was drawn finds it whole when he comes', async () => {
  await signInVisitor()
  await addReminds({ medicineName: '钙片' })
  await openHome()
  await router.push('/my')
  // A frame and 50 ms let a drawing that was put off fall into the time when the screen is away,
  // which is the case under test.
  await new Promise((drawn) => requestAnimationFrame(() => setTimeout(drawn, 50)))
  await router.push('/remindMeds')
  await page.getByRole('button', { name: '钙片 更多操作' }).click()
  await expect.element(page.getByRole('button', { name: '结束用药' })).toBeVisible()
})

test('a refused load leaves the day as it is, and a first one can be tried again', async () => {
  // With the next minute the screen would try again by itself.
  setClock(new Date())
  await signInVisitor()
  await addReminds({ medicineName: '钙片' })
  await failNext('/remind/getRemindClockList', { code: 1005 })
  await openHome()
  await expect.element(page.getByText('用药提醒没有加载出来')).toBeVisible()
  // A failed reading must not look like a day without medicines.
  await expect.element(page.getByText('今天没有要吃的药')).not.toBeInTheDocument()
  await page.getByRole('button', { name: '重试' }).click()
  await expect.element(card('钙片')).toBeVisible()

  // This time there are cards already. The refusal is told in the backend's own words, and they
  // stay.
  await failNext('/remind/getRemindClockList', { code: 401, msg: '请稍候' })
  clockedOutside()
  await expect.element(page.getByText('请稍候')).toBeVisible()
  await expect.element(card('钙片')).toBeVisible()
})

test('an answer that a newer one has overtaken is dropped', async () => {
  await signInVisitor()
  await openHome()
  await expect.element(page.getByText('今天没有要吃的药')).toBeVisible()
  // The held answer is an empty list, asked for before the reminder exists. If it were taken over
  // when it comes last, the card would vanish again.
  const release = await holdNext('/remind/getRemindClockList', { data: [] })
  clockedOutside()
  await addReminds({ medicineName: '钙片' })
  clockedOutside()
  await expect.element(card('钙片')).toBeVisible()
  await release()
  // A dropped answer leaves no trace to wait for, so it gets 200 ms to show itself.
  await new Promise((resolve) => setTimeout(resolve, 200))
  await expect.element(card('钙片')).toBeVisible()
})

test('after a reminder was added elsewhere the screen opens on its first day', async () => {
  await signInVisitor()
  await openHome()
  await expect.element(page.getByText('今天没有要吃的药')).toBeVisible()
  await router.push('/my')
  // Two weeks ahead is outside the present week, so the strip has to turn as well as the day.
  const start = addDays(today, 14)
  await addReminds({ medicineName: '钙片', remindTime: start })
  // Another screen names a day by these two keys: the flag says that there is one, remindTime says
  // which. Here it has a time behind it, elsewhere in these tests it is the bare day, and both
  // have to work.
  localStore.set('isReminder', 'true')
  localStore.set('remindTime', `${start} 00:00:00`)
  await failNext('/remind/getRemindClockList', { status: 500 })
  await router.push('/remindMeds')
  await expect.element(page.getByText('服务器内部错误，请稍后重试')).toBeVisible()
  // The failed reading has not used up the named day. It is still stored for the next visit.
  expect(localStore.get('remindTime')).toContain(start)

  await router.push('/my')
  await router.push('/remindMeds')
  await expect.element(card('钙片')).toBeVisible()
  await expect.element(day(start)).toHaveAttribute('aria-current', 'date')
  // Once the day is shown, both keys are spent. Left as they were, they would lead every later
  // visit to that day.
  await expect.poll(() => [localStore.get('isReminder'), localStore.get('remindTime')]).toEqual(['false', null])
})

test('however long the first reading takes, it opens on the day that another screen has named', async () => {
  await signInVisitor()
  await addReminds({ medicineName: '钙片' })
  localStore.set('isReminder', 'true')
  localStore.set('remindTime', otherDay)
  setClock(`${today}T12:00:30`)
  const release = await holdNext('/remind/getRemindClockList')
  await openHome()
  // The flag is taken while the first reading is still held, so from now on only the page itself
  // knows the day.
  await vi.waitFor(() => expect(localStore.get('isReminder')).toBe('false'))
  // A new minute begins during the held reading. What the screen does at that moment must not make
  // it forget the named day.
  setClock(`${today}T12:01:00`)
  await new Promise((resolve) => setTimeout(resolve, 300))
  await release()
  await expect.element(card('钙片')).toBeVisible()
  await expect.element(day(otherDay)).toHaveAttribute('aria-current', 'date')
})

test('a new day is shown as soon as its reminders can be read', async () => {
  await signInVisitor()
  const lastWeek = addDays(today, -7)
  localStore.set('isReminder', 'true')
  localStore.set('remindTime', lastWeek)
  await openHome()
  await expect.element(day(lastWeek)).toHaveAttribute('aria-current', 'date')

  await router.push('/my')
  // Not a date at all, but different from today, which is enough to make the next visit the first
  // one of a new day.
  localStore.set('lastVisitDate', 'yesterday')
  await failNext('/remind/getRemindClockList', { status: 500 })
  await router.push('/remindMeds')
  await expect.element(page.getByText('服务器内部错误，请稍后重试')).toBeVisible()
  // Coming online makes the screen read again. The change to today failed with the reading before
  // and must still be due.
  window.dispatchEvent(new Event('online'))
  await expect.element(day(today)).toHaveAttribute('aria-current', 'date')
})

test('a screen that nobody leaves for days begins each of them as if it were opened', async () => {
  await signInVisitor()
  await openHome()
  await expect.poll(() => localStore.get('entriesFollowedOn')).toBe(today)
  // Only the clock moves. The test neither navigates nor touches the page, so the screen has to
  // notice the new day by itself.
  setClock(`${addDays(today, 1)}T07:00`)
  await expect.poll(() => localStore.get('entriesFollowedOn')).toBe(addDays(today, 1))
})

/** The user looks at another app for some seconds. */
function leaveFor(seconds: number): void {
  const hidden = vi.spyOn(document, 'hidden', 'get').mockReturnValue(true)
  // The page is told that it was hidden `seconds` ago, so no time is really spent: for 90,
  // Date.now gives a moment 90,000 ms back. The argument is worked out while the spy still passes
  // calls on to the real clock.
  const clock = vi.spyOn(Date, 'now').mockReturnValue(Date.now() - seconds * 1000)
  document.dispatchEvent(new Event('visibilitychange'))
  hidden.mockRestore()
  clock.mockRestore()
  document.dispatchEvent(new Event('visibilitychange'))
}

test('who has looked at another day before he slept finds today in the morning', async () => {
  await signInVisitor()
  await openHome()
  await day(otherDay).click()
  // A minute and a half keeps the chosen day, 4000 seconds, a little over an hour, bring today
  // back.
  leaveFor(90)
  await expect.element(day(otherDay)).toHaveAttribute('aria-current', 'date')
  leaveFor(4000)
  await expect.element(day(today)).toHaveAttribute('aria-current', 'date')
})

test('a dose that somebody else ticked off shows as taken when the app is seen again, and nothing else moves', async () => {
  passNight()
  await signInVisitor()
  await addReminds({ medicineName: '钙片' }, { medicineName: '鱼油', takeTime: '21:00', remindTime: today })
  // Its id is needed to tick off the dose later past the page.
  const [calcium] = (await $get('/remind/getRemindList1', {})).data!.filter(
    ({ medicineName }) => medicineName === '钙片',
  )
  await openHome()
  await expect.element(page.getByText('用药(3)')).toBeVisible()
  await page.getByRole('button', { name: '打开日历' }).click()
  await page.getByRole('button', { name: '上个月' }).click()
  // The second week of last month: the strip now stands where today is not, which the last check
  // relies on.
  await page.getByRole('button', { name: '这一周' }).nth(1).click()
  await expect.element(page.getByRole('button', { name: /，未服用/ }).first()).toBeVisible()

  await $post('/remind/clockIn', { remindId: calcium!.id, clockDate: today, clockTime: '08:00' }, { count: 0 })
  leaveFor(30)
  await takeAim()
  await page.getByRole('checkbox', { name: '21:00' }).click()
  await expect.element(page.getByText('这个药今天都吃了')).toBeInTheDocument()
  // After 30 seconds nothing was read again, so only the user's own tick counts: 3 - 1 = 2. The
  // longer absence below brings in the other phone's tick as well, and 1 is left.
  await expect.element(page.getByText('用药(2)')).toBeVisible()
  leaveFor(90)
  await expect.element(page.getByText('用药(1)')).toBeVisible()
  // The card that was finished before has made room meanwhile.
  await expect.element(page.getByText('这个药今天都吃了')).not.toBeInTheDocument()
  // The new reading has not turned the strip back to the present week.
  await expect.element(day(today)).not.toBeInTheDocument()
})

test('a dose that was taken outside of the page shows at the next look, where it could not be read at once', async () => {
  await signInVisitor()
  await addReminds({ medicineName: '钙片' })
  const [{ id: remindId }] = (await $get('/remind/getRemindList1', {})).data!
  await openHome()
  await expect.element(page.getByText('用药(2)')).toBeVisible()
  await $post('/remind/clockIn', { remindId, clockDate: today, clockTime: '08:00' }, { count: 0 })
  // The shell's call makes the page read at once, and just that reading fails.
  await failNext('/remind/getRemindClockList', { status: 500 })
  clockedOutside()
  await expect.element(page.getByText('服务器内部错误，请稍后重试')).toBeVisible()
  // So short an absence brings no reading by itself, as the 30 seconds in the test before show.
  // This one comes because the last reading failed.
  leaveFor(1)
  await expect.element(page.getByText('用药(1)')).toBeVisible()
})

test('a plan that another phone has deleted is not called for when its user comes back from another screen', async () => {
  await signInVisitor()
  await addReminds({ medicineName: '钙片' }, { medicineName: '降压药' })
  await openHome()
  await expect.element(card('降压药')).toBeVisible()
  const { id } = (await $get('/remind/getRemindList1')).data!.find(({ medicineName }) => medicineName === '降压药')!
  await $post('/remind/deleteRemind', { id, isDelete: 1 })
  await router.push('/my')
  await router.push('/remindMeds')
  // Its card may keep its place until the hand rests.
  await expect.element(page.getByText('用药(2)')).toBeVisible()
  // Both outcomes are right: a card that is gone yields the fallback text, one that still holds
  // its place has to say that it is cancelled.
  await expect.poll(() => card('降压药').query()?.textContent ?? '(已取消)').toContain('(已取消)')
  await expect.element(card('钙片')).toBeVisible()
})

/** The home screen with two open doses, of which another phone has ticked off one since. */
async function openTickedElsewhere() {
  // Comes before the sign-in and the reminder, so that both are made on the clock that the screen
  // will see.
  passNight()
  await signInVisitor()
  await addReminds({ medicineName: '钙片' })
  const [{ id: remindId }] = (await $get('/remind/getRemindList1', {})).data!
  await openHome()
  await expect.element(page.getByText('用药(2)')).toBeVisible()
  await $post('/remind/clockIn', { remindId, clockDate: today, clockTime: '08:00' }, { count: 0 })
}

test.each<[string, () => unknown]>([
  ['when its user comes back from another screen', () => router.push('/my').then(() => router.push('/remindMeds'))],
  [
    'on a screen that is left in view',
    () => {
      // The age of a reading is told by performance.now, the new minute by the clock. Both have to
      // move: five minutes make the list old, and the next minute makes the screen look at it.
      const later = vi.spyOn(performance, 'now').mockReturnValue(performance.now() + 5 * 60_000)
      // Runs when the test fails, too, so the shifted time does not get into the next one.
      onTestFinished(() => later.mockRestore())
      setClock(new Date(Date.now() + 60_000))
    },
  ],
])('a dose that another phone has ticked off shows as taken %s', async (_, goOn) => {
  await openTickedElsewhere()
  await goOn()
  await expect.element(page.getByText('用药(1)')).toBeVisible()
})

test('a day that could not be read again unasked is read later, without a word', async () => {
  await openTickedElsewhere()
  // Lost, but not refused: the reading that comes with the return gets no answer at all.
  await failNext('/remind/getRemindClockList', { lost: true })
  const comeBack = async () => {
    await router.push('/my')
    await router.push('/remindMeds')
    return page.getByText('用药(1)').elements()
  }
  // Each round of the poll leaves the screen and comes back, since a return is what sets off
  // another reading. It goes on until one round shows the single open dose.
  await expect.poll(comeBack, { interval: 500 }).toHaveLength(1)
  // The user did not ask for these readings, so their failure must not be reported to him.
  expect(page.getByText('服务器无响应').elements()).toEqual([])
})

test('another week in the strip leaves the day alone, and a taken dose stays taken there', async () => {
  await signInVisitor()
  // A dose at midnight is due at whatever hour the test runs.
  await addReminds({ medicineName: '钙片', takeTime: '00:00' })
  const [{ id: remindId }] = (await $get('/remind/getRemindList1', {})).data!
  await $post('/remind/clockIn', { remindId, clockDate: today, clockTime: '00:00' }, { count: 0 })
  await openHome()
  await expect.element(page.getByText('用药(0)')).toBeVisible()

  await page.getByRole('button', { name: '打开日历' }).click()
  await page.getByRole('button', { name: '上个月' }).click()
  await page.getByRole('button', { name: '这一周' }).nth(1).click()
  await expect.element(page.getByRole('button', { name: /，未服用/ }).first()).toBeVisible()
  await expect.element(day(today)).not.toBeInTheDocument()

  // Confirming the filter unchanged makes the screen arrange its list anew while the strip shows
  // another week. The dose must not come back as open.
  await page.getByRole('button', { name: '筛选' }).click()
  await page.getByRole('button', { name: '确认' }).click()
  await expect.element(page.getByText('用药(0)')).toBeVisible()
  await takeAim()
  // The taken dose is folded away behind this line, and its card appears only when that is opened.
  // The pause before it keeps the tap from being ignored.
  await page.getByRole('button', { name: /今日用药打卡全部完成/ }).click()
  await expect.element(card('钙片')).toBeVisible()
})

test('the filter shows one member, in the view that is chosen with him', async () => {
  await signInVisitor({ family: true })
  localStore.set('screenType', '4,1,2')
  localStore.set('screenSortMigrated', '1')
  // Late in the evening all doses are taken.
  localStore.writeJsonOf('plantShowOnHomePage_', accountId()!, false)
  localStore.set('homeFoldClocked', '0')
  await openHome()
  await expect.element(card('氨氯地平片')).toBeInTheDocument()
  await page.getByRole('button', { name: '筛选' }).click()
  // Looked for inside the dialog, because the name may also stand on the cards behind it.
  await page.getByRole('dialog').getByText('小宝').click()
  await page.getByText('按是否过期').click()
  await expect.element(page.getByRole('radio', { name: '时间视图（列表）' })).toBeChecked()
  await page.getByText('分组视图').click()
  await page.getByRole('button', { name: '确认' }).click()
  await expect.element(card('氨氯地平片')).not.toBeInTheDocument()
  await expect.element(page.getByRole('button', { name: /^氨溴索口服溶液.* 更多操作/ })).toBeVisible()
  await expect.element(page.getByRole('button', { name: '筛选：小宝' })).toBeVisible()
  // The view chosen with the member is stored as well. The first and the last number are fixed
  // here, the middle one may be any digit.
  expect(localStore.get('screenType')).toMatch(/^5,\d,5$/)
  // Opened again, the dialog has to start from what was confirmed.
  await page.getByRole('button', { name: '筛选：小宝' }).click()
  await expect.element(page.getByRole('radio', { name: '药品视图' })).toBeChecked()
})

test('the filter stays with its person, whoever has reminders on another day', async () => {
  await signInVisitor()
  // Those with `today` have nothing to take yesterday, so the list of persons gets shorter there:
  // 爷爷 is second of four today and first of two yesterday. A filter that kept the place instead of
  // the person would then show 妹妹 with 铁剂, which the last check rules out.
  for (const [nickName, medicineName, remindTime] of [
    ['爸爸', '钙片', today],
    ['爷爷', '鱼油'],
    ['妹妹', '铁剂'],
    ['奶奶', '锌片', today],
  ] as const) {
    const { data } = await $post('/remind/addTakeUser', { nickName, userCategory: 1 })
    // remindTime is left out where none is given, so that an undefined one does not replace the
    // earlier start that addReminds sets.
    await addReminds({ medicineName, takeUser: data.data!.id, ...(remindTime && { remindTime }) })
  }
  await openHome()
  await page.getByRole('button', { name: '筛选' }).click()
  await page.getByRole('dialog').getByText('爷爷').click()
  await page.getByRole('button', { name: '确认' }).click()
  await expect.element(card('铁剂')).not.toBeInTheDocument()

  await router.push('/my')
  localStore.set('isReminder', 'true')
  localStore.set('remindTime', addDays(today, -1))
  await router.push('/remindMeds')
  await expect.element(day(addDays(today, -1))).toHaveAttribute('aria-current', 'date')
  await expect.element(card('鱼油')).toBeVisible()
  await expect.element(card('铁剂')).not.toBeInTheDocument()
})

test('a finger that moves sideways turns to the next week', async () => {
  await signInVisitor()
  await openHome()
  const strip = page
    .getByRole('button', { name: label(today) })
    .element()
    .closest('.track')!
  const touch = (type: string, pageX: number) => {
    // A finger that is lifted is no longer among `touches`, only among `changedTouches`, as
    // browsers report it.
    const point = new Touch({ identifier: 1, target: strip, clientX: pageX, clientY: 100, pageX, pageY: 100 })
    strip.dispatchEvent(
      new TouchEvent(type, { bubbles: true, touches: type === 'touchend' ? [] : [point], changedTouches: [point] }),
    )
  }
  const drag = async (to: number) => {
    touch('touchstart', 300)
    for (const x of [280, to]) touch('touchmove', x)
    // The finger rests for 200 ms before it is lifted, so the distance decides and not the speed
    // of a flick.
    await new Promise((resolve) => setTimeout(resolve, 200))
    touch('touchend', to)
  }
  const nextWeek = addDays(today, 7)
  // Held still, a short way leads back.
  await drag(250)
  await expect.element(day(nextWeek)).not.toBeInTheDocument()
  await expect.element(day(today)).toBeVisible()
  // From 300 to 200 is 100 pixels, twice the way that led back before, and enough to turn the
  // week.
  await drag(200)
  await expect.element(day(nextWeek)).toBeVisible()
  await expect.element(day(today)).not.toBeInTheDocument()
})

test('a visitor whose login has expired goes on with a new one, and decides on what his phone still rings for', async () => {
  const phone = hostedBy('HOM')
  await signInVisitor()
  // Made through createRemind, because this reminder must also be set on the phone, where it
  // outlives the login.
  await createRemind(
    '/remind/addRemind',
    { medicineName: '钙片', takeTime: '08:00', remindTime: today, remindWay: '3', dose: '1', unit: '片' } as never,
    true,
  )
  await openHome()
  await expect.element(card('钙片')).toBeInTheDocument()
  const before = localStore.get('token')
  await expireLogin()
  await router.push('/my')
  await router.push('/remindMeds')
  await expect.element(page.getByText('今天没有要吃的药')).toBeVisible()
  // A visitor can't log in again, so he gets a new account. It is empty, while the phone still
  // rings for the old one.
  expect(localStore.get('token')).not.toBe(before)
  await expect.element(page.getByText('这台手机还会按原来的时间提醒：钙片')).toBeVisible()
  // Nothing is taken off the phone before the user has decided.
  expect(phone.reminders).toHaveLength(1)
  await page.getByRole('button', { name: '不再提醒' }).click()
  await vi.waitFor(() => expect(phone.reminders).toEqual([]))
})

test('a visitor whose backend sends him to the login screen gets a new account all the same', async () => {
  await signInVisitor()
  const before = localStore.get('token')
  // Refused twice, so that a reading which is simply tried again fails as well.
  await failNext('/remind/getCurrentUser', { code: 1001, times: 2 })
  await openHome()
  await expect.poll(() => localStore.get('token')).not.toBe(before)
  await page.getByRole('button', { name: '确认' }).click()
})

test('one refusal does not cost a visitor his account', async () => {
  await signInVisitor()
  await addReminds({ medicineName: '钙片' })
  const before = localStore.get('token')
  // Two different readings are refused once each. Together they must not be mistaken for a login
  // that has expired.
  await failNext('/remind/getCurrentUser', { code: 401 })
  await failNext('/remind/getRemindClockList', { code: 401 })
  await openHome()
  await expect.element(card('钙片')).toBeVisible()
  expect(localStore.get('token')).toBe(before)
})

test('an expired account has to log in again, and is told once', async () => {
  await signInRegistered({ family: true })
  const token = localStore.get('token')
  await expireLogin()
  await openHome()
  // Unlike a visitor, a registered user is sent to log in, since a new account would cut him off
  // from his data. The address keeps the way back.
  await expect.poll(() => router.currentRoute.value.fullPath).toBe('/login?redirect=/remindMeds')
  // He comes back without having logged in. The screen now offers the login in its own place and
  // does not send him away a second time.
  await router.push('/remindMeds')
  await expect.element(page.getByRole('button', { name: '重新登录' })).toBeVisible()
  expect([localStore.get('token'), localStore.get('loginCheckFlag')]).toEqual([token, 'Y'])
  expect(router.currentRoute.value.path).toBe('/remindMeds')
})

test('a photo from the shell’s own shortcut begins a new reminder', async () => {
  await signInVisitor()
  await openHome()
  const { takePhoto } = window as Partial<NativeCallbacks>
  // The shell reports a failed photo through the same call. It is acknowledged like any other, but
  // the user stays where he is.
  expect(takePhoto?.('error')).toEqual({ success: 'success' })
  expect(router.currentRoute.value.path).toBe('/remindMeds')
  takePhoto?.('data:image/png;base64,')
  await expect.poll(() => router.currentRoute.value.path).toBe('/addReminder')
})

test('a new account gets its notifications, but for medicines that run low', async () => {
  await signInVisitor()
  await openHome()
  // The stored mark is awaited first, because the switches are set in the background after the
  // screen has opened.
  await expect.poll(() => localStore.get('initSwitch')).toBe('1')
  const { data } = await $get('/push/getSwitchInfo')
  // Here 0 is on and 1 is off, so only the notice about medicines that run low is off.
  expect(data).toMatchObject({
    remindOneSwitch: 0,
    remindTwoSwitch: 0,
    medicineCountSwitch: 1,
    medicineExpirationSwitch: 0,
  })
})

test('a plan that another account has made says so on its card, until the app starts anew', async () => {
  await signInRegistered({ family: true })
  const mother = (await $get('/remind/takeUserList')).data!.find(({ nickName }) => nickName === '妈妈')!
  await addReminds({ medicineName: '华法林', takeUser: mother.id })
  await signInMother()
  await openHome()
  const mark = page.getByText('由他人添加，请核对')
  // Name and mark have to stand in the same list item; found apart, they could belong to different
  // plans.
  await expect.element(page.getByRole('listitem').filter({ hasText: '华法林' }).filter({ has: mark })).toBeVisible()
  // The status may come as a number or as text, so it is compared as text.
  const isAcknowledged = async () =>
    (await $get('/remind/getRemindList1')).data!.every(({ isCreateStatus }) => String(isCreateStatus) === '1')
  await expect.poll(isAcknowledged).toBe(true)
  // The backend now calls the plan acknowledged, and this event makes the screen read it again.
  // The mark must not go with that reading, or the mother might lose it before she has seen it.
  window.dispatchEvent(new Event('online'))
  await new Promise((resolve) => setTimeout(resolve, 500))
  expect(mark.elements()).toHaveLength(1)
})

test('an invitation is asked about until it is answered', async () => {
  const phone = hostedBy('Android')
  await signInRegistered()
  await addReminds({ medicineName: '钙片' })
  const [{ id }] = (await $get('/remind/getRemindList1', {})).data!
  const { data: share } = await $post('/remind/share/add', {
    type: 1,
    isEdit: true,
    userCategory: 1,
    remindIdList: [id],
  })
  // The code comes either as a bare string or inside an object, and both forms are accepted.
  const chesetId = typeof share.data === 'string' ? share.data : (share.data as { shareCode: string }).shareCode
  // From here on the one who is invited is signed in, not the one who shared.
  await signInRegistered()
  // Both names are stored encoded as for a link; the screen has to decode them before it asks.
  const invitation = {
    type: 'remind',
    createBy: 1,
    name: encodeURIComponent('钙片'),
    username: encodeURIComponent('妈妈'),
  }
  // With a code that the backend does not know the consent can't succeed. The invitation has to
  // stay stored, so that it can be asked about again.
  localStore.writeJson('inviteResult', { ...invitation, chesetId: 'unknown' })
  await openHome()
  await expect.element(page.getByText('加入[钙片]用药提醒')).toBeVisible()
  await page.getByRole('button', { name: '同意' }).click()
  await expect.poll(() => localStore.readJson('inviteResult')).toBeTruthy()

  localStore.writeJson('inviteResult', { ...invitation, chesetId })
  await router.push('/my')
  await router.push('/remindMeds')
  await page.getByRole('button', { name: '同意' }).click()
  await expect.element(page.getByText('成功加入!')).toBeVisible()
  await expect.element(page.getByText('今天没有要吃的药')).not.toBeInTheDocument()
  // Only a successful answer removes the invitation, and the shell is told to clear it on its side
  // too.
  expect(localStore.readJson('inviteResult')).toBeUndefined()
  expect(phone.actions.map(({ action }) => action)).toContain('clearSchemeParames')
})
