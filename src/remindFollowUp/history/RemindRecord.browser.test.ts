/*
 * Drives the history screen in a real browser: opening a member's tab, filtering, choosing rows by
 * a long press, deleting or leaving reminders, and retrying a failed read. Each test signs in
 * afresh and compares three places where it matters: the rows on the screen, the reminders the
 * backend holds, and the calendar of the simulated phone. `hold` must come before `tick`, since
 * the checkboxes appear only once the choice has begun.
 */
import { beforeEach, expect, test } from 'vitest'
import { page, userEvent } from 'vitest/browser'
import type { Remind } from '@/contract/remind.ts'
import { $get, $post } from '@/shell/backend/http.ts'
import { replaceEntries } from '@/shell/phoneEntries/entries.ts'
import { remindEntries } from '@/shell/phoneEntries/wantedEntries.ts'
import { localStore } from '@/shell/state/storage.ts'
import { failNext, signInMother, signInRegistered } from '../../../tests/setup/account.ts'
import { hostedBy } from '../../../tests/setup/phone.ts'
import { isAt, openScreen } from '../../../tests/setup/openScreen.ts'

const shows = (text: string | RegExp) => expect.element(page.getByText(text, { exact: true }).first()).toBeVisible()
const button = (name: string | RegExp) => page.getByRole('button', { name, exact: true })
const tab = (name: RegExp) => page.getByRole('tab', { name })
/**
 * Takes the first child node alone, so whatever else stands in the row's text is not part of the
 * name.
 */
const names = () =>
  [...document.querySelectorAll('.record .row-text')].map((row) => row.firstChild!.textContent!.trim())
const stored = async () =>
  (await $post('/remind/getAllRemindList')).data.data!.map(({ medicineName }: Remind) => medicineName)

/** Holds the first row until the choice begins. The test's own mouse ends a press when the list moves under it. */
async function hold(): Promise<void> {
  // The whole press is repeated until checkboxes show, and the row is looked up anew each time
  // because the list may have been drawn again.
  await expect
    .poll(async () => {
      const row = document.querySelector('.record')!
      const touch = new Touch({ identifier: 1, target: row })
      row.dispatchEvent(new TouchEvent('touchstart', { touches: [touch], changedTouches: [touch] }))
      // The finger stays down for 600 ms, so that it counts as a long press and not as a tap.
      await new Promise((resolve) => setTimeout(resolve, 600))
      row.dispatchEvent(new TouchEvent('touchend', { changedTouches: [touch] }))
      return page.getByRole('checkbox').elements().length
    })
    .toBeGreaterThan(0)
}
const tick = (name: string) => page.getByRole('checkbox', { name: `选择${name}` }).click()
async function remove(): Promise<void> {
  await button('删除').click()
  await page.getByRole('dialog').getByRole('button', { name: '确认' }).click()
}

// Clearing has to come first: signing in stores the token there, and a later clear would sign the
// user out again.
beforeEach(async () => {
  localStore.clear()
  await signInRegistered({ family: ['reminds'] })
})

test('a member’s reminders open by his id, and a filter keeps his tab', async () => {
  const mother = (await $get('/remind/takeUserList')).data!.find(({ nickName }) => nickName === '妈妈')!
  await openScreen('/remindRecord', { id: String(mother.id) })
  await expect.element(tab(/^妈妈/)).toHaveAttribute('aria-selected', 'true')
  await expect.element(page.getByRole('img', { name: /准时打完\d+天/ }).first()).toBeVisible()
  // The unfiltered number of rows is kept, to compare with the total on display and with the list
  // after the filter is lifted.
  const count = names().length
  await shows(`全部(${count})`)

  await button('筛选').click()
  await page.getByRole('radio', { name: '停服', exact: true }).click()
  await button('确认').click()
  await shows('暂无任何用药信息哦～')
  // The tab stays although the filter leaves it with no reminder.
  await expect.element(tab(/^妈妈/)).toHaveTextContent('妈妈(0)')
  await button('筛选').click()
  await expect.element(page.getByRole('radio', { name: '停服', exact: true })).toBeChecked()
  await page.getByRole('radio', { name: '未停服' }).click()
  await button('确认').click()
  await expect.poll(() => names().length).toBe(count)
  await page.getByText(names()[0]!).click()
  await isAt('/remindDetails')
})

test('only what is in sight is deleted, and nothing that the backend has kept, neither here nor in the phone', async () => {
  const phone = hostedBy('HOM')
  const calcium = (await $post('/remind/getAllRemindList')).data.data!.find(
    ({ medicineName }) => medicineName === '碳酸钙片',
  )!
  // Gives the phone calendar entries for this one reminder only, so the calendar can be checked
  // for both outcomes: untouched after a refusal, empty after the deletion.
  await replaceEntries([remindEntries({ ...calcium, remindWay: '2' })])
  const entries = phone.calendar.length
  expect(entries).toBeGreaterThan(0)
  await openScreen('/remindRecord')
  await expect.poll(() => names().length).toBeGreaterThan(3)
  const all = names()
  await hold()
  await button('全选').click()
  // All rows were chosen before the search narrows the list. The choice must not survive that, or
  // the button would delete rows that are out of sight; so it asks for a tick instead.
  await userEvent.fill(page.getByRole('searchbox'), '钙片')
  await button('删除').click()
  await shows('请勾选需要删除的记录~')

  await tick('碳酸钙片')
  await failNext('/remind/batchDeleteRemind', { code: 401, msg: '稍后再试' })
  await remove()
  await shows('稍后再试')
  // After a refusal the tick stays, so the user can try again at once, and neither backend nor
  // phone has lost anything.
  await expect.element(page.getByRole('checkbox', { name: '选择碳酸钙片' })).toBeChecked()
  expect(await stored()).toContain('碳酸钙片')
  expect(phone.calendar).toHaveLength(entries)

  // Done, though nobody says so.
  await failNext('/remind/batchDeleteRemind', { lost: true, done: true })
  // The answer gets lost although the backend has deleted the reminder. The row has to go all the
  // same, and the other reminders must remain.
  await remove()
  await expect.element(page.getByRole('checkbox', { name: '选择碳酸钙片' })).not.toBeInTheDocument()
  // Both lists are sorted, because only the names matter here and not their order.
  expect((await stored()).sort()).toEqual(all.filter((name) => name !== '碳酸钙片').sort())
  // Polled, since the phone's entries may be removed after the row has gone.
  await expect.poll(() => phone.calendar).toEqual([])
})

// The mother sees a reminder shared with her. Removing it must take only her out of it, so the
// test looks at both sides: gone from her list, still in the owner's.
test('what somebody else shares is left, not deleted for its patient', async () => {
  const owner = { token: localStore.get('token')!, id: localStore.get('loginUser')! }
  await signInMother()
  const shared = (await $post('/remind/getAllRemindList')).data.data!.find(({ isShare }) => Number(isShare))!
  await openScreen('/remindRecord')
  await expect.poll(names).toContain(shared.medicineName)
  await hold()
  await tick(shared.medicineName)
  await remove()
  await expect.poll(names).not.toContain(shared.medicineName)
  // With the owner's token back in the store, the next request reads his reminders instead of
  // hers.
  localStore.set('token', owner.token)
  expect(await stored()).toContain(shared.medicineName)
})

// One failed read must show its own message with a way to retry, not the text for an empty list.
test('a history that could not be read is not an empty one', async () => {
  await failNext('/remind/getAllRemindList', { code: 1005 })
  await openScreen('/remindRecord')
  await shows('用药记录没有加载出来')
  await button('重试').click()
  await expect.poll(() => names().length).toBeGreaterThan(3)
})
