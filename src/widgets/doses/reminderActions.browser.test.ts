/*
 * Plays a user who pauses, resumes, ends and restarts a reminder, then compares three things: the
 * text on the screen, the record in the backend and the entries in a simulated phone. `beforeEach`
 * sets up a new phone and two reminders, and the helpers read that shared `phone` when a test
 * calls them. Failures are queued with `failNext` before the tap that is to meet them. Most tests
 * go through the home screen; two call `restartEntries` directly, with no card open.
 */
import { beforeEach, expect, test, vi } from 'vitest'
import { page } from 'vitest/browser'
import type { NativeCallbacks } from '@/contract/native.ts'
import { $get, $post } from '@/shell/backend/http.ts'
import { router } from '@/shell/navigation/router.ts'
import { replaceEntries } from '@/shell/phoneEntries/entries.ts'
import { remindEntries } from '@/shell/phoneEntries/wantedEntries.ts'
import { localStore } from '@/shell/state/storage.ts'
import { saveState, shiftBy } from '@/shell/time/tzAdapterState.ts'
import { failNext, holdNext, signInVisitor } from '../../../tests/setup/account.ts'
import { addReminds, openHome } from '../../../tests/setup/home.ts'
import { hostedBy } from '../../../tests/setup/phone.ts'
import type { SandboxPhone } from '../../../sandbox/phone/phone.ts'
import { restartEntries } from './restartEntries.ts'

/**
 * A locator looks its element up anew at each use, so it still finds the card after a pause or an
 * end has moved it to another section.
 */
const card = page.getByRole('listitem').filter({ hasText: '华法林' })
const message = (text: string | RegExp) => expect.element(page.getByText(text)).toBeVisible()
const remind = async () =>
  (await $get('/remind/getRemindList1')).data!.find(({ medicineName }) => medicineName === '华法林')!

/**
 * Fits only menu items that ask before they act: without a 确认 button the last tap would wait in
 * vain.
 */
async function choose(name: string): Promise<void> {
  await card.getByRole('button', { name: '更多操作' }).click()
  await page.getByRole('button', { name, exact: true }).click()
  await page.getByRole('button', { name: '确认' }).click()
}

const idsOf = (entries: readonly { id: string }[]) => entries.map(({ id }) => id).join()
/** What is missing comes back by itself as well, when the reminders are read again. */
const isAsRecorded = () =>
  expect
    .poll(async () => {
      // Two dose times, 00:00 and 07:00, make two entries in each place. The record must name
      // their ids in the phone's own order, joined by commas.
      const { calendarId, localhostId } = await remind()
      return [
        phone.calendar.length,
        phone.reminders.length,
        calendarId === idsOf(phone.calendar),
        localhostId === idsOf(phone.reminders),
      ]
    })
    .toEqual([2, 2, true, true])

let phone: SandboxPhone
beforeEach(async () => {
  phone = hostedBy('HOM')
  phone.set({ notifications: 'granted' })
  localStore.set('isGuide', 'true')
  await signInVisitor()
  // One that is ended before its first dose leaves the day, also where seven hours less are shown.
  await addReminds(
    { medicineName: '鱼油' },
    { medicineName: '华法林', takeTime: '00:00;07:00', remindWay: '2,3', calendarId: '901', localhostId: '902' },
  )
})

/**
 * The pause goes straight to the backend before the screen opens, so no tap has touched the phone.
 * `pauseToggle` turns the state around, so this needs a reminder that is running.
 */
async function openPaused(): Promise<void> {
  await $post('/remind/pauseToggle', { id: (await remind()).id })
  await openHome()
  await page.getByRole('button', { name: '已完成和停服的用药' }).click()
}

test('the phone is left alone when the backend refuses', async () => {
  await openHome()
  await failNext('/remind/pauseToggle', { code: 401, msg: '稍后再试' })
  await choose('暂停服用')
  await message('稍后再试')
  // This refusal brings no `msg`, so the general text has to appear instead of the backend's own.
  await failNext('/remindFeedback/addRemindFeedback', { code: 1005 })
  await choose('结束用药')
  await message('操作失败，请重试')
  expect(phone.actions.filter(({ action }) => action.startsWith('delete'))).toEqual([])
  await expect.element(card).toBeVisible()
})

test('a pause that was stored without an answer is not turned around by a second try', async () => {
  await openHome()
  await failNext('/remind/pauseToggle', { lost: true, done: true })
  // Used up in turn: one reading of the details gets through, the next stays unanswered, so the
  // first try cannot find out that its pause was stored.
  await failNext('/remindFeedback/getRemindDetails', { delay: 0, done: true })
  await failNext('/remindFeedback/getRemindDetails', { lost: true })
  await choose('暂停服用')
  await message('服务器无响应，请稍后重试')
  await choose('暂停服用')
  await message('已暂停提醒')
  // A second blind toggle would have resumed the reminder and left '0' here.
  expect(await remind()).toMatchObject({ isPause: '1' })
  await expect
    .poll(() => phone.actions.map(({ action }) => action))
    .toEqual(expect.arrayContaining(['deleteCalendar', 'deleteSystemReminder']))
})

test('what is stored without an answer is never called lost first', async () => {
  await openHome()
  const told = vi.fn<(message: string) => void>()
  // A message that shows for a moment could slip between two polls, so the whole text is kept at
  // every change of the page's elements.
  const observer = new MutationObserver(() => told(document.body.textContent!))
  observer.observe(document.body, { childList: true, subtree: true })
  await failNext('/remind/clockIn', { lost: true, done: true })
  await card.getByRole('checkbox', { name: '00:00' }).click()
  await message('打卡成功')
  await failNext('/remind/pauseToggle', { lost: true, done: true })
  await choose('暂停服用')
  await message('已暂停提醒')
  // Has to stop before the last part, where the same message is expected.
  observer.disconnect()
  expect(told).not.toHaveBeenCalledWith(expect.stringContaining('服务器无响应'))
  // One that was not stored is.
  await failNext('/remind/pauseToggle', { lost: true })
  await page.getByRole('button', { name: '已完成和停服的用药' }).click()
  await choose('继续服用')
  await message('服务器无响应，请稍后重试')
})

test('what the backend has not stored leaves the phone, and the user can try again', async () => {
  await openPaused()
  // Once the save is refused, `restartEntries` counts even entries that were made as missing, so
  // the question names both kinds. The refusal is used up by then, and 重试 succeeds.
  await failNext('/remind/updateRemindWay', { code: 1005 })
  await choose('继续服用')
  await message(/手机没有建立好日历提醒和本地提醒/)
  await page.getByRole('button', { name: '重试' }).click()
  await isAsRecorded()
  expect(await remind()).toMatchObject({ isPause: '0' })
})

test('a second try leaves nothing of the first one behind', async () => {
  // With no room for local reminders the calendar entries are still made, so the question names
  // 本地提醒 alone. Had the second try kept them, the calendar would hold four entries instead of two.
  phone.set({ reminderLimit: 0 })
  await openPaused()
  await choose('继续服用')
  await message(/手机没有建立好本地提醒/)
  phone.set({ reminderLimit: 30 })
  await page.getByRole('button', { name: '重试' }).click()
  await isAsRecorded()
})

test('nobody is told to delete an alarm that is to ring again', async () => {
  const { id, takeTime } = await remind()
  await $post('/remind/updateRemindWay', [{ id, remindWay: '1,2' }])
  await openPaused()
  // The rounds build on each other: the first leaves the reminder paused, so the second resumes
  // it; the second leaves it ended, so the third has to use 重启.
  for (const [again, off] of [
    ['继续服用', '暂停服用'],
    ['继续服用', '结束用药'],
    ['重启', '结束用药'],
  ] as const) {
    await choose(again)
    await expect.poll(() => phone.calendar).toHaveLength(takeTime.split(';').length)
    // A box over the card would take these taps.
    await choose(off)
    await message('删除闹钟需要自行去系统闹钟设置中删除')
    await page.getByRole('button', { name: '确认' }).click()
    if (off === '暂停服用') await expect.element(card.getByText('(停服中)')).toBeVisible()
    else await expect.element(card.getByText('(已完成)')).toBeVisible()
  }
})

test('what is ended here is gone from the phone, also when it was resumed in another window', async () => {
  const all = (await $get('/remind/getRemindList1')).data!
  await $post(
    '/remind/updateRemindWay',
    all.map(({ id }) => ({ id, remindWay: '2' })),
  )
  await openHome()
  // Entries are made without the screen, and `save` merely claims success. The backend never
  // learns their ids, so ending the reminder cannot rely on the recorded ones.
  await replaceEntries(
    all.map((each) => remindEntries({ ...each, remindWay: '2' })),
    { save: async () => 'stored' },
  )
  await choose('结束用药')
  await expect.element(card.getByText('(已完成)')).toBeVisible()
  await expect.poll(() => [...new Set(phone.calendar.map(({ title }) => title))]).toEqual(['鱼油'])
})

test('who resumes a reminder that somebody else has ended meanwhile is not reminded of it', async () => {
  await openPaused()
  const { id } = await remind()
  // The home screen does not learn of it before the tap.
  const release = await holdNext('/remind/getRemindClockList', { times: 9 })
  // The reminder ends in the backend while the held answers keep 继续服用 on the card.
  await $post('/remindFeedback/addRemindFeedback', {
    remindId: id,
    effectDesc: `已停服,${id}`,
    recordStatus: '0',
    effectStatus: '1',
  })
  await choose('继续服用')
  await message('已恢复提醒')
  await release()
  await expect.element(card.getByText('(已完成)')).toBeVisible()
  expect(phone.calendar).toEqual([])
})

test('who restarts a reminder after its last day learns that it stays silent', async () => {
  // Not awaited: the promise settles when the box is closed, which happens two lines further down.
  void restartEntries({ ...(await remind()), isCutOff: 1, remindTimeEnd: '2025-03-01' })
  await message(/到 2025-03-01 为止，不会再提醒/)
  await page.getByRole('button', { name: '确认' }).click()
})

test('a reminder that is restarted on a journey follows its traveller', async () => {
  const { id, takeTime } = await remind()
  saveState({ on: true, deltaMin: 420, applyDate: '2020-01-01', snapshot: { [id]: takeTime } })
  void restartEntries({ ...(await remind()), isCutOff: 1 })
  // The move to the new times is started without being waited for, hence the poll. The phone must
  // meanwhile ring at 00:00 and 07:00.
  await expect.poll(async () => (await remind()).takeTime).toBe(shiftBy(takeTime, 420))
  await expect
    .poll(() =>
      phone.calendar
        .map(({ next }) => next!.slice(11))
        .sort()
        .join(';'),
    )
    .toBe(takeTime)
})

test('who restarts a plan whose medicine was deleted since learns where it is', async () => {
  await openHome()
  await choose('结束用药')
  await expect.element(card.getByText('(已完成)')).toBeVisible()
  await $post('/medicine/deleteMedicine', { id: (await remind()).medicineId! })
  await choose('重启')
  await message(/「华法林」在药箱里已被删除/)
  await page.getByRole('button', { name: '去回收箱' }).click()
  await expect.poll(() => router.currentRoute.value.path).toBe('/recycleBin')
})

test('entries that outlived a pause on another phone are replaced, though there is no room for both', async () => {
  await openPaused()
  await choose('继续服用')
  await isAsRecorded()
  // Kept because `isAsRecorded` alone would also pass if the old entries had simply stayed.
  const before = phone.reminders.map(({ id }) => id)

  await $post('/remind/pauseToggle', { id: (await remind()).id })
  ;(window as Partial<NativeCallbacks>).clockInUpdate?.()
  await expect.element(card.getByText('(停服中)')).toBeVisible()
  // The two old entries fill this limit, so they must go before new ones can be added.
  phone.set({ reminderLimit: 2 })
  await choose('继续服用')
  await expect.poll(() => phone.reminders.some(({ id }) => before.includes(id))).toBe(false)
  await isAsRecorded()
})

test('without permission the user is sent to the settings', async () => {
  phone.set({ calendarAllowed: false })
  await openPaused()
  await choose('继续服用')
  await message('暂无日历权限，请前往设置开启权限！')
  // A missing permission does not count as a failed entry, so no retry is offered, and the local
  // reminders are made all the same.
  await expect.poll(() => phone.reminders.length).toBe(2)
})
