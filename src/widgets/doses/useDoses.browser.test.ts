/*
 * Drives the dose list in a browser and compares what its rows show, and in several tests what is
 * stored, after doses are taken, corrected, taken back or left without an answer. The tests store
 * their reminders by requests before they render `List`, whose first reading then finds them.
 * Faults and held requests are set after that, just before the tap that is to meet them. A tap
 * leaves its promise in `change`, which all tests share, so it may be awaited only after a tap of
 * the same test.
 */
import { beforeEach, expect, test } from 'vitest'
import { page } from 'vitest/browser'
import { render } from 'vitest-browser-vue'
import { defineComponent, h, ref, shallowRef } from 'vue'
import type { Remind } from '@/contract/remind.ts'
import { addDays, dayOfDate, weekdayOf } from '@/domain/days.ts'
import { $get, $post, $read } from '@/shell/backend/http.ts'
import { localStore } from '@/shell/state/storage.ts'
import { failNext, holdNext, signInRegistered, signInVisitor } from '../../../tests/setup/account.ts'
import { passQuestions } from '../../../tests/setup/clock.ts'
import { addReminds } from '../../../tests/setup/home.ts'
import { useDoseDay } from './useDoseDay.ts'
import { useDoses } from './useDoses.ts'

/**
 * Taken once, so that the stored clock-ins, the list and the expectations speak of the same day.
 */
const today = dayOfDate(new Date())
/**
 * Retries until the row is there. The match is exact, because a row that ends in 服用2 would
 * otherwise also be found in one that ends in 服用20.
 */
const amount = (text: string) => expect.element(page.getByText(text, { exact: true })).toBeVisible()

let change: Promise<unknown>
/** In the list the amount of the first dose can be changed to 3, and all doses can be taken as one. */
const List = defineComponent(() => {
  const reminds = shallowRef<readonly Remind[]>([])
  // Also serves `useDoseDay` as its `readAgain`. A reading that yields nothing leaves the list as
  // it was.
  const readReminds = async () =>
    (reminds.value = (await $read('/remind/getRemindList1', { clockDate: today })) ?? reminds.value)
  void readReminds()
  // The ref never changes, so no change of day clears the cards that `useDoseDay` keeps from
  // before a change.
  const day = useDoseDay(reminds, ref(today), readReminds)
  const { reclockDose, clockGroup, clockIn } = useDoses(day)
  // Worked out anew at each call: a group gets the doses as they stand at the tap, not as they
  // were when the list was first drawn.
  const rows = () => day.cards.value.flatMap((card) => card.takeTimeList.map((slot) => ({ card, slot })))
  return () => [
    ...rows().map(({ card, slot }) => {
      // The planned time comes first, then the time at which the dose was taken: 钙片 08:00 07:10
      // 服用2 was planned for 08:00 and taken at 07:10. An open dose reads 钙片 08:00 未服用.
      const text = `${card.medicineName} ${slot.newTime} ${slot.isSelect ? `${slot.time} 服用${slot.dose}` : '未服用'}`
      const tap = () => void (change = slot.isSelect ? reclockDose(card, slot, 3) : clockIn(card, slot, 2))
      return h('button', { onClick: tap }, text)
    }),
    h('button', { onClick: () => void (change = clockGroup(rows(), true)) }, '一键打卡'),
    h('button', { onClick: () => void (change = clockGroup(rows(), false)) }, '取消全部'),
    h('button', { onClick: () => void readReminds() }, '刷新'),
  ]
})

beforeEach(passQuestions)

// Each title reads on from the test's name, so "not" means that the old amount stays. In the last
// two cases only one clock-in fails. The dose has been taken back by then, and the 2 comes from
// clocking it in again with its old amount.
test.each([
  { what: 'without a failure', faults: [], shown: '钙片 08:00 07:10 服用3' },
  {
    what: 'although the dose was clocked in without an answer',
    faults: [{ path: '/remind/clockIn', lost: true, done: true }],
    shown: '钙片 08:00 07:10 服用3',
  },
  {
    what: "not when it can't be taken back",
    faults: [{ path: '/remind/cancelClockIn', code: 1005 }],
    shown: '钙片 08:00 07:10 服用2',
  },
  {
    what: 'not when the new amount is refused',
    faults: [{ path: '/remind/clockIn', code: 401, msg: '数量过大' }],
    shown: '钙片 08:00 07:10 服用2',
  },
  {
    what: 'not when the backend does not answer',
    faults: [{ path: '/remind/clockIn', lost: true }],
    shown: '钙片 08:00 07:10 服用2',
  },
])('the amount of a dose changes, its time stays: $what', async ({ faults, shown }) => {
  await signInVisitor()
  await addReminds({ medicineName: '钙片' })
  const [{ id }] = (await $get('/remind/getRemindList1')).data!
  await $post('/remind/clockIn', { remindId: id, clockDate: today, clockTime: '08:00', dose: 2 }, { count: 1 })
  const [{ clockList }] = (await $get('/remind/getRemindList1', { clockDate: today })).data!
  // Moves the dose away from both its planned time and the present, so that a correction which
  // loses the original time is noticed.
  await $post('/remind/updateClock', { id: clockList![0]!.id, createTime: `${today} 07:10:00` })

  await render(List)
  await amount('钙片 08:00 07:10 服用2')
  // Set only now, for the clock-in that prepares the test would have used up a fault meant for the
  // tap.
  for (const { path, ...fault } of faults) await failNext(path, fault)
  await page.getByRole('button', { name: '钙片 08:00' }).click()
  await change
  await amount(shown)
  const { data } = await $get('/remind/getRemindList1', { clockDate: today })
  // The last character of the row is the amount, so 服用3 gives 3; this holds for amounts of one
  // digit. The list must have exactly one entry: a correction that left the old clock-in beside
  // the new one would fail here.
  expect(data![0]!.clockList).toMatchObject([{ createTime: `${today} 07:10:00`, dose: Number(shown.at(-1)) }])
})

test('a dose that was taken back, but could not be clocked in with its new amount, is taken again later', async () => {
  await signInVisitor()
  await addReminds({ medicineName: '钙片' })
  const [{ id }] = (await $get('/remind/getRemindList1')).data!
  await $post('/remind/clockIn', { remindId: id, clockDate: today, clockTime: '08:00', dose: 2 }, { count: 1 })
  await render(List)
  // The first fault meets the new amount, the second the attempt to restore the old one. With a
  // single fault the dose would be back at once, as in the last case above.
  for (let time = 0; time < 2; time++) await failNext('/remind/clockIn', { lost: true })
  await page.getByText(/^钙片 08:00 .* 服用2$/).click()
  expect(await change).toBe(false)
  await expect.element(page.getByText('钙片 08:00 未服用')).toBeVisible()
  // Only `at` is replaced; the spread keeps the rest of the note, which is needed to take the dose
  // again.
  localStore.writeJson('unfinishedDose', { ...localStore.readJson('unfinishedDose')!, at: 0 })
  // `useDoseChange` listens for this event. It finds the note, lets `finishDose` work it off and
  // then reads the day again, which brings the row back.
  window.dispatchEvent(new Event('online'))
  await expect.element(page.getByText(/^钙片 08:00 .* 服用2$/)).toBeVisible()
  // A note that stayed would have the same dose taken up again at the next occasion.
  expect(localStore.readJson('unfinishedDose')).toBeUndefined()
})

/** Ticks off 2 of them at 08:00; a second tap makes 3 of that. */
const tap = async () => {
  // The name matches as a part of the row's text, so the same button is found before and after the
  // dose is taken.
  await page.getByRole('button', { name: '钙片 08:00' }).click()
  // A second tap must find the dose taken, or it would clock in again instead of changing the
  // amount.
  await change
}
// A first tap takes 2, a second raises that to 3, and the group takes 1 at 08:00 and 1 at 20:00.
// So a stock of 2 is gone after one tap or one group, a stock of 3 only after the second tap. A
// count of 0 means that the stock isn't followed.
test.each([
  { what: 'by a tick', medicineCount: 2, does: [tap], isTold: true },
  { what: 'by more than there was', medicineCount: 1, does: [tap], isTold: true },
  { what: 'by a tick whose answer is lost', medicineCount: 2, isLost: true, does: [tap], isTold: true },
  { what: 'by a larger amount', medicineCount: 3, does: [tap, tap], isTold: true },
  {
    what: 'by several doses at once',
    medicineCount: 2,
    does: [() => page.getByText('一键打卡').click()],
    isTold: true,
  },
  { what: 'not yet', medicineCount: 3, does: [tap] },
  { what: 'but its threshold has warned before', medicineCount: 2, medicineThreshold: 1, does: [tap] },
  { what: 'but nobody counts it', medicineCount: 0, does: [tap, tap] },
])('a medicine is used up: $what', async ({ medicineCount, medicineThreshold = 0, isLost, does, isTold }) => {
  await signInRegistered()
  await addReminds({ medicineName: '钙片', medicineCount, medicineThreshold })
  await render(List)
  await expect.element(page.getByText('钙片 08:00 未服用')).toBeVisible()
  if (isLost) await failNext('/remind/clockIn', { lost: true, done: true })
  for (const act of does) await act()
  const notice = page.getByRole('dialog').getByText(/已用完/)
  if (isTold) {
    await expect.element(notice).toHaveTextContent('「钙片」已用完，记得补充')
    return page.getByRole('button', { name: '知道了' }).click()
  }
  // What comes after it would find its place taken.
  await addReminds({ medicineName: '鱼油', takeTime: '08:00', medicineCount: 2, medicineThreshold: 0 })
  // That no notice comes can't be waited for. Instead a second medicine is used up, 2 of 2, and
  // the notice must name that one: a wrong one about 钙片 would show here. The list knows the new
  // reminder only after this reading.
  await page.getByText('刷新').click()
  await page.getByText('鱼油 08:00 未服用').click()
  await expect.element(notice).toHaveTextContent('「鱼油」已用完，记得补充')
  await page.getByRole('button', { name: '知道了' }).click()
})

test('two medicines that are used up within seconds are told of one after the other', async () => {
  await signInRegistered()
  await addReminds(
    { medicineName: '钙片', medicineCount: 2, medicineThreshold: 0 },
    { medicineName: '鱼油', medicineCount: 2, medicineThreshold: 0 },
  )
  await render(List)
  // Holds the request of 钙片, which is tapped first, so 鱼油 is stored and told of first.
  const release = await holdNext('/remind/clockIn')
  await page.getByText('钙片 08:00 未服用').click()
  await page.getByText('鱼油 08:00 未服用').click()
  const notice = page.getByRole('dialog')
  await expect.element(notice).toHaveTextContent('「鱼油」已用完，记得补充')
  // Now 钙片 is stored while the notice about 鱼油 is still open; its own has to wait until that one
  // is closed.
  await release()
  await expect.element(page.getByText(/^钙片 08:00 .* 服用2$/)).toBeInTheDocument()
  await page.getByRole('button', { name: '知道了' }).click()
  await expect.element(notice).toHaveTextContent('「钙片」已用完，记得补充')
  await page.getByRole('button', { name: '知道了' }).click()
})

test('one tick that hangs holds no other one up; a group leaves it out, and is taken back as one', async () => {
  await signInVisitor()
  await addReminds({ medicineName: '钙片' }, { medicineName: '鱼油' })
  await render(List)
  const release = await holdNext('/remind/clockIn')
  await page.getByText('钙片 08:00 未服用').click()
  // Another dose of the same reminder: what is under way is told apart by reminder, day and time,
  // not by reminder alone.
  await page.getByText('钙片 20:00 未服用').click()
  await expect.element(page.getByText(/^钙片 20:00 .* 服用2$/)).toBeVisible()
  await page.getByText('一键打卡').click()
  await expect.element(page.getByText(/^鱼油 08:00 .* 服用1$/)).toBeVisible()
  await expect.element(page.getByText('钙片 08:00 未服用')).toBeVisible()
  await release()
  // The 2 comes from the held tap. Had the group taken this dose too, it would have sent 1.
  await expect.element(page.getByText(/^钙片 08:00 .* 服用2$/)).toBeVisible()

  await page.getByText('取消全部').click()
  // Two medicines at 08:00 and 20:00 each.
  await expect.poll(() => page.getByText('未服用').all().length).toBe(4)
  const { data } = await $get('/remind/getRemindList1', { clockDate: today })
  expect(data!.flatMap(({ clockList }) => clockList)).toEqual([])
})

test('a dose that is taken back while its group is read again stays open', async () => {
  await signInVisitor()
  await addReminds({ medicineName: '钙片' }, { medicineName: '鱼油' })
  await render(List)
  await expect.element(page.getByText('鱼油 20:00 未服用')).toBeVisible()
  // Holds one of the readings that follow the group. Taking the doses back raises the reminder's
  // version, so when this answer comes at last, `read` finds its version outdated and does not
  // show it.
  const release = await holdNext('/remindFeedback/getRemindDetails')
  await page.getByText('一键打卡').click()
  await expect.element(page.getByText('未服用').first()).not.toBeInTheDocument()
  await page.getByText('取消全部').click()
  await expect.poll(() => page.getByText('未服用').all().length).toBe(4)
  const pause = () => new Promise((resolve) => setTimeout(resolve, 500))
  // The newer reading comes first.
  await pause()
  await release()
  await pause()
  // Looks once, without retrying: the pause has given the old answer time to do its harm.
  expect(page.getByText('未服用').all()).toHaveLength(4)
})

test('a group takes no dose of a medicine that is paused', async () => {
  await signInVisitor()
  await addReminds({ medicineName: '钙片' }, { medicineName: '鱼油' })
  const { data } = await $get('/remind/getRemindList1')
  await $post('/remind/pauseToggle', { id: data!.find(({ medicineName }) => medicineName === '鱼油')!.id })
  await render(List)
  await expect.element(page.getByText('鱼油 08:00 未服用')).toBeVisible()
  await page.getByText('一键打卡').click()
  await expect.element(page.getByText(/^钙片 08:00 .* 服用1$/)).toBeVisible()
  // Means something only after 钙片 shows as taken, for until then these rows would be open anyway.
  expect(page.getByText(/^鱼油 .* 未服用$/).all()).toHaveLength(2)
})

test('what is taken back on a day which its plan no longer admits stays open', async () => {
  await signInVisitor()
  // The string begins with Monday. With weekdays counted from 0 for Sunday, the index picks the
  // following day: on a Wednesday, 3, it gives 四, Thursday. So the plan leaves out today.
  const repeatWeekFrequency = JSON.stringify(['一二三四五六日'[weekdayOf(today)]])
  await addReminds({ medicineName: '叶酸', repeatWeekFrequency })
  const [{ id: remindId }] = (await $get('/remind/getRemindList1')).data!
  await $post('/remind/clockIn', { remindId, clockDate: today, clockTime: '08:00' }, { count: 0 })
  await render(List)
  await expect.element(page.getByText(/^叶酸 08:00 .* 服用1$/)).toBeVisible()
  await page.getByText('取消全部').click()
  await change
  // Leaves time for a later reading, which must not remove the row. `useDoseDay` keeps the card as
  // it was before the change.
  await new Promise((resolve) => setTimeout(resolve, 500))
  await page.getByText('叶酸 08:00 未服用').click()
  await expect.element(page.getByText(/^叶酸 08:00 .* 服用2$/)).toBeVisible()
})

test('a medicine that is stopped after its dose was taken back does not stay', async () => {
  await signInVisitor()
  await addReminds({ medicineName: '叶酸', takeTime: '08:00' }, { medicineName: '钙片', takeTime: '08:00' })
  await render(List)
  await expect.element(page.getByText('叶酸 08:00 未服用')).toBeVisible()
  await page.getByText('一键打卡').click()
  await expect.element(page.getByText(/^叶酸 08:00 .* 服用1$/)).toBeVisible()
  await page.getByText('取消全部').click()
  await expect.element(page.getByText('叶酸 08:00 未服用')).toBeVisible()
  // The row can change before the group is through, and the update below must not cross with what
  // it still does.
  await change
  const stopped = (await $get('/remind/getRemindList1')).data!.find(({ medicineName }) => medicineName === '叶酸')!
  // The plan now ends yesterday. The card kept from before the doses were taken back must not hold
  // the medicine on the list.
  await $post('/remind/updateRemind', { ...stopped, remindTimeEnd: addDays(today, -1) } as never)
  await page.getByText('刷新').click()
  await expect.element(page.getByText('叶酸 08:00 未服用')).not.toBeInTheDocument()
  // Shows that the list was read and not merely emptied.
  await expect.element(page.getByText('钙片 08:00 未服用')).toBeVisible()
})

test('a dose taken as needed, and taken back, is not ticked off again by the backend', async () => {
  await signInVisitor()
  const once = { takeTime: '08:30', remindTime: today, remindTimeEnd: today, isAsNeed: true, isRecord: 1, isAuto: 1 }
  await addReminds({ medicineName: '布洛芬', remark: '发烧时', ...once } as never)
  const [{ id: remindId }] = (await $get('/remind/getRemindList1')).data!
  await $post('/remind/clockIn', { remindId, clockDate: today, clockTime: '08:30' }, { count: 0 })
  await render(List)
  await expect.element(page.getByText(/^布洛芬 08:30 .* 服用1$/)).toBeVisible()
  await page.getByText('取消全部').click()
  const stored = async () => (await $get('/remind/findRemind', { remindId })).data
  // Nothing on the screen tells of this, so the record is polled. A record that can't be read
  // gives NaN and does not pass for 0.
  await expect.poll(async () => Number((await stored())?.isAuto)).toBe(0)
  // Switching `isAuto` off must leave the other fields of the record as they were.
  expect(await stored()).toMatchObject({ takeTime: '08:30', remindTimeEnd: today, remark: '发烧时' })
})

test('a group sends nothing where nothing is open, and says why when only the right is missing', async () => {
  await signInRegistered()
  await addReminds({ medicineName: '降压药' })
  const [{ id }] = (await $get('/remind/getRemindList1')).data!
  const { data: share } = await $post('/remind/share/add', {
    type: 1,
    isEdit: false,
    userCategory: 1,
    remindIdList: [id],
  })
  // From here on the reminder belongs to somebody else, and the share gives no right to change it.
  await signInVisitor()
  await $get('/remind/share/bind', { code: String(share.data) })
  await render(List)
  await expect.element(page.getByText('降压药 08:00 未服用')).toBeVisible()
  await page.getByText('取消全部').click()
  // No dose is taken, so there is nothing to take back: the group ends with false and without a
  // word about rights. The next tap finds open doses, and there the missing right is the reason.
  expect(await change).toBe(false)
  await expect.element(page.getByText('无权限，不可操作')).not.toBeInTheDocument()
  await page.getByText('一键打卡').click()
  await expect.element(page.getByText('无权限，不可操作')).toBeVisible()
})
